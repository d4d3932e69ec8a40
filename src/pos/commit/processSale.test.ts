/*
 * Charges carts through processSale against an in-memory IndexedDB, which the first import puts in
 * the global scope before the modules below load. Each test opens one or more tills; a till has
 * its own sale state and shell, while the stored inventory, sales and outbox are shared, so
 * several tills behave like several windows on one device. What the tills tell the cashier gathers
 * in one list, in the order shown. Tests compare that list, the sale state, the stored records and
 * the outbox payload. The database outlives a single test, so each test gets a new store id to
 * filter by and a refilled shelf.
 */
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { applyInventoryPlan } from "../../goods/stock/inventoryPlan";
import {
  getLocalDbRecord,
  listLocalDbRecords,
  putLocalDbRecords,
  updateLocalDbRecord,
} from "../../local-first/localDatabase";
import * as localTransaction from "../../local-first/localTransaction";
import { listOutboxOperations } from "../../local-first/outbox";
import type { OrderNotice } from "../../notifications/eventTargets";
import type { CartLine } from "../../sales/records/cartLine";
import type { LayawayRecord, OrderRecord, PosOutboxPayload, SaleRecord } from "../../sales/records/saleRecords";
import { createPosSaleStore, emptyCreditDetails, emptyQuickCustomer, type PosSaleState } from "../sale/posSaleState";
import type { PosActions, PosSettings } from "../sale/posShell";
import { createTestShell } from "../testing/posShell";
import { processSale } from "./processSale";

/**
 * Has a phone, an email, a city and an address, so that a sale with shipping passes the customer
 * checks. Refusal cases blank out one of these.
 */
const ana: CustomerRecord = {
  id: "ana",
  name: "Ana Ruiz",
  phone: "3001234567",
  email: "ana@correo.co",
  city: "Cali",
  address: "Calle 5",
};
/**
 * Five units on the shelf: two sales of soapLine fit (5, 3, 1), a third doesn't.
 */
const soap: InventoryProduct = { id: "soap", storeId: "store", name: "Jabón", price: 10_000, cost: 6_000, stock: 5 };
/**
 * Has no stock and needs none, because it is made to order. Selling it adds nothing to the
 * inventory plan.
 */
const cake: InventoryProduct = {
  id: "cake",
  storeId: "store",
  name: "Torta",
  price: 80_000,
  madeToOrder: true,
  stock: 0,
};
/**
 * Two units at 10.000, so the plain cart comes to 20.000. Most totals in these tests start from
 * that number.
 */
const soapLine: CartLine = { id: "soap", productId: "soap", name: "Jabón", price: 10_000, cost: 6_000, quantity: 2 };
/**
 * 3.000 off 10.000 is 30 %, more than a cashier may give alone. It is refused as it stands and
 * goes through once a campaign id is on the line.
 */
const cheapLine: CartLine = { ...soapLine, price: 7_000, originalUnitPrice: 10_000, unitDiscountAmount: 3_000 };
const cakeLine: CartLine = {
  id: "cake",
  productId: "cake",
  name: "Torta",
  price: 80_000,
  cost: 30_000,
  quantity: 1,
  madeToOrder: true,
  allowSaleWithoutStock: true,
};

/**
 * Counts up through the whole run. Sales, orders and outbox operations of earlier tests stay in
 * the database, and only their store id tells them apart.
 */
let storeNumber = 0;
let activeStoreId = "";
const notices: string[] = [];
beforeEach(async () => {
  activeStoreId = `store-${++storeNumber}`;
  // Emptied in place, because the tills push into this same array.
  notices.length = 0;
  // Inventory isn't looked up by the changing store id, so the records are written again to bring
  // the soap back to 5.
  await putLocalDbRecords("inventory", [soap, cake]);
});
// Spies and fake timers would otherwise leak into the next test, which needs the real writeLocalDb
// and real time limits.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Opens one window. Call it twice for two windows: they share the device's database but not their
 * carts or stock lists. Whatever is passed in state, settings or actions replaces the defaults.
 */
