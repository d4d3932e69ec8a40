/*
 * Finds the order and the layaway that belong to a sale, and works out how they change when the
 * sale is voided. The matching takes its reader as an argument, so it doesn't depend on where the
 * records are kept; for a void it reads the cloud's copies. Nothing is written here: the patches
 * go back to the caller.
 */
import { getCloudTime } from "../../core/backend/cloudTime";
import { type Fields, isValidDocumentId } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import type { CloudCopies } from "../../local-first/sync/cloudCopies";
import { findOrderForSale, getOrderIdOfSale, isOrderOfSale } from "../../sales/records/saleOrderLinks";
import {
  describeOrderEnd,
  describeReopenedLayaway,
  planSaleUndo,
  type SalePartners,
} from "../../sales/voiding/voidPlan";
import type { VoidPart } from "./cloudVoid";

type ReadRecord = (collection: "orders" | "layaways", id: string) => Promise<Fields | undefined>;

/**
 * Reads the records that belong to a sale, from whichever source. The device's list of orders says which order it is.
 */
export async function readSalePartners(
  sale: StoreRow,
  knownOrders: readonly StoreRow[],
  read: ReadRecord,
): Promise<SalePartners> {
  const { storeId = "" } = sale;
  // An order found in the device's list wins; otherwise the id is derived from the sale.
  const orderId = findOrderForSale(sale, knownOrders, storeId)?.id ?? getOrderIdOfSale(sale);
  const layawayId = toText(sale.layawayId);
  const [storedOrder, storedLayaway] = await Promise.all([
    read("orders", orderId),
    isValidDocumentId(layawayId) ? read("layaways", layawayId) : undefined,
  ]);
  // The id may come from an old list or be merely derived, so the stored order has to match the
  // sale again. `storeId` is spread first and only fills a gap; `id` comes last and wins.
  const order = storedOrder && findOrderForSale<StoreRow>(sale, [{ storeId, ...storedOrder, id: orderId }], storeId);
  const isOwn = order && isOrderOfSale(order, sale);
  return { order: isOwn ? order : undefined, layaway: storedLayaway && { ...storedLayaway, id: layawayId } };
}

/** The other records that change in the cloud when a sale is voided. */
export async function listPartnerChanges(
  sale: StoreRow,
  knownOrders: readonly StoreRow[],
  saleVoid: object,
  cloud: CloudCopies,
): Promise<VoidPart[]> {
  const partners = await readSalePartners(sale, knownOrders, (collection, id) => cloud.get(collection, id));
  const { endedOrder, reopenedLayaway } = planSaleUndo(sale, partners);
  const describe = (collection: VoidPart["collection"], record: StoreRow, patch: object): VoidPart => ({
    collection,
    record: record as VoidPart["record"],
    patch,
  });
  // The list is empty if the plan changes neither partner.
  return [
    ...(reopenedLayaway
      ? [describe("layaways", reopenedLayaway, describeReopenedLayaway(sale.id, getCloudTime()))]
      : []),
    ...(endedOrder ? [describe("orders", endedOrder, describeOrderEnd(endedOrder, saleVoid))] : []),
  ];
}
