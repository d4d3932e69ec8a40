import type { StoreRow } from "../../core/rules/storeRow";
import { dedupeCatalogInboxOrders } from "../../sales/inbox/catalogInbox";
import { isRestaurantOrder } from "../../sales/records/restaurantOrder";
import type { PosShell } from "../sale/posShell";
import { applyCatalogCustomerEdit, getArrivalTime, loadCatalogCustomerEdits } from "../storage/catalogCustomerEdits";
import { listRestoredCatalogOrders } from "../storage/catalogOrderRecovery";
import { loadDeletedCatalogOrders } from "../storage/deletedCatalogOrders";

interface InboxSource {
  data: Pick<PosShell["data"], "catalogOrders">;
  settings: Pick<PosShell["settings"], "activeStoreId" | "restaurantMode">;
}

/**
 * What buyers have sent and nobody has dealt with, the newest first: what the cloud lists and what came back with a voided
 * sale, with this device's corrections, and without what was deleted here.
 */
export function listInboxRows({ data, settings }: InboxSource): StoreRow[] {
  const { activeStoreId, restaurantMode } = settings;
  const customerEdits = loadCatalogCustomerEdits(activeStoreId);
  const deleted = new Map(loadDeletedCatalogOrders(activeStoreId).map((order) => [order.id, getArrivalTime(order)]));
  const orders = [...data.catalogOrders, ...listRestoredCatalogOrders(activeStoreId)]
    .filter((order) => deleted.get(order.id) !== getArrivalTime(order))
    // A restaurant's orders are its operation's.
    .filter((order) => !restaurantMode || !isRestaurantOrder(order))
    .map((order) => applyCatalogCustomerEdit(order, customerEdits));
  return dedupeCatalogInboxOrders(orders);
}
