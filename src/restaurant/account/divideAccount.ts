import { roundTo, sum } from "../../core/rules/rounding";
import { toLowerText } from "../../core/rules/text";
import type { SplitStrategy } from "./restaurantAccount";

/** What guests ordered, with what the kitchen knows of who sits where. Something that is brought or taken off counts too. */
export interface OrderedDish {
  id: string;
  name: string;
  quantity: number;
  amount: number;
  guestName: string;
  seatLabel: string;
  /** True if all guests said that they share it. */
  isForAll?: boolean;
}

export interface SplitTarget {
  id: string;
  guestName: string;
  /** The number of parts, and the amount, for the ways of dividing that ask for them. */
  proportion: number;
  amount: number;
}

/** How guests want to pay, as somebody has saved it. It holds for what they order later too. */
export interface AccountDivision {
  strategy: SplitStrategy;
  targets: SplitTarget[];
  /** The check of each dish, by the dish's id. */
  lineChecks: Record<string, string>;
  discountAmount: number;
  chargeAmount: number;
  /** Guests' own checks that somebody has put together with others. They stay so when these guests order again. */
  joinedChecks?: SplitTarget[];
}

export const undivided: AccountDivision = {
  strategy: "shared",
  targets: [],
  lineChecks: {},
  discountAmount: 0,
  chargeAmount: 0,
};

/** What a check asked for when it was paid. It asks for the same as long as nothing else is ordered on it. */
export interface PaidShare {
  subtotal: number;
  discountAmount: number;
  chargeAmount: number;
  /** The money that was there for it. */
  paid: number;
}

/** A check before anything was paid of it. */
export interface CheckShare {
  id: string;
  label: string;
  guestName: string;
  /** How much of each dish is on this check, in the order of the dishes. */
  shares: number[];
  subtotal: number;
  discountAmount: number;
  chargeAmount: number;
}

/** The check for dishes that came after the division and that nobody has taken on. */
const REST = { id: "rest", label: "Por repartir", guestName: "" };
const NO_SEAT = { id: "no-seat", label: "Sin asiento", guestName: "" };
export const COMMON = { id: "check-1", label: "Cuenta común", guestName: "" };

/**
 * The check of those at a table who asked for none of their own. All that nobody else ordered is on it; its proportion is how many
 * they are.
 */
export const TABLE_CHECK = { id: "table-check", guestName: COMMON.label };

/**
 * A check's parts. It has none, also of what all share, if nobody sits at it: at the table's own one, or at one for dishes that nobody
 * has taken on, until it gets a guest's name.
 */
export function readProportion({ id, guestName }: Pick<SplitTarget, "id" | "guestName">, proportion: number): number {
  const isNobodys = [NO_SEAT, REST].some((check) => check.id === id && ["", check.label].includes(guestName));
  return proportion > 0 || isNobodys || id === TABLE_CHECK.id ? proportion : 1;
}

/** The id of the check that a guest has asked for. It stays the same when somebody corrects the name on it. */
export const nameGuestCheck = (guestName: string): string => `guest-${guestName}`;

/** The guests' own checks that a new division leaves out, with those that a former one did. */
export function listJoinedChecks(former: AccountDivision, targets: readonly SplitTarget[]): SplitTarget[] {
  const own = former.targets.filter(({ id }) => id.startsWith(nameGuestCheck("")));
  return [...(former.joinedChecks ?? []), ...own].filter(({ id }) => !targets.some((target) => target.id === id));
}

/** The check of a guest, by the name that they gave or by the one that it has now. */
export function findGuestCheck(checks: readonly SplitTarget[], guestName: string): SplitTarget | undefined {
  if (!guestName.trim()) return undefined;
  const isOwn = ({ id }: SplitTarget) => isSameName(id, nameGuestCheck(guestName));
  return checks.find(isOwn) ?? checks.find((check) => isSameName(check.guestName, guestName));
}

const isSameName = (one: string, other: string) => toLowerText(one).trim() === toLowerText(other).trim();