function openTill(
  state: Partial<PosSaleState>,
  settings: Partial<PosSettings> = {},
  actions: Partial<PosActions> = {},
) {
  const sale = createPosSaleStore({ cart: [soapLine], ...state });
  // The list this window shows. The shell gets the array as it is now; later plans replace only
  // this variable, which readStock reads. So the shell goes on with the stock seen at opening,
  // like a window that hasn't been refreshed.
  let activeInventory = [soap, cake];
  const shell = createTestShell({
    data: { activeInventory, activeCustomers: [ana] },
    settings: {
      activeStoreId,
      selectedProfile: { id: "luz", storeId: "store", name: "Luz", role: "sales" },
      ...settings,
    },
    actions: {
      showNotification: (text) => notices.push(text),
      onLocalInventoryPlanApplied(inventoryPlan) {
        activeInventory = applyInventoryPlan(activeInventory, inventoryPlan);
      },
      ...actions,
    },
  });
  const stores = { sale, shell: createStore(() => shell) };
  // readStock gives the soap's stock, as it is first in the list.
  return { sale, charge: () => processSale(stores), readStock: () => activeInventory[0]?.stock };
}

/**
 * Gives the payload of the first operation waiting for this test's store, or undefined when
 * nothing waits. The refusal tests rely on that undefined.
 */
async function readPayload(): Promise<PosOutboxPayload | undefined> {
  const [operation] = await listOutboxOperations({ storeId: activeStoreId });
  return operation?.payload as unknown as PosOutboxPayload | undefined;
}

test("pressed twice it sells once: record, stock and what the cloud must learn lie on the device", async () => {
  const { sale, charge } = openTill({});
  // Both calls start before either is done. The first sets isProcessing before it waits for
  // anything, so the second returns at once.
  await Promise.all([charge(), charge()]);
  const [stored, ...others] = await listLocalDbRecords<SaleRecord>("sales", ({ storeId }) => storeId === activeStoreId);
  expect(others).toEqual([]);
  expect(stored).toMatchObject({ total: 20_000, customerId: "general", localFirst: { status: "pending" } });
  expect(await getLocalDbRecord("salesPending", stored?.id ?? "")).toMatchObject({ total: 20_000 });
  // 5 less 2 sold. The name is compared too, to show that the rest of the record survives the
  // stock change.
  expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ name: "Jabón", stock: 3 });
  expect(await readPayload()).toMatchObject({ sale: { id: stored?.id }, inventoryPlan: [{ productId: "soap" }] });
  // The identity is gone as well, so the next cart can't be taken for this sale.
  expect(sale.getState()).toMatchObject({ cart: [], isProcessing: false, identity: null });
  expect(notices).toEqual([`Venta ${stored?.orderNumber} registrado. Sincronizando...`]);
});

test("a sale's notice begins with the change, and ends with what was read and isn't in it", async () => {
  // Soap was refused once but is in the cart now, so the notice leaves it out. An article without
  // a product id is still named, by what was read.
  const refusedArticles = [
    { productId: "salt", name: "Sal", unitsBefore: 0 },
    { productId: "", name: "77020", unitsBefore: 0 },
    { productId: "soap", name: "Jabón", unitsBefore: 1 },
  ].map((article) => ({ ...article, readAt: Date.now() }));
  const { charge } = openTill({ cashReceived: "50.000", refusedArticles });
  await charge();
  expect(notices).toEqual([
    expect.stringMatching(
      /^Devuelta: \$\u00a030\.000\. Venta \S+ registrado\. Sincronizando\.\.\. No entró: Sal, 77020\.$/,
    ),
  ]);
});

test("two windows sell from one shelf, and what changed since they opened stays", async () => {
  // All three open while the shelf holds 5, so each believes that its 2 units are there.
  const [first, second, third] = [openTill({}), openTill({}), openTill({})];
  await first.charge();
  // A new price is written between the two sales. The second till still holds the old record, and
  // must take stock off the stored one instead of writing its own copy back.
  await updateLocalDbRecord("inventory", "soap", (stored) => ({ ...stored, price: 12_000 }));
  await second.charge();
  // 5 - 2 - 2 = 1, with the price of 12.000 kept.
  expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 1, price: 12_000 });
  await third.charge();
  expect(notices.at(-1)).toMatch(/^Jabón no tiene stock local suficiente/);
  expect(third.sale.getState().cart).toEqual([soapLine]);
  // Being refused also corrects the list: this window showed 5 and now shows the 1 that is really
  // left.
  expect(third.readStock()).toBe(1);
  // The refused sale leaves no operation behind, only the two that were stored.
  expect(await listOutboxOperations({ storeId: activeStoreId })).toHaveLength(2);
});

