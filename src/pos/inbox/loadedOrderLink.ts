import type { PosSaleState } from "../sale/posSaleState";
import type { StoreRow } from "../sale/posShell";
import { getCatalogOrderSourceKey } from "../storage/catalogCustomerEdits";

export type OrderLink = Pick<
  PosSaleState,
  "loadedCatalogOrderId" | "loadedCatalogOrderSourceKey" | "loadedCatalogOrder"
>;

export const noOrderLink: OrderLink = {
  loadedCatalogOrderId: "",
  loadedCatalogOrderSourceKey: "",
  loadedCatalogOrder: null,
};

/** The sale closes the order in the inbox, unless it was deleted there: then only its buyer can still be corrected. */
export function linkOrder(order: StoreRow, isDeleted = order.deletedLocalOnly === true): OrderLink {
  if (isDeleted) return { ...noOrderLink, loadedCatalogOrder: { ...order, localRestoredOnly: true } };
  return {
    loadedCatalogOrderId: order.id,
    loadedCatalogOrderSourceKey: getCatalogOrderSourceKey(order),
    loadedCatalogOrder: order,
  };
}

/** The same entry with another time: closing it now would close what the buyer wants today. */
export function isSentAnew(
  { loadedCatalogOrderId, loadedCatalogOrderSourceKey }: OrderLink,
  rows: readonly StoreRow[],
): boolean {
  const sent = rows.find(({ id }) => id === loadedCatalogOrderId);
  return sent !== undefined && getCatalogOrderSourceKey(sent) !== loadedCatalogOrderSourceKey;
}
