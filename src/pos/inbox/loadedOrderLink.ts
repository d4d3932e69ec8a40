import type { StoreRow } from "../../core/rules/storeRow";
import type { PosSaleState } from "../sale/posSaleState";
import { getArrivalTime } from "../storage/catalogCustomerEdits";

type OrderLink = Pick<PosSaleState, "loadedCatalogOrderId" | "loadedCatalogOrder">;

export const noOrderLink: OrderLink = { loadedCatalogOrderId: "", loadedCatalogOrder: null };

/** The sale closes the order in the inbox, unless it was deleted there: then only its buyer can still be corrected. */
export function linkOrder(order: StoreRow, isDeleted = order.deletedLocalOnly === true): OrderLink {
  if (isDeleted) return { ...noOrderLink, loadedCatalogOrder: { ...order, localRestoredOnly: true } };
  return { loadedCatalogOrderId: order.id, loadedCatalogOrder: order };
}

/** Whether the buyer has sent the same entry again. Closing it now would close what they want today. */
export function isSentAnew(
  { loadedCatalogOrderId, loadedCatalogOrder }: OrderLink,
  inbox: readonly StoreRow[],
): boolean {
  if (!loadedCatalogOrderId || !loadedCatalogOrder) return false;
  const sent = inbox.find(({ id }) => id === loadedCatalogOrderId);
  return sent !== undefined && getArrivalTime(sent) !== getArrivalTime(loadedCatalogOrder);
}