test("others in the store hear what a sale takes, and of the cake that is to be made for it", async () => {
  const told: string[] = [];
  const tell = ({ eventType }: OrderNotice) => told.push(eventType);
  // The cart mixes an article from the shelf with one to be made. Only the soap appears among the
  // stock changes, from 5 to 3.
  const { charge } = openTill({ cart: [soapLine, cakeLine] }, undefined, {
    onInventoryThresholdNotification: (changes) =>
      told.push(...changes.map(({ productId, before, after }) => `${productId} ${before.stock} ${after.stock}`)),
    onOrderNotification: tell,
    onCustomOrderNotification: tell,
  });
  await charge();
  // Polled, so the test doesn't depend on these callbacks having run by the time charge resolves.
  // Their order is checked too.
  await expect.poll(() => told).toEqual(["soap 5 3", "order_created", "custom_order_created"]);
});

test("a sale that couldn't be stored keeps its cart, and is the same one when it is tried again", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { sale, charge } = openTill({});
  // Only the first write fails. The second charge reaches the real function, as after space was
  // made on the device.
  vi.spyOn(localTransaction, "writeLocalDb").mockRejectedValueOnce(new Error("no room"));
  await charge();
  expect(notices).toEqual([
    "No se pudo guardar localmente. Revisa el almacenamiento del dispositivo e intenta de nuevo.",
  ]);
  // Read between the attempts, because a stored sale clears the identity. The retry has to use
  // this mark and order number, or it would count as another sale.
  const { cart, identity } = sale.getState();
  expect(cart).toEqual([soapLine]);
  await charge();
  const { sale: stored } = (await readPayload()) ?? {};
  expect(stored).toMatchObject({ id: `sale-${identity?.mark}`, orderNumber: identity?.orderNumber });
});

test("a list that can't show a stored sale doesn't make it unsaved", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  // Throws once the sale is already stored. Showing the new stock is a later step, and its failure
  // must not turn into a notice that saving failed.
  const onLocalInventoryPlanApplied = () => {
    throw new Error("no such list");
  };
  const onLocalSaleCreated = vi.fn();
  await openTill({}, {}, { onLocalInventoryPlanApplied, onLocalSaleCreated }).charge();
  // The step after the one that threw still runs.
  await expect.poll(() => onLocalSaleCreated).toHaveBeenCalledOnce();
  expect(notices).toEqual([expect.stringMatching(/^Venta QV-/)]);
});

test("what a slow device is still saving after the limit is waited for, not called unsaved", async () => {
  // Only these two functions are faked, so the test can jump past the time limit while other
  // scheduling goes on as usual.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // Taken before the spy is set, because the mock calls the real function.
  const { writeLocalDb } = localTransaction;
  vi.spyOn(localTransaction, "writeLocalDb").mockImplementationOnce(async (storeNames, work, signal) => {
    // The signal is left out on purpose: the write runs to its end although the limit passes. The
    // clock moves on only after the data is stored, and the aborted signal shows that the limit
    // was really hit.
    const stored = await writeLocalDb(storeNames, work);
    vi.advanceTimersByTime(12_000);
    expect(signal?.aborted).toBe(true);
    return stored;
  });
  await openTill({}).charge();
  expect(notices).toEqual([expect.stringMatching(/^Venta QV-/)]);
});

/**
 * Adds 8.000 for shipping to the cart: 20.000 + 8.000 = 28.000 to collect at the door.
 */
const onDelivery = {
  selectedCustomer: ana,
  paymentMethod: "Contra entrega",
  hasShipping: true,
  shippingAmount: "8.000",
};
/**
 * 5.000 down on 20.000 leaves 15.000 to be paid in 3 installments.
 */
const onCredit = {
  selectedCustomer: ana,
  paymentMethod: "Fiado",
  isCreditApplied: true,
  fiadoDetails: { ...emptyCreditDetails, downPayment: "5.000", installments: "3" },
};

