import { roundTo, sum } from "../../../src/core/rules/rounding";
import {
  getEarnedPoints,
  normalizeRestaurantLoyaltySettings,
} from "../../../src/restaurant/loyalty/restaurantLoyaltyDomain";
import { toStoreKey } from "../../storePlace";
import { type CountedAccount, openAccount } from "./countAccount";
import { type Cashier, type CheckPoints, getKeptMoney, keepStoredAccount } from "./storedAccount";

interface PointsMovement {
  at: string;
  /** The number of points. Negative if they were spent or taken back. */
  points: number;
  reason: "earned" | "taken_back" | "redeemed" | "returned";
  accountId: string;
  checkId: string;
  profileId: string;
}

/** A guest's points in one restaurant, and where they came from. */
interface PointsAccount {
  availablePoints: number;
  movements: PointsMovement[];
}

/** The table of the points. No client reads or writes it, and its rows are deleted with their store. */
export const POINTS_TABLE = "restaurant-loyalty";
const KEPT_MOVEMENTS = 200;

const toKey = ({ place }: Cashier, customerId: string) => `${toStoreKey(place)}/${customerId}`;

export function readPoints(staff: Cashier, customerId: string) {
  const known = staff.draft.get<PointsAccount>(POINTS_TABLE, toKey(staff, customerId));
  return { customerId, availablePoints: known?.availablePoints ?? 0, movements: known?.movements ?? [] };
}

/**
 * Adds or takes points, and returns how many it was. It may be fewer than asked for, since nobody can have less than 0.
 */
export function movePoints(
  staff: Cashier,
  customerId: string,
  movement: Pick<PointsMovement, "points" | "reason" | "accountId" | "checkId">,
): number {
  const { availablePoints, movements } = readPoints(staff, customerId);
  const points = Math.max(-availablePoints, movement.points);
  if (!points) return 0;
  const noted = { ...movement, points, at: staff.draft.now, profileId: staff.profile.id };
  staff.draft.set(POINTS_TABLE, toKey(staff, customerId), {
    availablePoints: availablePoints + points,
    movements: [...movements, noted].slice(-KEPT_MOVEMENTS),
  } satisfies PointsAccount);
  return points;
}

/**
 * Gives a check's points once the whole check is paid, and takes them back when it owes something again. The tip earns
 * no points. Returns how many points were given, negative if they were taken back.
 */
export function settlePoints(staff: Cashier, account: CountedAccount): number {
  const settings = normalizeRestaurantLoyaltySettings(staff.settings.loyalty);
  const { id: accountId, stored, view } = account;
  let moved = 0;
  const points = Object.entries(stored.points).map(([checkId, known]): [string, CheckPoints] => {
    const check = view.checks.find(({ id }) => id === checkId);
    if (!check || !known.customerId) return [checkId, known];
    const payments = stored.payments.filter((payment) => payment.checkId === checkId);
    const paid = sum(payments.map((payment) => getKeptMoney(payment).consumption));
    const isPaid = check.balanceDue === 0 && paid > 0;
    // Who paid in December, when points counted double, keeps them in January.
    const { earnPoints, earnSpendUnit } = (known.awarded && known.awardedBy) || settings;
    const awardedBy = { earnPoints, earnSpendUnit };
    const earned = settings.enabled ? getEarnedPoints(paid, awardedBy) : known.awarded;
    const due = (isPaid ? earned : 0) - known.awarded;
    if (!due) return [checkId, known];
    const reason = due > 0 ? "earned" : "taken_back";
    const change = movePoints(staff, known.customerId, { points: due, reason, accountId, checkId });
    moved += change;
    return [checkId, { ...known, awarded: known.awarded + change, awardedBy }];
  });
  if (moved) keepStoredAccount(staff, accountId, { ...stored, points: Object.fromEntries(points) });
  return moved;
}

/** Gives points back that pay nothing any more, since what they were to pay was taken off the account. */
export function returnUnusedPoints(staff: Cashier, account: CountedAccount): CountedAccount {
  const { id: accountId, stored, view } = account;
  const points = Object.entries(stored.points).map(([checkId, known]): [string, CheckPoints] => {
    const { customerId, redeemed, discountAmount } = known;
    const used = view.checks.find(({ id }) => id === checkId)?.loyaltyDiscountAmount ?? 0;
    const needed = discountAmount ? Math.ceil((redeemed * used) / discountAmount) : redeemed;
    if (needed >= redeemed) return [checkId, known];
    movePoints(staff, customerId, { points: redeemed - needed, reason: "returned", accountId, checkId });
    return [checkId, { ...known, redeemed: needed, discountAmount: roundTo((discountAmount * needed) / redeemed, 2) }];
  });
  if (points.every(([checkId, known]) => known === stored.points[checkId])) return account;
  keepStoredAccount(staff, accountId, { ...stored, points: Object.fromEntries(points) });
  return openAccount(staff, accountId);
}
