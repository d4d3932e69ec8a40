/*
 * Merges a carrier's answer into an order and pushes the result to the page's records through
 * onCloudRecordsReceived. When the answer carries a real guide, the linked sale gets the same
 * shipping data. Timestamps decide which copy wins, and just the shipping part is sent, so other
 * fields the page holds stay as they are.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { toText } from "../../../core/rules/text";
import { applyEnvios99SnapshotToOrder } from "../../../shipping/guides/orderShippingPatch";
import type { ShippingDesk } from "../shippingDesk";

/** Shows what the carrier answered about an order, and gives the order with it. The cloud has written it there already. */
export function applyOrderShippingUpdate({ shell }: ShippingDesk, given: StoreRow, shipment: Fields): StoreRow {
  const { data, settings, actions } = shell.getState();
  const listed = actions.findOrder(given.id);
  // A newer listed copy wins field by field, while fields that it lacks still come from the given
  // order.
  const order = listed && isOlder(given, listed) ? { ...given, ...listed } : given;
  const updated = applyEnvios99SnapshotToOrder(order, shipment);
  actions.onCloudRecordsReceived("orders", [listShippingChange(order, updated)]);

  const isRealGuide = Boolean(shipment.realGuideCreated && shipment.guideNumber) && !shipment.dryRun;
  const sale = isRealGuide && findLinkedSale(data.allSales, updated, settings.activeStoreId);
  // A sale with the same or a later updatedAt is left alone, so an older answer cannot overwrite
  // it.
  if (sale && isOlder(sale, updated)) {
    actions.onCloudRecordsReceived("sales", [
      listShippingChange(sale, applyEnvios99SnapshotToOrder(sale, { ...shipment, updatedAt: updated.updatedAt })),
    ]);
  }
  return updated;
}

const isOlder = (one: StoreRow, other: StoreRow) => toText(one.updatedAt) < toText(other.updatedAt);

function findLinkedSale(sales: readonly StoreRow[], { saleId }: StoreRow, storeId: string): StoreRow | undefined {
  const id = toText(saleId);
  return id ? sales.find((sale) => sale.id === id && sale.storeId === storeId) : undefined;
}

/** The page may know newer things of the rest. */
function listShippingChange(before: StoreRow, { id, shipping, items, updatedAt }: StoreRow): StoreRow {
  return { id, shipping, updatedAt, ...(items !== before.items && { items }) };
}