/**
 * A buyer's order whose transfer nobody has confirmed yet. Charging it is refused and the list of
 * such orders opens instead.
 */
const unconfirmedOrder = {
  id: "o1",
  source: "catalog_payment_transfer",
  paymentStatus: "awaiting_manual_transfer",
  catalogPayment: { sessionId: "p1" },
};

/**
 * Credit sales are stored apart from the others, so both stores are read. A cart sold twice, once
 * in cash and once on credit, would show up here as two totals.
 */
const listStoredSales = async () => {
  const ofStore = (record: { storeId?: unknown }) => record.storeId === activeStoreId;
  const [sales, layaways] = await Promise.all([
    listLocalDbRecords<SaleRecord>("sales", ofStore),
    listLocalDbRecords<SaleRecord>("layaways", ofStore),
  ]);
  return [...sales, ...layaways].map(({ total }) => total);
};

// The first window sells 2 soaps; second is what the other window changed, and left is what must
// remain in its cart. With 3 units there, 3 - 2 = 1 stays; with 5, 3 stay; with 1 or 2, nothing.
test.each<{ what: string; second: Partial<PosSaleState>; left: Partial<CartLine>[]; settings?: Partial<PosSettings> }>([
  { what: "the same", second: {}, left: [] },
  { what: "fewer units", second: { cart: [{ ...soapLine, quantity: 1 }] }, left: [] },
  { what: "more units", second: { cart: [{ ...soapLine, quantity: 3 }] }, left: [{ name: "Jabón", quantity: 1 }] },
  { what: "a line more", second: { cart: [soapLine, cakeLine] }, left: [{ name: "Torta", quantity: 1 }] },
  { what: "the same, on credit", second: onCredit, left: [] },
  {
    what: "all units, on credit",
    second: { ...onCredit, cart: [{ ...soapLine, quantity: 5 }] },
    left: [{ quantity: 3 }],
  },
  {
    what: "a line more, without the cloud",
    second: { cart: [soapLine, cakeLine] },
    left: [{ name: "Torta" }],
    settings: { cloudSyncEnabled: false },
  },
])(
  "two windows charge one cart at once; the second, with $what, sells nothing twice",
  async ({ second, left, settings }) => {
    // The same mark in both windows says that it is one cart. The store id inside it keeps the
    // mark apart from those of other rows.
    const identity = { mark: `m1x2y3z4-${activeStoreId}`, orderNumber: "", startedAt: "" };
    const [here, there] = [openTill({ identity }, settings), openTill({ identity, ...second }, settings)];
    await Promise.all([here.charge(), there.charge()]);
    // One sale of 20.000 and 2 units off the shelf, whatever the second window held.
    expect(await listStoredSales()).toEqual([20_000]);
    expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 3 });
    expect(there.sale.getState()).toMatchObject({ cart: left, isProcessing: false });
    expect(there.sale.getState().cart).toHaveLength(left.length);
    // The reminder to charge the rest is added only if something is left in the cart.
    const rest = left.length > 0 ? " Falta cobrar lo que queda en el carrito." : "";
    expect(notices).toContainEqual(
      expect.stringMatching(new RegExp(`^QV-\\S+ ya quedó guardado en este dispositivo\\.${rest}$`)),
    );
  },
);

test.each([
  { downPaymentMethod: "Efectivo", account: "cash" },
  { downPaymentMethod: "Tarjeta", account: "card" },
  { downPaymentMethod: "Transferencia", account: "transfer_general" },
] as const)("the first payment of store credit is in the account that it was paid to: $account", async (paid) => {
  // The row replaces only the payment method of the first payment; amount and installments stay as
  // in onCredit.
  const { charge } = openTill({ ...onCredit, fiadoDetails: { ...onCredit.fiadoDetails, ...paid } });
  await charge();
  const ofStore = (record: { storeId?: unknown }) => record.storeId === activeStoreId;
  const [[credit], [order]] = await Promise.all([
    listLocalDbRecords<LayawayRecord>("layaways", ofStore),
    listLocalDbRecords<OrderRecord>("orders", ofStore),
  ]);
  expect(credit?.payments).toMatchObject([{ amount: 5_000, paymentMethod: paid.downPaymentMethod }]);
  // The payment is noted both on the credit and on its order, and the order's copy names the
  // account that the money went to.
  expect(order?.layawayTransfers).toMatchObject([{ amount: 5_000, financeWalletId: paid.account }]);
});

