import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { firstText, toLowerText } from "../../core/rules/text";
import {
  getEnvios99GuideNumber,
  hasEnvios99GuideCreated,
  isEnvios99GuideAlreadyPrinted,
  isEnvios99GuideJobPending,
} from "../../sales/parcel/envios99Guide";
import { getEnvios99Shipment } from "../../sales/parcel/envios99Shipment";

/** Of the chosen offer; empty without one. */
export function getEnvios99QuoteId(order: Fields): string {
  const { quoteId, providerQuoteId, id } = toFields(getEnvios99Shipment(order));
  return firstText(quoteId, providerQuoteId, id);
}

function listEnvios99Orders<Order extends Fields>(orders: readonly Order[]): Order[] {
  return orders.filter((order) => getEnvios99Shipment(order) !== undefined);
}

/**
 * The parcel waits, and its guide can be asked for without anybody looking into anything first. After a request that nobody
 * confirmed a person has to: a second guide would be paid too.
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

/** There is a guide, and it isn't on any parcel yet. */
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

export const isToBeShipped = (order: Fields) =>
  toLowerText(order.status).trim() === "pending_shipping" && !isVoid(order);

const readShippingStatus = ({ shipping }: Fields, shipment: Fields) =>
  toLowerText(toFields(shipping).status || shipment.status).trim();

/** Somebody got the guide without Quorvi. */
function isMadeElsewhere(order: Fields, shipment: Fields): boolean {
  return Boolean(
    shipment.manualExternalGuide ||
      toFields(order.shipping).manualExternalGuide ||
      readShippingStatus(order, shipment) === "manual_external",
  );
}
