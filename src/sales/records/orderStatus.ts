import { toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment, type ShippedOrder } from "../../core/rules/envios99Shipment";
import {
  deliveredOrderStatuses,
  dispatchedLogisticsStatuses,
  finishedCustomOrderStatuses,
  foldStatusText,
  isCashOnDeliveryMethod,
} from "../../core/rules/orderState";
import { asArray, toLowerText, toText } from "../../core/rules/text";
import { paymentPendingStatus } from "../customOrders/customOrderStatuses";

/** What these rules read of an order. Its words come from the shop, the catalog, carriers and older versions. */
export interface OrderWithStatus extends ShippedOrder {
  status?: unknown;
  paymentMethod?: unknown;
  shippedAt?: unknown;
  sentAt?: unknown;
  dispatchedAt?: unknown;
  deliveredAt?: unknown;
  shippingAmount?: unknown;
  shippingTotal?: unknown;
  customOrder?: unknown;
}

/**
 * Whether the parcel has left the store, by a date or by the carrier's word. The status "shipped" alone only asks for
 * it to be sent.
 */
export function isOrderDispatched(order: OrderWithStatus): boolean {
  const shipping = toFields(order.shipping);
  const logisticsStatus = getEnvios99Shipment(order)?.status || shipping.logisticsStatus || shipping.deliveryStatus;
  return isNotedAsSent(order) || dispatchedLogisticsStatuses.includes(foldStatusText(logisticsStatus));
}

/** Whether its carrier says that the buyer has the parcel. */
export function isBroughtByCarrier(order: OrderWithStatus): boolean {
  const { status, logisticsStatus, deliveryStatus } = toFields(order.shipping);
  return [getEnvios99Shipment(order)?.status, status, logisticsStatus, deliveryStatus].some((word) =>
    deliveredOrderStatuses.includes(foldStatusText(word)),
  );
}

/** Whether the parcel has left the store by the store's own notes, whatever its carrier says. */
export function isNotedAsSent(order: OrderWithStatus): boolean {
  return (
    deliveredOrderStatuses.includes(foldStatusText(order.status)) ||
    [order, toFields(order.shipping)].some(
      ({ shippedAt, sentAt, dispatchedAt, deliveredAt }) => shippedAt || sentAt || dispatchedAt || deliveredAt,
    )
  );
}

/**
 * Whether nothing is left to make, which is also true if nothing had to be made. Work that isn't fully paid waits for that,
 * unless the buyer pays the rest at the door.
 */
export function isCustomOrderFinished(order: OrderWithStatus): boolean {
  const { enabled, isCompleted, completedAt, statusId, statusLabel, statuses } = toFields(order.customOrder);
  if (enabled !== true || isCompleted === true || completedAt || isFinishedForDoor(order)) return true;
  const status = foldStatusText(statusId || statusLabel);
  return (
    finishedCustomOrderStatuses.includes(status) ||
    asArray(statuses)
      .map(toFields)
      .some(({ id, label, final }) => final === true && foldStatusText(id || label) === status)
  );
}

/** Whether the work is done, and the buyer pays the rest of it at the door. */
export function isFinishedForDoor({ customOrder, paymentMethod }: OrderWithStatus): boolean {
  const { enabled, statusId } = toFields(customOrder);
  return enabled === true && statusId === paymentPendingStatus.id && isCashOnDeliveryMethod(paymentMethod);
}

export function orderHasShipping(order: OrderWithStatus): boolean {
  const shipping = toFields(order.shipping);
  const quote = toFields(shipping.quoteSnapshot || order.shippingQuoteSnapshot);
  const shipment = getEnvios99Shipment(order) ?? {};
  const amounts = [
    shipping.amount,
    order.shippingAmount,
    order.shippingTotal,
    shipment.estimatedPrice,
    shipment.shippingAmount,
    shipment.shippingChargeAmount,
  ];
  return (
    ["true", "1"].includes(toText(shipping.enabled)) ||
    (amounts.map(Number).find(Boolean) ?? 0) > 0 ||
    Boolean(quote.quoteId || quote.providerQuoteId || quote.provider || quote.carrierName) ||
    Boolean(shipment.quoteId || shipment.providerQuoteId || shipment.guideNumber || shipment.providerRef) ||
    isCashOnDeliveryMethod(order.paymentMethod)
  );
}

/** Whether a carrier really offered it, and nobody typed it or made it up for a test. */
export function isRealShippingQuote(quote: unknown): boolean {
  const { provider, quoteId, providerQuoteId, id, dryRun, realRequest, mode } = toFields(quote);
  const madeBy = toLowerText(mode);
  return (
    Boolean(provider && (quoteId || providerQuoteId || id)) &&
    dryRun !== true &&
    !/mock|manual|dry.?run/.test(madeBy) &&
    (dryRun === false || realRequest === true || /real|backend|production/.test(madeBy))
  );
}