/**
 * Parts in these proportions, in whole units of the money. Together they are all of it: of 100 for three, one pays 34. Every part is
 * less than one unit away from its share.
 */
export function divideAmount(total: number, weights: readonly number[], decimals: number): number[] {
  const whole = sum(weights);
  if (!whole) return weights.map((_, place) => (place ? 0 : roundTo(total, decimals)));
  let weight = 0;
  let given = 0;
  return weights.map((own) => {
    weight += own;
    const upToHere = roundTo((total * weight) / whole, decimals);
    const part = roundTo(upToHere - given, decimals);
    given = upToHere;
    return part;
  });
}

/**
 * The checks of an account. Together they ask for exactly what was ordered. Those in `paidShares` keep their parts of the discount and
 * of the charge, whatever others order.
 */
export function divideAccount(
  dishes: readonly OrderedDish[],
  division: AccountDivision,
  decimals: number,
  paidShares: Readonly<Record<string, PaidShare>> = {},
): CheckShare[] {
  const total = roundTo(sum(dishes.map(({ amount }) => amount)), decimals);
  const checks = listChecks(dishes, division, total);
  const weights = checks.map(({ shares }) => sum(shares.map((share, place) => share * (dishes[place]?.amount ?? 0))));
  const subtotals = divideAmount(total, weights, decimals);
  const paid = checks.map(({ id }, place) => {
    const share = paidShares[id];
    return share?.subtotal === subtotals[place] ? share : undefined;
  });
  const divide = (amount: number, name: "discountAmount" | "chargeAmount") => {
    const parts = divideAmount(amount, subtotals, decimals);
    return keepParts(parts, { kept: paid.map((share) => share?.[name]), subtotals, decimals });
  };
  const discounts = divide(Math.min(division.discountAmount, total), "discountAmount");
  const charges = divide(division.chargeAmount, "chargeAmount");
  return checks.map((check, place) => ({
    ...check,
    subtotal: subtotals[place] ?? 0,
    discountAmount: discounts[place] ?? 0,
    chargeAmount: charges[place] ?? 0,
  }));
}

interface KeptParts {
  /** The part that a check had when it was paid. */
  kept: readonly (number | undefined)[];
  subtotals: readonly number[];
  decimals: number;
}

/** Leaves the paid checks their parts of a discount or a charge. The others share the difference, as long as they can. */
function keepParts(parts: number[], { kept, subtotals, decimals }: KeptParts): number[] {
  const difference = roundTo(sum(parts.map((part, place) => part - (kept[place] ?? part))), decimals);
  const open = subtotals.map((subtotal, place) => (kept[place] === undefined ? subtotal : 0));
  const differences = divideAmount(difference, open, decimals);
  const changed = parts.map((part, place) => kept[place] ?? roundTo(part + (differences[place] ?? 0), decimals));
  const isWhole = roundTo(sum(changed) - sum(parts), decimals) === 0;
  return isWhole && changed.every((part, place) => part >= 0 && part <= (subtotals[place] ?? 0)) ? changed : parts;
}

type CheckDishes = Pick<CheckShare, "id" | "label" | "guestName" | "shares">;

