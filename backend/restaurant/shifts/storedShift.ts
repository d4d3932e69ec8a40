import { roundTo, sum } from "../../../src/core/rules/rounding";
import {
  type CashMovement,
  getExpectedCash,
  type RestaurantShift,
  type RestaurantShiftTotals,
} from "../../../src/restaurant/account/cashShift";
import { listKeptParts } from "../../../src/restaurant/account/returnedMoney";
import { addTime } from "../../chance";
import { toStoreKey } from "../../storePlace";
import { getKeptMoney, type StoredPayment } from "../accounts/storedAccount";
import type { Restaurant } from "../openRestaurant";

interface Moment {
  at: string;
  profileId: string;
  profileName: string;
}

/** What was counted at the end of a shift. It stays the same, whatever is corrected later. */
interface ShiftCount extends Moment {
  countedCash: number;
  expectedCash: number;
  totals: RestaurantShiftTotals;
  closingNote: string;
  openOrderCount: number;
  overrideReason: string;
}

/** A shift as it goes on. Each payment is added when it is taken, so that nobody has to read the payments again. */
export interface StoredShift extends Pick<RestaurantShift, "id" | "businessDate" | "openingCash" | "revision"> {
  opened: Moment;
  cashCollected: number;
  paidRevenue: number;
  /** What the store's tills took without an account, counting all sales that had changed until `readTo`. */
  counter?: { cash: number; revenue?: number; readTo: string };
  movements: (CashMovement & Moment)[];
  closed: ShiftCount | null;
}

/** The table of the shifts. No client reads or writes it, and its rows are deleted with their store. */
export const SHIFT_TABLE = "restaurant-shifts";

/** The key of the last shift. Earlier ones are stored under their ids. */
const LAST = "last";
const toKey = ({ place }: Restaurant, name: string) => `${toStoreKey(place)}/${name}`;

/** Returns the key under which a shift stores what it has counted for a sale. */
export const getSaleKey = (restaurant: Restaurant, { id }: StoredShift, saleId: string) =>
  toKey(restaurant, `${id}/${saleId}`);

/** Returns the open shift, or the one that was closed last. */
export const findLastShift = (restaurant: Restaurant): StoredShift | undefined =>
  restaurant.draft.get<StoredShift>(SHIFT_TABLE, toKey(restaurant, LAST));

export function findOpenShift(restaurant: Restaurant): StoredShift | undefined {
  const last = findLastShift(restaurant);
  return last?.closed ? undefined : last;
}

/** The longest that a restaurant is open, from its breakfasts until after midnight. */
const LONGEST_DAY_MS = 18 * 3_600_000;

/**
 * Returns the day to which the open shift belongs: what guests pay after midnight counts for the evening before. Returns
 * undefined without a shift, or if it was forgotten since.
 */
export function findWorkingDay(restaurant: Restaurant): string | undefined {
  const shift = findOpenShift(restaurant);
  const isOngoing = shift && restaurant.draft.now < addTime(shift.opened.at, LONGEST_DAY_MS);
  return isOngoing ? shift.businessDate : undefined;
}

function findShift(restaurant: Restaurant, id: string): StoredShift | undefined {
  const last = findLastShift(restaurant);
  return last?.id === id ? last : restaurant.draft.get<StoredShift>(SHIFT_TABLE, toKey(restaurant, id));
}

export function keepShift(restaurant: Restaurant, shift: StoredShift): void {
  const last = findLastShift(restaurant);
  const isEarlier = last !== undefined && last.id !== shift.id;
  restaurant.draft.set(SHIFT_TABLE, toKey(restaurant, isEarlier ? shift.id : LAST), shift);
}

/** Begins a shift. Its figures start at 0: what was collected before belongs to earlier shifts. */
export function beginShift(
  restaurant: Restaurant,
  begun: Pick<StoredShift, "businessDate" | "openingCash" | "opened">,
): StoredShift {
  const last = findLastShift(restaurant);
  if (last) restaurant.draft.set(SHIFT_TABLE, toKey(restaurant, last.id), last);
  const shift: StoredShift = {
    ...begun,
    id: restaurant.draft.newId(),
    // No revision is used twice, so that a device which still shows the last shift can't close this one.
    revision: (last?.revision ?? 0) + 1,
    cashCollected: 0,
    paidRevenue: 0,
    movements: [],
    closed: null,
  };
  restaurant.draft.set(SHIFT_TABLE, toKey(restaurant, LAST), shift);
  return shift;
}

/** Counts a change in a payment, in the shift that it belongs to. */
export function countPayment(
  restaurant: Restaurant,
  shiftId: string | undefined,
  { before, after }: { before?: StoredPayment; after: StoredPayment },
): void {
  const shift = shiftId && findShift(restaurant, shiftId);
  if (!shift) return;
  const [old, now] = [before ? describeMoney(before) : { cash: 0, revenue: 0 }, describeMoney(after)];
  const cash = roundTo(now.cash - old.cash, 2);
  keepShift(restaurant, {
    ...shift,
    cashCollected: roundTo(shift.cashCollected + cash, 2),
    paidRevenue: roundTo(shift.paidRevenue + now.revenue - old.revenue, 2),
    revision: cash ? shift.revision + 1 : shift.revision,
  });
}

function describeMoney(payment: StoredPayment) {
  const cash = listKeptParts(payment).filter(({ method }) => method === "cash");
  return { cash: sum(cash.map(({ amount }) => amount)), revenue: getKeptMoney(payment).consumption };
}

/** Describes a shift as devices read it. */
export function describeShift(shift: StoredShift, pendingRevenue: number): RestaurantShift {
  const { id, businessDate, openingCash, counter, movements, closed, revision } = shift;
  const cashCollected = roundTo(shift.cashCollected + (counter?.cash ?? 0), 2);
  const paidRevenue = roundTo(shift.paidRevenue + (counter?.revenue ?? 0), 2);
  const add = (type: CashMovement["movementType"]) =>
    roundTo(sum(movements.filter(({ movementType }) => movementType === type).map(({ amount }) => amount)), 2);
  const drawer = { openingCash, cashPayIn: add("pay_in"), cashPayOut: add("pay_out") };
  const latestExpectedCash = getExpectedCash({ ...drawer, cashCollected });
  const expectedCash = closed?.expectedCash ?? latestExpectedCash;
  return {
    id,
    businessDate,
    revision,
    ...drawer,
    status: closed ? "closed" : "open",
    totals: closed?.totals ?? { cashCollected, paidRevenue, pendingRevenue },
    expectedCash,
    cashDifference: closed ? roundTo(closed.countedCash - expectedCash, 2) : 0,
    reconciliationStatus: expectedCash === latestExpectedCash ? "" : "required",
    latestExpectedCash,
  };
}
