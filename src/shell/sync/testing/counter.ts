import { deleteDoc } from "firebase/firestore";
import { createStore } from "zustand";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { accountDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { catalogPaymentClient } from "../../../core/backend/backendClients";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { buildProductForm } from "../../../inventory/editor/openEditor";
import { buildEdit } from "../../../inventory/editor/saveProduct";
import { createInventoryTransactionClient } from "../../../inventory/stock/inventoryTransactionClient";
import { getLocalDbRecord } from "../../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../../local-first/outbox";
import { isLocallyDirtyRecord } from "../../../local-first/recordStamps";
import { addProductToCart } from "../../../pos/cart/addProductToCart";
import { processSale } from "../../../pos/commit/processSale";
import type { LayawayRecord, SaleRecord } from "../../../pos/records/saleRecords";
import { createPosSaleStore, emptyCreditDetails } from "../../../pos/sale/posSaleState";
import { buildInventoryDeltas } from "../../../pos/stock/inventoryDeltas";
import { applyInventoryPlan, buildInventoryPlan } from "../../../pos/stock/inventoryPlan";
import { createTestShell } from "../../../pos/testing/posShell";
import { queueInventoryProductSync } from "../../actions/inventory";
import * as localRecords from "../../actions/localRecords";
import { refreshCollections } from "../../loading/refreshCollections";
import { saveLocalLayawayPayment } from "../../localPayments";
import { touchLocalSyncMarkers } from "../../services/localSyncMarkers";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";

/** What people do on a device, through the application's own rules and without its screens. */
export interface Unit {
  productId: string;
  /** Of a product that comes in several kinds. */
  variantId?: string;
}

const ana: CustomerRecord = { id: "ana", name: "Ana Ruiz", phone: "3001234567" };
const manners = {
  paid: {},
  /** Another till may have the same cart: with a network, the cloud is asked first. */
  "set aside": { loadedSavedCartId: "cart" },
  "on credit": {
    ...{ selectedCustomer: ana, paymentMethod: "Fiado", isCreditApplied: true },
    fiadoDetails: { ...emptyCreditDetails, installments: "3" },
  },
};
export type Manner = keyof typeof manners;

/** Rings up these units and charges them. Nothing where there are too few, or one is off the device's list. */
export async function sell(units: readonly Unit[], manner: Manner): Promise<SaleRecord | LayawayRecord | undefined> {
  const { inventory } = useCollections.getState();
  const sale = createPosSaleStore(manners[manner]);
  for (const { productId, variantId } of units) {
    const product = inventory.find(({ id }) => id === productId);
    if (!product) return undefined;
    const { cart, paymentMethod } = sale.getState();
    const shop = { restaurantMode: false, customOrdersEnabled: false, campaigns: [], campaignDecision: "" } as const;
    const context = { ...shop, cart, inventory, paymentMethod };
    const outcome = addProductToCart(context, product, variantId ? { variantId } : undefined);
    // The customer wants all of it, or goes elsewhere.
    if (outcome.message) return undefined;
    sale.setState({ cart: outcome.cart });
  }
  return charge(sale);
}

async function charge(sale: ReturnType<typeof createPosSaleStore>): Promise<SaleRecord | LayawayRecord | undefined> {
  const { activeStoreId } = useSession.getState();
  let sold: SaleRecord | LayawayRecord | undefined;
  let reportShown = () => {};
  const isShown = new Promise<void>((resolve) => {
    reportShown = resolve;
  });
  const shell = createTestShell({
    data: { activeInventory: useCollections.getState().inventory, activeCustomers: [ana] },
    settings: { activeStoreId, isOnline: navigator.onLine, shippingOwnerUid: getAccountDataOwner() },
    actions: {
      ...localRecords,
      onLocalSaleCreated(record) {
        sold = record;
        localRecords.onLocalSaleCreated(record);
      },
      onLocalLayawayCreated(record) {
        sold = record;
        localRecords.onLocalLayawayCreated(record);
      },
      onLocalTransactionCommitted: reportShown,
      onRefreshRecords: (collection) => refreshCollections(activeStoreId, [collection]),
      async onRemoteOperationalModulesChanged(modules, reason) {
        await touchLocalSyncMarkers(modules, { reason });
        reportShown();
      },
    },
  });
  await processSale({ sale, shell: createStore(() => shell) });
  if (sale.getState().cart.length === 0) await isShown;
  return sold;
}

/** Takes a payment for what was sold on credit. False where the device doesn't know of it. */
export async function payCredit(layawayId: string, amount: number, paymentId: string): Promise<boolean> {
  const { layaways, orders } = useCollections.getState();
  const layaway = layaways.find(({ id }) => id === layawayId);
  const relatedOrder = orders.find(({ id }) => id === layaway?.orderId);
  if (!layaway || !relatedOrder) return false;
  const payment = { clientMutationId: paymentId, amount, date: new Date().toISOString() };
  await saveLocalLayawayPayment({ layaway, relatedOrder, payment });
  return true;
}

/** Voids a sale on the device, and puts its units back on the shelf. False for one that the device doesn't have settled. */
export async function voidSale(saleId: string): Promise<boolean> {
  const { activeStoreId: storeId } = useSession.getState();
  const { inventory } = useCollections.getState();
  const sale = await getLocalDbRecord<SaleRecord>("sales", saleId);
  if (!sale || sale.status === "canceled" || isLocallyDirtyRecord(sale)) return false;
  const inventoryPlan = buildInventoryPlan({ itemsToRestore: sale.items, activeInventory: inventory });
  const clientMutationId = `reversal-${storeId}-sale-${sale.id}-canceled`;
  const canceledPatch = { status: "canceled", canceledAt: new Date().toISOString() };
  const localFirst = { ...sale.localFirst, pendingSync: true, status: "pending", clientMutationId } as const;
  const canceledRecord = { ...sale, ...canceledPatch, localFirst };
  const changedIds = inventoryPlan.map(({ productId }) => productId);
  const restored = applyInventoryPlan(inventory, inventoryPlan).filter(({ id }) => changedIds.includes(id));
  const entity = { entityType: "sale", entityId: sale.id } as const;
  await enqueueOutboxOperation(
    {
      ...{ ...entity, clientMutationId, storeId, operationType: "cancel" },
      payload: {
        ...{ ...entity, type: "reversal", originalRecord: sale, canceledRecord, canceledPatch, inventoryPlan },
        audit: { type: "sale-void" },
      },
    },
    [
      { storeName: "sales", record: canceledRecord },
      ...restored.map((record) => ({ storeName: "inventory" as const, record })),
    ],
  );
  localRecords.onLocalSaleCreated(canceledRecord);
  localRecords.onLocalInventoryPlanApplied(inventoryPlan);
  return true;
}

/** Puts new units on the shelf, at once for every device: that takes a connection. */
export async function receiveStock(
  { productId, variantId }: Unit,
  quantity: number,
  deliveryId: string,
): Promise<void> {
  const { inventory } = useCollections.getState();
  const name = inventory.find(({ id }) => id === productId)?.name ?? "";
  const inventoryPlan = buildInventoryPlan({
    itemsToRestore: [{ id: productId, productId, name, variantId, quantity }],
    activeInventory: inventory,
  });
  const transaction = createInventoryTransactionClient({
    ...{ client: catalogPaymentClient, ownerUid: getAccountDataOwner() },
    ...{ storeId: useSession.getState().activeStoreId, source: "inventory-intake", idempotencyKey: deliveryId },
  });
  transaction.setInventoryDeltas(buildInventoryDeltas(inventoryPlan));
  await transaction.commit();
  await touchLocalSyncMarkers(["inventory"], { reason: "intake" });
}

/** Raises the stock in the product's form, with a price for the new units. It works without a connection too. */
export async function editProduct({ productId, variantId }: Unit, units: number, price: number): Promise<boolean> {
  const { inventory } = useCollections.getState();
  const { activeStoreId: storeId } = useSession.getState();
  const shop = { restaurantMode: false, madeToOrderSalesEnabled: false, wholesaleSalesEnabled: false };
  const store = { ...shop, storeId, inventory, catalogCategories: [], suppliers: [] };
  const opened = inventory.find(({ id }) => id === productId);
  if (!opened) return false;
  const form = buildProductForm(opened, store);
  const raise = ({ stock }: { stock?: number | string }) => Number(stock) + units;
  const variants = form.variants.map((variant) =>
    variant.id === variantId ? { ...variant, stock: raise(variant), hasDifferentCost: true, price } : variant,
  );
  const edited = variantId ? { variants } : { stock: String(raise(form)), price: String(price) };
  await queueInventoryProductSync(buildEdit({ ...form, ...edited }, opened, store));
  return true;
}

/** Takes a product off the list, at once for every device: that takes a connection. */
export async function deleteProduct(productId: string): Promise<void> {
  await awaitCloudWrite(() => deleteDoc(accountDoc("inventory", productId)));
  localRecords.onRemoteInventoryProductsMissing([productId]);
  await touchLocalSyncMarkers(["inventory"], { reason: "delete-inventory" });
}