function listChecks(dishes: readonly OrderedDish[], division: AccountDivision, total: number): CheckDishes[] {
  const { strategy, targets, lineChecks } = division;
  if (strategy === "seat") return listSeats(dishes, targets);
  if (strategy === "shared" || targets.length === 0) return [{ ...COMMON, shares: dishes.map(() => 1) }];

  // Where nobody has a part, all of it is the first one's, as in `divideAmount`.
  const part = (place: number, weights: readonly number[]) => {
    const whole = sum(weights);
    return whole ? (weights[place] ?? 0) / whole : Number(place === 0);
  };
  const each = targets.map(({ proportion }) => Number(proportion > 0));
  const ofWhole = (weights: readonly number[]) => () => (place: number) => part(place, weights);
  const shareOf: Record<typeof strategy, (dish: OrderedDish) => (place: number) => number> = {
    equal: ofWhole(each),
    proportion: ofWhole(targets.map(({ proportion }) => proportion)),
    amount: ofWhole(listAmounts(targets, total)),
    person: (dish) => {
      const own = findGuestCheck(targets, dish.guestName);
      if (own) return (place) => Number(targets[place] === own);
      const ofTable = targets.map(({ id }) => Number(id === TABLE_CHECK.id));
      if (!ofTable.includes(1)) return (place) => part(place, each);
      const persons = targets.map(({ proportion }) => proportion);
      return (place) => part(place, dish.isForAll ? persons : ofTable);
    },
    item: (dish) => (place) => Number(lineChecks[dish.id] === targets[place]?.id),
  };
  const shares = dishes.map((dish) => shareOf[strategy](dish));
  const checks = targets.map(({ id, guestName }, place) => ({
    id,
    guestName,
    label: guestName || `Cuenta ${place + 1}`,
    shares: shares.map((share) => share(place)),
  }));
  const rest = dishes.map((_, dish) => 1 - sum(checks.map((check) => check.shares[dish] ?? 0)));
  return rest.some((share) => share > 1e-9) ? [...checks, { ...REST, shares: rest }] : checks;
}

/** The last one is what the amounts leave open of an account that has grown. */
function listAmounts(targets: readonly SplitTarget[], total: number): number[] {
  const amounts = targets.map(({ amount }) => amount);
  return [...amounts, Math.max(0, total - sum(amounts))];
}

function listSeats(dishes: readonly OrderedDish[], targets: readonly SplitTarget[]): CheckDishes[] {
  // Guests who share the table's check have no seats. It stays theirs if somebody divides the account by persons again.
  const { id } = targets.find((target) => target.id === TABLE_CHECK.id) ?? NO_SEAT;
  const seats = [...new Set(dishes.map(({ seatLabel }) => seatLabel.trim()))].sort((one, other) =>
    // Dishes without a seat come last, for somebody to look at.
    one && other ? one.localeCompare(other, "es", { numeric: true }) : other.length - one.length,
  );
  if (seats.length === 0) return [{ ...COMMON, shares: [] }];
  return seats.map((seat) => ({
    ...(seat ? { id: `seat-${seat}`, label: seat, guestName: seat } : { ...NO_SEAT, id }),
    shares: dishes.map(({ seatLabel }) => Number(seatLabel.trim() === seat)),
  }));
}

interface PaidCheck {
  /** The amount of the check. */
  due: number;
  /** What was paid of it and not given back. */
  paid: number;
  /** Missing if it never was paid. It is open again once more was ordered on it, or money was given back. */
  state?: "paid" | "reopened";
}

/**
 * What each check still asks for, and what is to be given back. Somebody may have paid their part before a dish was taken off the
 * account: the others owe less then, so that all of them together never pay more than was ordered. The first ones do: whoever has paid
 * what is left of theirs owes nothing again.
 */
export function countBalances(
  checks: readonly PaidCheck[],
  decimals: number,
): { balances: number[]; overpaid: number } {
  let surplus = sum(checks.map(({ due, paid }) => Math.max(0, roundTo(paid - due, decimals))));
  const cover = (amount: number) => {
    const covered = Math.min(amount, surplus);
    surplus = roundTo(surplus - covered, decimals);
    return roundTo(amount - covered, decimals);
  };
  const open = checks.map(({ due, paid }) => Math.max(0, roundTo(due - paid, decimals)));
  // Whoever has paid what was left of theirs may be gone when the others order again, also those who had paid too much.
  const debtor = checks.findIndex(({ state }) => state === "reopened");
  for (const [place, { state }] of checks.entries()) {
    if (state !== "paid") continue;
    const missing = cover(open[place] ?? 0);
    open[place] = debtor < 0 ? missing : 0;
    if (debtor >= 0) open[debtor] = roundTo((open[debtor] ?? 0) + missing, decimals);
  }
  return { balances: open.map(cover), overpaid: surplus };
}
