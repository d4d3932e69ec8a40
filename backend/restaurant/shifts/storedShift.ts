import { roundTo, sum } from "../../../src/core/rules/rounding";
import {
  type CashMovement,
  getExpectedCash,
  type RestaurantShift,
  type RestaurantShiftTotals,
} from "../../../src/restaurant/account/cashShift";
import { listKeptParts } from "../../../src/restaurant/account/returnedMoney";
import { toStoreKey } from "../../accessRules";
import { getKeptMoney, type StoredPayment } from "../accounts/storedAccount";
import type { Restaurant } from "../openRestaurant";

interface Moment {
  at: string;
  profileId: string;
  profileName: string;
}

/** What was counted at its end. It stays so, whatever is corrected later. */
interface ShiftCount extends Moment {
  countedCash: number;
  expectedCash: number;
  totals: RestaurantShiftTotals;
  closingNote: string;
  openOrderCount: number;
  overrideReason: string;
}

/** A shift as it goes on: each payment is added as it is taken, and nobody has to read them again. */
export interface StoredShift extends Pick<RestaurantShift, "id" | "businessDate" | "openingCash" | "revision"> {
  opened: Moment;
  cashCollected: number;
  paidRevenue: number;
  /** What the store's tills took without an account, by all sales that had changed until then. */
  counter?: { cash: number; readTo: string };
  movements: (CashMovement & Moment)[];
  closed: ShiftCount | null;
}

/** No client reads or writes it. Its rows go with their store. */
export const SHIFT_TABLE = "restaurant-shifts";

/** Earlier shifts stand under their ids. */
const LAST = "last";
const toKey = ({ place }: Restaurant, name: string) => `${toStoreKey(place)}/${name}`;

/** Where a shift notes what it has counted of a sale. */
export const getSaleKey = (restaurant: Restaurant, { id }: StoredShift, saleId: string) =>
  toKey(restaurant, `${id}/${saleId}`);

/** The open one, or that which was closed last. */
export const findLastShift = (restaurant: Restaurant): StoredShift | undefined =>
  restaurant.draft.get<StoredShift>(SHIFT_TABLE, toKey(restaurant, LAST));

export function findOpenShift(restaurant: Restaurant): StoredShift | undefined {
  const last = findLastShift(restaurant);
  return last?.closed ? undefined : last;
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

/** Begins at nothing again: what was collected before is none of its business. */
export function beginShift(
  restaurant: Restaurant,
  begun: Pick<StoredShift, "businessDate" | "openingCash" | "opened">,
): StoredShift {
  const last = findLastShift(restaurant);
  if (last) restaurant.draft.set(SHIFT_TABLE, toKey(restaurant, last.id), last);
  const shift: StoredShift = {
    ...begun,
    id: restaurant.draft.newId(),
    // No revision comes twice: who has still the last shift on the screen can't close this one.
    revision: (last?.revision ?? 0) + 1,
    cashCollected: 0,
    paidRevenue: 0,
    movements: [],
    closed: null,
  };
  restaurant.draft.set(SHIFT_TABLE, toKey(restaurant, LAST), shift);
  return shift;
}

/** Counts what changed in a payment, in the shift that it concerns. */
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

/** As devices read it. */
export function describeShift(shift: StoredShift, pendingRevenue: number): RestaurantShift {
  const { id, businessDate, openingCash, paidRevenue, movements, closed, revision } = shift;
  const cashCollected = roundTo(shift.cashCollected + (shift.counter?.cash ?? 0), 2);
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