test("what another window left is charged as agreed on, but for the amounts that were for all of it", async () => {
  const identity = { mark: `m1x2y3z4-${activeStoreId}`, orderNumber: "", startedAt: "" };
  // 50.000 + 40.000 = 90.000, which is the whole cart of 100.000 less 10 %.
  const shares = [
    { method: "Efectivo", baseAmount: "50.000" },
    { method: "Tarjeta", baseAmount: "40.000" },
  ];
  const { sale, charge } = openTill(
    {
      identity,
      cart: [soapLine, cakeLine],
      selectedCustomer: ana,
      discountPercent: 10,
      paymentMethod: "Mixto",
      paymentBreakdown: shares,
      cashReceived: "50.000",
    },
    { cashierMaxDiscount: 10 },
  );
  // The first window sells the soap, so this till is left with the cake alone.
  await Promise.all([openTill({ identity }).charge(), charge()]);
  const agreed = { selectedCustomer: ana, discountPercent: 10, paymentMethod: "Mixto" };
  // Customer, discount and method still hold for the rest. The shares and the cash received were
  // counted for 90.000 and no longer fit, so they are cleared; the rest also becomes a new sale
  // without the old identity.
  expect(sale.getState()).toMatchObject({ ...agreed, paymentBreakdown: [], cashReceived: "", identity: null });
  // Refused: the method is still mixed, but its shares are gone and have to be entered again.
  await charge();
  expect(notices.at(-1)).toBe("Agrega al menos dos métodos de pago.");
  sale.setState({ paymentMethod: "Efectivo", dialog: null });
  await charge();
  // The cake at 80.000 less 10 % is 72.000, so the agreed discount was kept.
  expect(await listStoredSales()).toEqual([20_000, 72_000]);
});

// In each row says is how the notice begins, order is what the cloud gets as the order (null for
// none), and moves counts the entries of the inventory plan. Paid and pending amounts add up to
// the total: 30.000 + 50.000 = 80.000 for the cake, 5.000 + 15.000 = 20.000 on credit.
test.each<{
  what: string;
  state: Partial<PosSaleState>;
  says: string;
  order: Partial<OrderRecord> | null;
  moves: number;
}>([
  { what: "a plain sale has no order", state: {}, says: "Venta", order: null, moves: 1 },
  {
    what: "a campaign may take off more than a cashier, and sell below cost",
    state: { cart: [{ ...cheapLine, cost: 8_000, promotionCampaignId: "mayo" }] },
    says: "Venta",
    order: null,
    moves: 1,
  },
  {
    what: "what is made to order and paid",
    state: { cart: [cakeLine] },
    says: "Venta",
    order: { status: "pending", paymentStatus: "paid", total: 80_000 },
    moves: 0,
  },
  {
    what: "what is made to order and paid in part",
    state: { cart: [cakeLine], downPaymentOrderDraft: "30.000" },
    says: "Pedido con abono",
    order: { status: "pending", paymentStatus: "partial", paidAmount: 30_000, pendingAccountingAmount: 50_000 },
    moves: 0,
  },
  {
    what: "what is made to order and paid once it is fetched",
    state: { cart: [cakeLine], downPaymentOrderDraft: "0" },
    says: "Pedido con abono",
    order: { status: "pending", paymentStatus: "partial", paidAmount: 0, pendingAccountingAmount: 80_000 },
    moves: 0,
  },
  {
    what: "cash on delivery takes its stock, so that nobody else buys it",
    state: onDelivery,
    says: "Pedido",
    order: { status: "pending_shipping", paymentStatus: "pending_delivery", total: 28_000 },
    moves: 1,
  },
  {
    what: "store credit",
    state: onCredit,
    says: "Fiado",
    order: { status: "con_saldo", layawayPaidAmount: 5_000, layawayRemainingBalance: 15_000 },
    moves: 1,
  },
])("$what", async ({ state, says, order, moves }) => {
  await openTill(state).charge();
  // The word must stand directly before the order number, so "Pedido" can't match "Pedido con
  // abono".
  expect(notices).toEqual([expect.stringMatching(new RegExp(`^${says} QV-`))]);
  const payload = await readPayload();
  // A missing order and a null one count as the same.
  expect(payload?.order ?? null).toEqual(order && expect.objectContaining(order));
  expect(payload?.inventoryPlan).toHaveLength(moves);
});

