import { toNumber } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import type { Payment } from "../../finance/drawer/payments";
import { listLastCounts } from "../../finance/drawer/reachableDrawers";
import { mayApproveDiscounts } from "../sale/posDerived";
import { findOpenTurn, needsCashTurn, type RegisterShell } from "./cashTurns";

/** Whose drawer settles what is voided or changed. */
export interface GivingDrawer {
  /** The turn that the record names; empty where whoever does it has no drawer open. */
  giverId: string;
  /** The turns among which somebody has to choose; none where it is clear. */
  choices: readonly StoreRow[];
}

/**
 * Whoever voids or changes something hands the money over, out of the drawer that they have open. Administrators mostly correct
 * what a colleague got wrong, whose drawer follows if it is open. If it isn't, they can say that no money moves now. What was
 * charged twice, or for too much, was missing in that colleague's count already, which they can say too.
 */
export function findGivingDrawer(shell: RegisterShell, payments: readonly Payment[]): GivingDrawer {
  const { data, settings } = shell;
  const own = findOpenTurn(shell);
  const people = listTakers(payments, data.shifts);
  const mayChoose = people.length > 0 && needsCashTurn(settings) && mayApproveDiscounts(settings);
  const isCorrection = mayChoose && !people.includes(settings.selectedProfile?.id);
  const others = data.shifts.filter(
    ({ id, status, storeId }) => status === "open" && storeId === settings.activeStoreId && id !== own?.id,
  );
  const takers = others.filter(({ profileId }) => people.includes(profileId));
  const [taker] = takers;
  const lacking = isCorrection ? listLackingCounts(payments, data.shifts) : [];
  if (!own && taker && lacking.length > 0) return { giverId: taker.id, choices: [...takers, ...lacking] };
  // What they sold themselves is also given back out of the drawer that a colleague has open by now.
  if (!own) return { giverId: "", choices: mayChoose && !taker ? [...others, ...lacking] : [] };
  if (!isCorrection) return { giverId: own.id, choices: taker ? [own, ...takers] : [] };
  return { giverId: taker?.id ?? own.id, choices: [own, ...(taker ? takers : others), ...lacking] };
}

/** The last counts that lacked money, if the turn had taken some of these payments. */
const listLackingCounts = (payments: readonly Payment[], shifts: readonly StoreRow[]) =>
  listLastCounts(shifts).filter(
    ({ id, difference }) =>
      toNumber(difference) < 0 && payments.some(({ shiftId, isCash }) => isCash && shiftId === id),
  );

/** The people who took the cash, in whatever turn. */
function listTakers(payments: readonly Payment[], shifts: readonly StoreRow[]) {
  const taken = payments.filter(({ amount, isCash, change }) => isCash && !change && amount > 0);
  return shifts.filter(({ id }) => taken.some(({ shiftId }) => shiftId === id)).map(({ profileId }) => profileId);
}
