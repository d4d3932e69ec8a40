import { type Fields, toFields } from "./cloudValues";
import { isCashOnDeliveryMethod, isOrderPaid } from "./orderState";
import { asArray } from "./text";
import { toTimestampMs } from "./timestamps";

/**
 * The orders whose money still counts. Orders stay when a year's books are closed, while the sales that some of them became
 * go: without this they would earn the same money again. What isn't paid yet is open, whatever its age.
 *
 * `closedAt` is the store's `financesClosedAt`, empty for one that has never closed its books. Then the same list comes back.
 */
export function dropClosedOrderMoney<Order extends Fields>(
  orders: readonly Order[],
  closedAt: unknown,
): readonly Order[] {
  return toTimestampMs(closedAt) === undefined ? orders : orders.filter((order) => !isInClosedBooks(order, closedAt));
}

export function isInClosedBooks(order: Fields, closedAt: unknown): boolean {
  const closedMs = toTimestampMs(closedAt);
  if (closedMs === undefined) return false;
  // A void order can have money at its carrier, which the books counted when the parcel was delivered.
  const isCounted = order.collectedByCarrier === true || isOrderPaid(order);
  return wasReopenedSince(order, closedMs) || (!isPaidAfter(order, closedMs) && isCounted);
}

/**
 * Whether a payment of credit was taken back after the books had closed on it, be it years ago. Paid again, the credit
 * doesn't earn a second time.
 */
function wasReopenedSince({ creditReopenings }: Fields, closedMs: number): boolean {
  return asArray(creditReopenings)
    .map(toFields)
    .some(({ paidAt, reopenedAt, wasClosed }) => {
      const isSinceLast = (toTimestampMs(paidAt) ?? 0) <= closedMs && (toTimestampMs(reopenedAt) ?? 0) > closedMs;
      return wasClosed === true || isSinceLast;
    });
}

/**
 * Goes by when the order was entered, and not by the day that somebody chose for it, which may lie in the closed year.
 */
function isPaidAfter(order: Fields, closedMs: number): boolean {
  const { enteredAt, createdAt, date, paidAt, madeToOrderDownPayment } = order;
  const times = [enteredAt, createdAt, date, paidAt, toFields(madeToOrderDownPayment).balancePaidAt];
  if (isCashOnDeliveryMethod(order.paymentMethod || order.paymentType)) {
    const { delivery, shipping, customOrder } = order;
    times.push(order.deliveredAt, toFields(delivery).deliveredAt, toFields(shipping).deliveredAt);
    times.push(toFields(customOrder).completedAt);
  }
  return times.some((time) => (toTimestampMs(time) ?? 0) > closedMs);
}

/** Whether a sale or a movement of money was noted by then, whatever day somebody chose for it. False for no time at all. */
export function wasEnteredBy({ enteredAt, createdAt, date }: Fields, time: unknown): boolean {
  const limit = toTimestampMs(time);
  return limit !== undefined && (toTimestampMs(enteredAt || createdAt || date) ?? 0) <= limit;
}
