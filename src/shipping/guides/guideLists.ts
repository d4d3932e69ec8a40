import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { isVoid } from "../../core/rules/orderState";
import { firstText, toLowerText } from "../../core/rules/text";
import {
  getEnvios99GuideNumber,
  hasEnvios99GuideCreated,
  isEnvios99GuideAlreadyPrinted,
  isEnvios99GuideJobPending,
} from "../../sales/parcel/envios99Guide";
import { isOrderReadyToDispatch } from "../../sales/records/awaitingOrders";

/** Returns the id of the chosen offer, or an empty text. */
export function getEnvios99QuoteId(order: Fields): string {
  const { quoteId, providerQuoteId, id } = toFields(getEnvios99Shipment(order));
  return firstText(quoteId, providerQuoteId, id);
}

function listEnvios99Orders<Order extends Fields>(orders: readonly Order[]): Order[] {
  return orders.filter((order) => getEnvios99Shipment(order) !== undefined);
}

/**
 * Returns true when a guide for the parcel can be requested without further checks. After a request that wasn't
 * confirmed, a person has to check first, since a second guide would have to be paid too.
 */
export function isAwaitingEnvios99Guide(order: Fields, printedKeys: readonly string[] = []): boolean {
  const shipment = toFields(getEnvios99Shipment(order));
  return (
    getEnvios99QuoteId(order) !== "" &&
    isToBeShipped(order) &&
    !isMadeElsewhere(order, shipment) &&
    !order.shippedAt &&
    !order.deliveredAt &&
    !shipment.requiresProviderCheck &&
    !isEnvios99GuideJobPending(shipment) &&
    !isEnvios99GuideAlreadyPrinted(order, printedKeys) &&
    !hasEnvios99GuideCreated(order)
  );
}

export function listAwaitingEnvios99Guides<Order extends Fields>(
  orders: readonly Order[],
  printedKeys: readonly string[],
): Order[] {
  return listEnvios99Orders(orders).filter((order) => isAwaitingEnvios99Guide(order, printedKeys));
}

const FINISHED_SHIPPING = ["manual_external", "shipped", "sent", "delivered", "completed"];

/** Lists the orders that have a guide which wasn't printed yet. */
export function listPendingEnvios99GuidePrints<Order extends Fields>(
  orders: readonly Order[],
  printedKeys: readonly string[],
): Order[] {
  return listEnvios99Orders(orders).filter((order) => {
    const shipment = toFields(getEnvios99Shipment(order));
    return (
      isToBeShipped(order) &&
      !isMadeElsewhere(order, shipment) &&
      !FINISHED_SHIPPING.includes(readShippingStatus(order, shipment)) &&
      getEnvios99GuideNumber(order) !== "" &&
      !shipment.dryRun &&
      !isEnvios99GuideAlreadyPrinted(order, printedKeys)
    );
  });
}

/** Whether the parcel is still to leave the store. Work that was paid in parts says "pending" until then. */
export function isToBeShipped(order: Fields): boolean {
  const status = toLowerText(order.status).trim();
  const isExpected = status === "pending_shipping" || (status === "pending" && isOrderReadyToDispatch(order));
  return isExpected && !isVoid(order);
}

const readShippingStatus = ({ shipping }: Fields, shipment: Fields) =>
  toLowerText(toFields(shipping).status || shipment.status).trim();

/** Returns true when the guide was made outside Quorvi. */
function isMadeElsewhere(order: Fields, shipment: Fields): boolean {
  return Boolean(
    shipment.manualExternalGuide ||
      toFields(order.shipping).manualExternalGuide ||
      readShippingStatus(order, shipment) === "manual_external",
  );
}
