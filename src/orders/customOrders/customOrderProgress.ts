import { toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { finishedCustomOrderStatuses, foldStatusText, isOrderCancelled } from "../../pos/records/orderStatus";
import { hasPendingDownPaymentBalance, type OrderWithAdvance } from "./customOrderPayment";
import { type CustomOrderStatus, reservedCustomOrderStatusIds } from "./customOrderStatuses";

/** Nothing is left to make, and nothing to pay of what was paid in parts. */
export function isCustomOrderCompleted(order: OrderWithAdvance, statuses: readonly CustomOrderStatus[]): boolean {
  const customOrder = toFields(order.customOrder);
  const { isCompleted, completedAt, statusId, statusLabel } = customOrder;
  if (isCompleted === true || completedAt) return true;
  const status = foldStatusText(statusId || statusLabel);
  if (reservedCustomOrderStatusIds.includes(status)) return true;
  if (hasPendingDownPaymentBalance(order)) return false;
  // The store may have dropped the step since: then the order's own list still knows it.
  const known = [...statuses, ...asArray(customOrder.statuses).map(toFields)].find(({ id, label }) =>
    [id, label].some((name) => foldStatusText(name) === status),
  );
  return known ? known.final === true : finishedCustomOrderStatuses.includes(status);
}

/** What the shop is making, or still has to begin. */
export function isOpenCustomOrder(
  order: OrderWithAdvance & { status?: unknown },
  statuses: readonly CustomOrderStatus[],
): boolean {
  const isMade = toFields(order.customOrder).enabled === true;
  return isMade && !isOrderCancelled(order) && !isCustomOrderCompleted(order, statuses);
}
