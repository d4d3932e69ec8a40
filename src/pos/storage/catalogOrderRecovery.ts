import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { toOwnId } from "../../core/rules/transactionLinks";
import { type CatalogInboxEntry, dedupeCatalogInboxOrders } from "../../sales/inbox/catalogInbox";
import { createStoredList } from "./storedList";

/** The buyer's order behind a sale: it returns to the inbox when the sale is voided. */
interface CatalogOrderRecovery {
  saleId: string;
  orderNumber: string;
  order: CatalogInboxEntry;
  processedAt: string;
  /** Empty until the sale is voided. */
  restoredAt: string;
}

export const { load: loadCatalogOrderRecoveries, save: saveCatalogOrderRecoveries } =
  createStoredList<CatalogOrderRecovery>({
    name: "catalog-order-recovery",
    limit: 80,
    getIdentity: ({ saleId, order }) => (order?.id ? toText(saleId) : ""),
    getTime: ({ restoredAt, processedAt }) => restoredAt || processedAt,
  });

/** Call it once a sale from a buyer's order is stored. */
export function rememberCatalogOrderForSale(
  storeId: string,
  sale: { saleId: string; orderNumber?: string; order: CatalogInboxEntry },
): void {
  const saleId = toText(sale.saleId).trim();
  const orderId = toText(sale.order.id).trim();
  if (!saleId || !orderId) return;
  const others = loadCatalogOrderRecoveries(storeId).filter(
    (recovery) => recovery.saleId !== saleId && recovery.order.id !== orderId,
  );
  const remembered: CatalogOrderRecovery = {
    saleId,
    orderNumber: toText(sale.orderNumber).trim(),
    order: { ...sanitizeForCloudWrite(sale.order), localRestoredOnly: false },
    processedAt: new Date().toISOString(),
    restoredAt: "",
  };
  saveCatalogOrderRecoveries(storeId, [remembered, ...others]);
}

/** The buyer's order of a voided sale, as the inbox shows it again. Numbers can be the same by chance, and don't count. */
export function restoreCatalogOrderForSale(storeId: string, sale: { id?: unknown }): CatalogInboxEntry | null {
  const saleId = toOwnId("sale", sale.id);
  const recoveries = loadCatalogOrderRecoveries(storeId);
  const found = recoveries.find((recovery) => saleId !== "" && toOwnId("sale", recovery.saleId) === saleId);
  if (!found) return null;
  const restoredAt = new Date().toISOString();
  const order = {
    ...sanitizeForCloudWrite(found.order),
    // The goods that the catalog held for the order were sold, and came back with the void.
    inventoryReservationState: "consumed",
    localRestoredOnly: true,
    restoredAt,
    updatedAt: restoredAt,
  };
  saveCatalogOrderRecoveries(
    storeId,
    recoveries.map((recovery) => (recovery === found ? { ...found, order, restoredAt } : recovery)),
  );
  return order;
}

export function listRestoredCatalogOrders(storeId: string): CatalogInboxEntry[] {
  const restored = loadCatalogOrderRecoveries(storeId).filter(({ restoredAt }) => restoredAt);
  return dedupeCatalogInboxOrders(
    restored.map(({ order, restoredAt }) => ({ ...order, localRestoredOnly: true, restoredAt })),
  );
}

export function forgetCatalogOrderRecoveries(storeId: string, orderIds: readonly string[]): void {
  const ids = new Set(orderIds.map((id) => toText(id).trim()).filter(Boolean));
  if (!ids.size) return;
  const remaining = loadCatalogOrderRecoveries(storeId).filter(({ order }) => !ids.has(order.id));
  saveCatalogOrderRecoveries(storeId, remaining);
}
