import {
  COMMON,
  findGuestCheck,
  nameGuestCheck,
  type SplitTarget,
  TABLE_CHECK,
  undivided,
} from "../../../src/restaurant/account/divideAccount";
import type { Restaurant } from "../openRestaurant";
import { type CountedAccount, openAccount } from "./countAccount";
import { changeAccount } from "./refreshAccount";
import type { StoredAccount } from "./storedAccount";

interface Guests {
  /** The names for the checks of those who have just ordered. Empty for those who share the table's check. */
  names: readonly string[];
  /** The same for all who have ordered since they sat down. */
  seatedNames: readonly string[];
}

/**
 * Gives a check of their own to the guests who asked for one. The others share the table's check. If somebody has
 * divided the account in another way, or has put a guest's check together with others, that stays as it is.
 */
export function addGuestChecks(restaurant: Restaurant, accountId: string, { names, seatedNames }: Guests): void {
  const account = openAccount(restaurant, accountId);
  const { stored } = account;
  const { strategy, targets, joinedChecks = [] } = stored.division;
  const known = targets.find(({ id }) => id === TABLE_CHECK.id);
  const separate = names.filter((name) => name && !findGuestCheck(joinedChecks, name));
  if (strategy !== (known ? "person" : undivided.strategy) || (!known && separate.length === 0)) return;

  const { proportion, ...table } = known ?? { ...TABLE_CHECK, proportion: Number(hasSharedCheck(account)), amount: 0 };
  const others = targets.filter((target) => target !== known);
  const added = separate
    .filter((name) => !findGuestCheck(others, name))
    .map((guestName): SplitTarget => ({ id: nameGuestCheck(guestName), guestName, proportion: 1, amount: 0 }));
  const own = [...others, ...added];
  const sharing = seatedNames.filter((name) => !findGuestCheck(own, name)).length;
  // Once somebody has paid their part, the parts stay as they are, so that nobody owes another part afterwards.
  const persons = known && stored.payments.length > 0 ? proportion : Math.max(proportion, sharing);
  const division = {
    ...stored.division,
    strategy: "person" as const,
    targets: [{ ...table, proportion: persons }, ...own],
  };
  changeAccount(restaurant, accountId, { ...(known ? stored : keepCommonCheck(stored)), division });
}

/** Lets the table's check go on with what was paid or waived, and with the points, from when all shared one check. */
function keepCommonCheck(stored: StoredAccount): StoredAccount {
  const rename = (checkId: string) => (checkId === COMMON.id ? TABLE_CHECK.id : checkId);
  const renameAll = <Known>(checks: Record<string, Known>) =>
    Object.fromEntries(Object.entries(checks).map(([checkId, known]) => [rename(checkId), known]));
  return {
    ...stored,
    payments: stored.payments.map((payment) => ({ ...payment, checkId: rename(payment.checkId) })),
    points: renameAll(stored.points),
    waived: renameAll(stored.waived ?? {}),
    paidShares: renameAll(stored.paidShares ?? {}),
  };
}

/** Returns true if somebody has ordered for the table's check. Otherwise nobody would pay its part of a shared dish. */
const hasSharedCheck = ({ dishes }: CountedAccount): boolean =>
  dishes.some(({ guestName, isForAll }) => !guestName && !isForAll);
