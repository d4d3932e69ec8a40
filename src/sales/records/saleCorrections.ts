import { type Fields, toFields } from "../../core/rules/cloudValues";
import { foldStatusText, isOnStoreCredit, isOrderPaid } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { isCustomOrderPaidInParts } from "../customOrders/customOrderState";
import { isOrderDispatched, orderHasShipping } from "./orderStatus";

/*
 * A completed sale lies in a drawer that somebody answers for. Who may change or void it:
 *
 *                      | voids it            | changes it
 *   -------------------+---------------------+---------------------------------
 *   discounts_approve  | always              | always
 *   orders_cancel      | always              | as everybody else
 *   everybody else     | their last sale, for three minutes; then they ask the
 *                      | administrators, who delete it themselves, or let them change it once
 *
 * The screens offer by these rules, and the cloud refuses by them.
 */

/** How long the last sale is its cashier's own to correct, from when they look at it. */
export const OWN_CORRECTION_MS = 3 * 60_000;
/**
 * A correction that was made without a network still arrives after the longest holidays: from Wednesday evening to the
 * Monday after Easter, or over New Year. A shop with a holiday on Monday is closed for sixty hours.
 */
const LATEST_ARRIVAL_MS = 5 * 24 * 60 * 60_000;
/**
 * Longer than that, since a cashier who begins in time still has to give a reason, or to ring up what was really sold.
 */
const LATEST_CORRECTION_MS = 15 * 60_000;

/**
 * Whether a cashier corrected a sale in time, by when they did it: a sale that was voided without a network reaches the
 * cloud much later. Both times must come from the same clock, since many tills have a wrong one.
 */
export function isCorrectedInTime(soldAt: unknown, correctedAt: unknown): boolean {
  const passedMs = (toTimestampMs(correctedAt) ?? Number.NaN) - (toTimestampMs(soldAt) ?? Number.NaN);
  return Math.abs(passedMs) <= LATEST_CORRECTION_MS;
}

/**
 * Whether a correction reached the cloud soon enough. When it was made only the device can say, so its word is trusted
 * for a limited time, and both times here are the cloud's own.
 */
export function isCorrectionRecent(keptAt: string | undefined, arrivedAt: string | undefined): boolean {
  return Date.parse(arrivedAt ?? "") - Date.parse(keptAt ?? "") <= LATEST_ARRIVAL_MS;
}

/**
 * Whether the store has nothing left to do for the order. One that still has to be made, sent or handed over is
 * cancelled as an order.
 */
export function isOrderOver(order: Fields): boolean {
  return foldStatusText(order.status) !== "pending_delivery" && isOrderDispatched(order);
}

/**
 * Whether the goods were taken along and have been paid off since. What is made to order doesn't count here: it becomes
 * a sale of its own once it is finished and paid.
 */
export function isPaidOffCredit(order: Fields): boolean {
  if (!isOnStoreCredit(order) || !isOrderPaid(order)) return false;
  const isMade = toFields(order.customOrder).enabled === true;
  return !isMade && (!orderHasShipping(order) || isOrderOver(order));
}

/** Whether a row of the list of orders stands for money that the store has taken in for good. */
export function isCompletedSale(entry: Fields): boolean {
  if (entry.sourceType === "sale" || isPaidOffCredit(entry)) return true;
  const isCounted = firstText(entry.saleId) !== "" || isCustomOrderPaidInParts(entry);
  return entry.sourceType === "order" && isCounted && isOrderOver(entry);
}

/** Whether the request is one of this profile to change or delete a sale, and nobody has answered it yet. */
export function isOpenChangeRequest(request: unknown, profileId: string): boolean {
  const log = toFields(request);
  return log.type === "sale_adjustment" && log.status === "pending" && log.profileId === profileId;
}

/** Whether the request is an unused approval to change this sale. */
export function isEditApproval(request: unknown, saleId: string, profileId: string): boolean {
  const log = toFields(request);
  return (
    log.type === "sale_adjustment" &&
    log.requestedAction === "edit" &&
    log.status === "approved" &&
    !log.consumedAt &&
    log.saleId === saleId &&
    log.profileId === profileId
  );
}
