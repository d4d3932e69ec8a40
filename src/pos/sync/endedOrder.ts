import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import type { CloudCopies } from "../../local-first/sync/cloudCopies";
import { getCustomOrderPaidAmount } from "../../sales/customOrders/customOrderState";
import { hasEnvios99GuideCreated, isEnvios99GuideJobPending } from "../../sales/parcel/envios99Guide";
import { getEnvios99Shipment } from "../../sales/parcel/envios99Shipment";
import { buildCanceledCustomOrder } from "../../sales/records/cancellationPlan";

import { findOrderForSale } from "../../sales/records/saleOrderLinks";
import type { VoidPart } from "./cloudVoid";

/**
 * The order that a sale came from or brought along ends with it: nobody may send it any more, nor does it count as paid.
 * Undefined without one, for store credit, which goes on without its sale, and for an order that a person has to cancel.
 */
export async function findOrderToEnd(
  sale: StoreRow,
  knownOrders: readonly StoreRow[],
  readOrder: (id: string) => Promise<Fields | undefined>,
): Promise<StoreRow | undefined> {
  const { storeId = "" } = sale;
  const id = findOrderForSale(sale, knownOrders, storeId)?.id ?? getOrderIdOfSale(sale);
  const stored = await readOrder(id);
  const order = stored && findOrderForSale<StoreRow>(sale, [{ storeId, ...stored, id }], storeId);
  const isOfCredit = firstText(sale.layawayId, order?.layawayId) !== "";
  return order && !isVoid(order) && !isOfCredit && !needsPerson(order) ? order : undefined;
}

/** Also of one that this device doesn't list. */
export const getOrderIdOfSale = ({ id, orderId, deliveredFromOrderId }: StoreRow): string =>
  firstText(orderId, deliveredFromOrderId) || `${id}-order`;

/** Money that was paid in advance is to be given back, or a parcel to be stopped. */
function needsPerson(order: Fields): boolean {
  const isGuideAsked = isEnvios99GuideJobPending(toFields(getEnvios99Shipment(order)));
  return getCustomOrderPaidAmount(order) > 0 || hasEnvios99GuideCreated(order) || isGuideAsked;
}

/** It says who voided the sale, when and why, and what came back. */
export function describeOrderEnd(order: StoreRow, saleVoid: object): Fields {
  const customOrder = buildCanceledCustomOrder(order, firstText(toFields(saleVoid).updatedAt));
  return { ...saleVoid, ...(customOrder && { customOrder }) };
}

/** The same in the cloud. */
export async function listEndedOrder(
  sale: StoreRow,
  knownOrders: readonly StoreRow[],
  saleVoid: object,
  cloud: CloudCopies,
): Promise<VoidPart[]> {
  const order = await findOrderToEnd(sale, knownOrders, (id) => cloud.get("orders", id));
  if (!order) return [];
  return [{ collection: "orders", record: order as VoidPart["record"], patch: describeOrderEnd(order, saleVoid) }];
}
