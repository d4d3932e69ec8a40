/*
 * Connects the supplier and purchase actions to the app's state, its loading and its outbox. The
 * actions get a picture of the open store from what is already in memory, but whole lists of
 * purchases, orders and sales are loaded first, and an incomplete list is an error. Once a
 * purchase is cancelled, memory is corrected at once and the supplier collections are then read
 * again.
 */
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { listOpenPayouts } from "../../finance/drawer/payouts";
import type { FinanceRecord } from "../../finance/records/financeRecord";
import type { SupplierPurchaseRecord } from "../../suppliers/purchases";
import { createSupplierActions } from "../../suppliers/supplierActions";
import type { SupplierShell } from "../../suppliers/supplierShell";
import { readInPairs, readInTurn } from "../loading/refreshCollections";
import { getTabCollections } from "../loading/tabCollections";
import { readWholeList } from "../loading/wholeLists";
import { showLateAnswer, showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreProducts } from "../state/storeProducts";
import { getAllStoreSales, getStoreOrders, getStoreRecords } from "../state/storeRecords";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { requestOutboxSync, settleOutbox } from "../sync/outboxSync";
import { onCloudRecordDeleted, onCloudRecordsReceived, onCloudRecordsWritten } from "./cloudRecords";
import { beginLocalChange } from "./localChange";

/**
 * The functions passed in by name from further down are declarations and therefore hoisted; as
 * `const` arrows they would not exist yet when this runs.
 */
export const {
  saveSupplier,
  createSupplierPurchase,
  cancelSupplierPurchase,
  paySupplierPayable,
  createStandaloneSupplierInvoice,
  exportSupplierInvoices,
  tellLackedGoods,
} = createSupplierActions({
  beginLocalChange,
  readSituation,
  readPurchases,
  readSoldGoods,
  onCloudRecordsWritten,
  onPurchaseCancelled,
  showNotification,
  showLateAnswer,
  sendNow: requestOutboxSync,
  settleChanges: settleOutbox,
});

/** Creates a supplier while somebody fills in a product that comes from them. */
export async function createSupplier(givenName: string, productIds: readonly string[]) {
  // A failed save rejects here too, so the caller never gets an id without a supplier.
  const { id, name } = await saveSupplier({ name: givenName, productIds: [...productIds] });
  return { id, name };
}

/**
 * Loads nothing, so the lists hold only what is in memory by now. Without a profile or a store the
 * names and ids are empty strings.
 */
function readSituation(): ReturnType<SupplierShell["readSituation"]> {
  // Both states are taken once, so every list below belongs to the same store and the same moment.
  const [session, collections] = [useSession.getState(), useCollections.getState()];
  const storeId = getActiveStoreId(session);
  const profile = getEffectiveProfile(session, collections);
  const store = getActiveStore(session, collections);
  return {
    suppliers: getStoreRecords(collections.suppliers, storeId),
    payables: getStoreRecords(collections.supplier_payables, storeId),
    inventory: getStoreProducts(collections, storeId),
    payouts: listOpenPayouts(getStoreRecords<FinanceRecord>(collections.finances, storeId)),
    payer: { profileId: profile?.id ?? "", profileNameSnapshot: profile?.name ?? "" },
    storeName: store?.name ?? "",
    restaurantMode: isRestaurantModeEnabled(store),
    ownerUid: getAccountDataOwner(),
    canReachCloud: canReachCloud(session),
  };
}

/**
 * Searches the finances of all stores in memory, and gives undefined when the expense isn't among
 * them.
 */
export function findPurchaseExpense(purchaseId: string): FinanceRecord | undefined {
  const finances: readonly FinanceRecord[] = useCollections.getState().finances;
  return finances.find(({ supplierPurchaseId }) => supplierPurchaseId === purchaseId);
}

function onPurchaseCancelled(purchase: SupplierPurchaseRecord): void {
  onCloudRecordsReceived("supplier_purchases", [{ ...purchase }]);
  const expense = findPurchaseExpense(purchase.id);
  // The expense may not have been loaded on this device; the reading below isn't waited for.
  if (expense) onCloudRecordDeleted("finances", expense.id, "supplier-purchase-cancel");
  void readCloudPurchases();
}

/** Reads what a purchase has changed that the cloud has recorded, or taken back. */
export async function readCloudPurchases(): Promise<void> {
  const storeId = getActiveStoreId(useSession.getState());
  await readInPairs(getTabCollections("suppliers"), (name) => readInTurn(name, storeId));
}

async function readSoldGoods(): ReturnType<SupplierShell["readSoldGoods"]> {
  const storeId = getActiveStoreId(useSession.getState());
  // Stops at the first list that can't be read whole: without all orders it throws
  // "orders-incomplete" and doesn't ask for sales.
  for (const name of ["orders", "sales"] as const) {
    if (!(await readWholeList(name, storeId))) throw new Error(`${name}-incomplete`);
  }
  // Taken after the loading, since a state read before it would lack the rows that have just come.
  const { orders, sales } = useCollections.getState();
  return { orders: getStoreOrders(orders, storeId), sales: getAllStoreSales(sales, storeId) };
}

async function readPurchases(): Promise<readonly SupplierPurchaseRecord[]> {
  // Fixed before the wait, so the purchases returned are those of the store that was asked for,
  // even if another is opened meanwhile.
  const storeId = getActiveStoreId(useSession.getState());
  if (!(await readWholeList("supplier_purchases", storeId))) throw new Error("supplier_purchases-incomplete");
  return getStoreRecords(useCollections.getState().supplier_purchases, storeId);
}
