import { deleteDoc } from "firebase/firestore";
import { createStore } from "zustand";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { accountDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { stockClient } from "../../../core/backend/backendClients";
import type { TeamProfile } from "../../../core/rules/profiles";
import { findDrawerFor, listReachableDrawers } from "../../../finance/drawer/reachableDrawers";
import { getTurnCash } from "../../../finance/drawer/turnCash";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { buildInventoryDeltas } from "../../../goods/stock/inventoryDeltas";
import { buildInventoryPlan } from "../../../goods/stock/inventoryPlan";
import { createInventoryTransactionClient } from "../../../inventory/stock/inventoryTransactionClient";
import { createClientMutationId } from "../../../local-first/outbox";
import { addProductToCart } from "../../../pos/cart/addProductToCart";
import { getCartLineKey } from "../../../pos/cart/cartLines";
import { applyLinePrice } from "../../../pos/cart/discounts/linePrice";
import { cancelSale } from "../../../pos/commit/corrections/saleCancellation";
import { loadTransactionForEdit } from "../../../pos/commit/corrections/transactionEditLoader";
import { UNANSWERED_SALE_MESSAGE } from "../../../pos/commit/inCloud/saleErrorMessages";
import { processSale } from "../../../pos/commit/processSale";
import { offerDish, type PosMenu } from "../../../pos/menu/menuOffer";
import { findOpenTurn } from "../../../pos/register/cashTurns";
import { closeCashTurn } from "../../../pos/register/closeCashTurn";
import { openCashRegister } from "../../../pos/register/openCashRegister";
import { getSellableInventory } from "../../../pos/sale/editedTransaction";
import {
  createPosSaleStore,
  emptyCreditDetails,
  type PosSaleState,
  type PosSaleStore,
} from "../../../pos/sale/posSaleState";
import type { PosActions } from "../../../pos/sale/posShell";
import { loadCartDraft, saveCartDraft } from "../../../pos/storage/cartDraft";
import { REVERSAL_REASON_MESSAGES } from "../../../pos/sync/reversalEligibility";
import { createTestShell } from "../../../pos/testing/posShell";
import type { LayawayRecord, OrderRecord, SaleRecord } from "../../../sales/records/saleRecords";
import { onCloudRecordDeleted, onCloudRecordsWritten } from "../../actions/cloudRecords";
import { saveLocalLayawayPayment } from "../../actions/creditPayments";
import * as localRecords from "../../actions/localRecords";
import { onProductNeededInCloud, onRecordNeededInCloud } from "../../actions/restoredRecords";
import { refreshCollections } from "../../loading/refreshCollections";
import { touchLocalSyncMarkers } from "../../services/localSyncMarkers";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { getStoreSales } from "../../state/storeRecords";
import { getActiveStore } from "../../state/storeViews";
import { ana, eva } from "./customers";

/** What people do on a device, through the application's own rules and without its screens. */
export interface Unit {
  productId: string;
  /** The kind, of a product that comes in several. */
  variantId?: string;
  /** The code under which the unit was read, or comes in. */
  code?: string;
  /** The weight of what is sold by it. */
  weight?: number;
  /** The price of one unit today, where somebody agreed on that. */
  price?: number;
}

/** Whoever stands at a till: each has one turn on all devices. */
export const staff = {
  alma: { id: "alma", name: "Alma", role: "master", storeId: "store", isOwner: true },
  /** Needs a yes where the drawer holds another amount than he left there. */
  luis: { id: "luis", name: "Luis", role: "sales", storeId: "store" },
  /** Asks the administrators before a sale is voided. */
  bea: { id: "bea", name: "Bea", role: "sales", storeId: "store", permissions: [] },
  ciro: { id: "ciro", name: "Ciro", role: "sales", storeId: "store", permissions: ["orders", "orders_cancel"] },
} satisfies Record<string, TeamProfile>;
export type Person = keyof typeof staff;

/** Somebody chooses their profile on this device. */
export const stand = (person: Person) => useSession.setState({ selectedProfile: staff[person] });

/** Whoever stands there: the owner, where nobody has chosen a profile. */
export const findPresent = (): TeamProfile => useSession.getState().selectedProfile ?? staff.alma;

const manners = {
  paid: {},
  /** Another till may have the same cart: with a network, the cloud is asked first. Each is a cart of its own. */
  get "set aside"() {
    return { loadedSavedCartId: createClientMutationId("cart") };
  },
  "on credit": {
    selectedCustomer: ana,
    paymentMethod: "Fiado",
    isCreditApplied: true,
    fiadoDetails: { ...emptyCreditDetails, installments: "3" },
  },
};
export type Manner = keyof typeof manners;

/** Rings up these units and charges them. Nothing where there are too few, or one is off the device's list. */
export async function sell(units: readonly Unit[], manner: Manner): Promise<SaleRecord | LayawayRecord | undefined> {
  return (await sellAs(units, manners[manner])).sold;
}

/** The same with whatever else somebody has chosen at the till: how it is paid, who gets it and where, and for which day. */
export async function sellAs(units: readonly Unit[], chosen: Partial<PosSaleState>, day = ""): Promise<Charged> {
  const sale = createPosSaleStore(chosen);
  const isThere = ringUp(sale, units, useCollections.getState().inventory);
  return isThere ? charge(sale, day) : { sold: undefined, notice: "" };
}

/** The menu, where the store is a restaurant. */
function findMenu(): PosMenu | undefined {
  const restaurant = getActiveStore(useSession.getState(), useCollections.getState())?.restaurant;
  return restaurant ? { restaurant, hour: "" } : undefined;
}

export function ringUp(sale: PosSaleStore, units: readonly Unit[], products: readonly InventoryProduct[]): boolean {
  const menu = findMenu();
  const inventory = products.map((dish) => offerDish(dish, { menu, serviceMode: "counter", inventory: products }));
  const restaurantMode = menu !== undefined;
  for (const { productId, variantId, code, weight, price } of units) {
    const product = inventory.find(({ id }) => id === productId);
    if (!product) return false;
    const { cart, paymentMethod } = sale.getState();
    const shop = { restaurantMode, customOrdersEnabled: !restaurantMode, campaigns: [], campaignDecision: "" } as const;
    const context = { ...shop, cart, inventory, paymentMethod };
    const outcome = addProductToCart(
      context,
      product,
      variantId || code || weight ? { variantId, barcodeCode: code, weightQuantity: weight } : undefined,
    );
    // The customer wants all of it, or goes elsewhere.
    if (outcome.message) return false;
    sale.setState({ cart: outcome.cart });
    const line = outcome.cart.find((added) => added.productId === productId || added.id === productId);
    if (price && line) applyLinePrice({ sale, shell: openTill({}) }, getCartLineKey(line), price);
  }
  return true;
}

/** What the device keeps of the sale on its counter. */
const DRAFT = "alma:store:till";

/**
 * Puts a sale back into the cart, and makes it one of these units, with whatever else somebody chooses. Gives "changed",
 * "unanswered", or why it can't be.
 */
export async function editSale(
  saleId: string,
  units: readonly Unit[],
  chosen: Partial<PosSaleState> = {},
): Promise<string> {
  const record = useCollections.getState().sales.find(({ id }) => id === saleId);
  const sale = createPosSaleStore();
  const shell = openTill({});
  if (record) loadTransactionForEdit({ sale, shell }, { ...record, transactionKind: "sale" });
  if (!sale.getState().editingLayaway) return "it isn't settled here";
  sale.setState({ ...chosen, cart: [] });
  const sellable = getSellableInventory(sale.getState(), shell.getState().data);
  return ringUp(sale, units, sellable) ? chargeEdit(sale) : "there is too little";
}

/** Charges again what the cloud hasn't answered, also after a restart. */
export const repeatEdit = () => chargeEdit(createPosSaleStore(loadCartDraft(DRAFT) ?? {}));

async function chargeEdit(sale: PosSaleStore): Promise<string> {
  const { notice } = await charge(sale);
  saveCartDraft(DRAFT, sale.getState());
  if (sale.getState().cart.length === 0) return "changed";
  return notice === UNANSWERED_SALE_MESSAGE ? "unanswered" : notice;
}

/** What the sale screen gets of the application around it. */
export function openTill(actions: Partial<PosActions>, selectedProfile = findPresent(), backdatedSaleDate = "") {
  const { activeStoreId } = useSession.getState();
  const lists = useCollections.getState();
  const { inventory: activeInventory, sales: allSales, shifts, authorization_logs: authorizationLogs } = lists;
  const menu = findMenu();
  const shell = createTestShell({
    data: {
      activeInventory,
      allSales,
      storeSales: getStoreSales(allSales, activeStoreId),
      shifts,
      authorizationLogs,
      orders: lists.orders,
      layaways: lists.layaways,
      storeFinances: lists.finances,
      activeCustomers: [ana, eva],
    },
    settings: {
      activeStoreId,
      isOnline: navigator.onLine,
      shippingOwnerUid: getAccountDataOwner(),
      cashierMode: true,
      restaurantMode: menu !== undefined,
      menu,
      customOrdersEnabled: menu === undefined,
      fiadosEnabled: menu === undefined,
      selectedProfile,
      backdatedSaleDate,
    },
    actions: {
      ...localRecords,
      onCloudRecordsWritten,
      onCloudRecordDeleted,
      onProductNeededInCloud,
      onRecordNeededInCloud,
      onRefreshRecords: (collection) => refreshCollections(activeStoreId, [collection]),
      onRemoteOperationalModulesChanged: (modules, reason) => touchLocalSyncMarkers(modules, { reason }),
      ...actions,
    },
  });
  return createStore(() => shell);
}

/** What was sold or ordered, and what whoever charges it is told. */
export interface Charged {
  sold: SaleRecord | LayawayRecord | undefined;
  ordered?: OrderRecord;
  notice: string;
}

export async function charge(sale: PosSaleStore, day = ""): Promise<Charged> {
  const charged: Charged = { sold: undefined, notice: "" };
  let reportShown = () => {};
  const isShown = new Promise<void>((resolve) => {
    reportShown = resolve;
  });
  const actions: Partial<PosActions> = {
    showNotification(text) {
      charged.notice = text;
    },
    onLocalSaleCreated(record) {
      charged.sold = record;
      localRecords.onLocalSaleCreated(record);
    },
    onLocalLayawayCreated(record) {
      charged.sold = record;
      localRecords.onLocalLayawayCreated(record);
    },
    onLocalOrderCreated(record) {
      charged.ordered = record;
      localRecords.onLocalOrderCreated(record);
    },
    onLocalTransactionCommitted: reportShown,
    async onRemoteOperationalModulesChanged(modules, reason) {
      await touchLocalSyncMarkers(modules, { reason });
      reportShown();
    },
  };
  await processSale({ sale, shell: openTill(actions, findPresent(), day) });
  if (sale.getState().cart.length === 0) await isShown;
  return charged;
}

/** Closes the open turn with what is in the drawer, or opens the next one. Gives what the person hears. */
export async function changeTurn(person: Person, cash: string): Promise<string> {
  let notice = "";
  const shell = openTill({ showNotification: (text) => (notice = text) }, staff[person]);
  const sale = createPosSaleStore({ countedCash: cash });
  if (findOpenTurn(shell.getState())) await closeCashTurn({ sale, shell });
  else await openCashRegister({ sale, shell }, cash);
  await touchLocalSyncMarkers([]);
  return notice;
}

/** The open turn of whoever stands there, into whose drawer payments go. */
export const findTurn = () => findOpenTurn(openTill({}).getState());

/** What the drawer should hold in each turn, as the till shows it. */
export function countDrawers(): Record<string, number> {
  const { data } = openTill({}).getState();
  return Object.fromEntries(data.shifts.map((turn) => [turn.id, getTurnCash(turn, data).expectedCash]));
}

/** The turn whose drawer a window proposes to whoever stands there, for what the shop pays. */
export function proposeDrawer(amount: number): string {
  const { data } = openTill({}).getState();
  const own = findTurn();
  const cash = own && getTurnCash(own, data).expectedCash;
  const drawers = listReachableDrawers(data.shifts, findPresent().id, cash);
  return findDrawerFor(drawers, { amount });
}

/** Takes a payment for what was sold on credit. False where the device doesn't know of it. */
export async function payCredit(layawayId: string, amount: number, paymentId: string): Promise<boolean> {
  const { layaways, orders } = useCollections.getState();
  const layaway = layaways.find(({ id }) => id === layawayId);
  const relatedOrder = orders.find(({ id }) => id === layaway?.orderId);
  if (!layaway || !relatedOrder) return false;
  const turn = findTurn();
  const date = new Date().toISOString();
  const payment = { clientMutationId: paymentId, amount, date, ...(turn && { shiftId: turn.id }) };
  await saveLocalLayawayPayment({ layaway, relatedOrder, payment });
  return true;
}

/** Voids a sale, and hands over its money. "unclear" where the cloud may have heard of it: whoever was told so tries again later. */
export async function voidSale(saleId: string): Promise<"void" | "refused" | "unclear"> {
  let notice = "";
  const shell = openTill({ showNotification: (text) => (notice = text) });
  const isVoid = await cancelSale({ sale: createPosSaleStore(), shell }, { id: saleId }, "Se equivocó", findTurn()?.id);
  if (isVoid || notice === REVERSAL_REASON_MESSAGES.already_canceled) return "void";
  return notice === "No se pudo anular la transacción" ? "unclear" : "refused";
}

/** Puts new units on the shelf, at once for every device: that takes a connection. They lie there since `cameAt`. */
export async function receiveStock(
  { productId, variantId, code }: Unit,
  quantity: number,
  deliveryId: string,
  cameAt?: string,
): Promise<void> {
  const { inventory } = useCollections.getState();
  const name = inventory.find(({ id }) => id === productId)?.name ?? "";
  const inventoryPlan = buildInventoryPlan({
    itemsToRestore: [{ id: productId, productId, name, variantId, barcodeCode: code, quantity }],
    activeInventory: inventory,
  });
  const transaction = createInventoryTransactionClient({
    client: stockClient,
    ownerUid: getAccountDataOwner(),
    storeId: useSession.getState().activeStoreId,
    source: "inventory-intake",
    idempotencyKey: deliveryId,
    happenedAt: cameAt,
  });
  transaction.setInventoryDeltas(buildInventoryDeltas(inventoryPlan));
  await transaction.commit();
  await touchLocalSyncMarkers(["inventory"], { reason: "intake" });
}

/** Takes a product off the list, at once for every device: that takes a connection. */
export async function deleteProduct(productId: string): Promise<void> {
  await awaitCloudWrite(() => deleteDoc(accountDoc("inventory", productId)));
  localRecords.onRemoteInventoryProductsMissing([productId]);
  await touchLocalSyncMarkers(["inventory"], { reason: "delete-inventory" });
}