test("without the cloud it stays on this device, and nothing waits to be sent", async () => {
  await openTill({}, { cloudSyncEnabled: false }).charge();
  expect(notices).toEqual([expect.stringMatching(/registrado en este dispositivo\.$/)]);
  expect(await listOutboxOperations({ storeId: activeStoreId })).toEqual([]);
});

// Each row is refused with one notice, and opens names the dialog that helps, if there is one.
// Limits are tried at their edge: 6 units of 5 in stock, an advance of 80.001 on 80.000, a first
// payment of 20.001 on 20.000. A first payment of exactly 20.000 is refused too, as it leaves no
// credit.
test.each<{ state: Partial<PosSaleState>; says: string; opens?: string }>([
  {
    state: { quickCustomerOpen: true, quickCustomer: { ...emptyQuickCustomer, name: "Pedro" } },
    says: "Pedro no está guardado como cliente.",
  },
  { state: { cart: [{ ...soapLine, quantity: 6 }] }, says: "Jabón no tiene stock local suficiente" },
  { state: { paymentMethod: "Mixto" }, says: "Agrega al menos dos métodos de pago.", opens: "mixed-payment" },
  { state: { downPaymentOrderDraft: "5.000" }, says: "Desactiva Pedido con abono en Mas acciones (⋮)." },
  {
    state: { cart: [cakeLine], downPaymentOrderDraft: "80.001" },
    says: "El abono no puede superar el total del pedido.",
  },
  {
    state: { ...onCredit, cart: [cakeLine], downPaymentOrderDraft: "30.000" },
    says: "El pedido tiene un abono activado.",
  },
  {
    state: { discountPercent: 40, editingLayaway: { transactionKind: "sale" } },
    says: "Este descuento necesita autorización. Pide a un administrador que edite la operación.",
  },
  { state: { cart: [cheapLine] }, says: "Este descuento supera el límite de tu perfil." },
  { state: { ...onDelivery, shippingAmount: "" }, says: "El envío esta marcado" },
  { state: { ...onDelivery, selectedCustomer: null }, says: "Para procesar una venta con envío debes seleccionar" },
  { state: { ...onDelivery, selectedCustomer: { ...ana, phone: "" } }, says: "El cliente debe tener telefono" },
  { state: { ...onCredit, selectedCustomer: null }, says: "El fiado requiere un cliente real registrado." },
  { state: { ...onCredit, isCreditApplied: false }, says: "Configura y aplica los datos del fiado", opens: "credit" },
  {
    state: { ...onCredit, fiadoDetails: { ...emptyCreditDetails, downPayment: "20.000" } },
    says: "Completa abono, cantidad y valor de abonos",
  },
  {
    // Agreed on before a unit left the cart.
    state: { ...onCredit, fiadoDetails: { ...emptyCreditDetails, downPayment: "20.001", installmentValue: "5.000" } },
    says: "Completa abono, cantidad y valor de abonos sin superar el total.",
  },
  {
    state: { loadedCatalogOrderId: "o1", loadedCatalogOrder: unconfirmedOrder },
    says: "Confirma el pago de la transferencia",
    opens: "catalog-orders",
  },
])("refused, and the cart stays: $says", async ({ state, says, opens = null }) => {
  const { sale, charge } = openTill(state);
  // Kept before charging, to compare with the cart afterwards.
  const { cart } = sale.getState();
  await charge();
  expect(notices).toEqual([expect.stringContaining(says)]);
  expect(sale.getState()).toMatchObject({ cart, dialog: opens, isProcessing: false });
  // Nothing may be waiting for the cloud after a refusal.
  expect(await readPayload()).toBeUndefined();
});
