import type { StoreRow } from "../../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { TeamProfile } from "../../../core/rules/profiles";
import type { AuthorizationLog } from "../../../customers/authorizations/authorizationLog";
import type { CustomerRecord } from "../../../customers/customerRecord";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../../local-first/localDatabase";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import { getCustomersPayments } from "../../../orders/money/orderMoney";
import { createPosSaleStore, type PosSaleState } from "../../sale/posSaleState";
import type { PosData, PosSettings } from "../../sale/posShell";
import { createTestShell } from "../../testing/posShell";

const { cloud, session } = await openTestShop();
const { stockClient } = await import("../../../core/backend/backendClients");
const { setAccountDataOwner } = await import("../../../core/backend/accountDataOwner");
const { processSale } = await import("../processSale");
const { loadTransactionForEdit } = await import("./transactionEditLoader");
const { listStockNotes } = await import("../../sync/stockNotes");

setAccountDataOwner(session.ownerUid);

const owner: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true };
const cashier: TeamProfile = { id: "luis", storeId: "s1", name: "Luis", role: "sales" };
const eva: CustomerRecord = { id: "eva", name: "Eva", phone: "300", email: "eva@correo.co", city: "Cali" };
const soap: InventoryProduct = { id: "soap", storeId: "s1", name: "Jabón", price: 10_000, cost: 6_000, stock: 4 };
const soapLine = { id: "soap", productId: "soap", name: "Jabón", price: 10_000, cost: 6_000, quantity: 3 };
const written = { storeId: "s1", updatedAt: "2026-03-05T10:00:00.000Z", orderNumber: "QV-7", items: [soapLine] };
const sale: StoreRow = {
  ...written,
  id: "v1",
  total: 30_000,
  subtotal: 30_000,
  shiftId: "t1",
  createdAt: "2026-03-05T09:00:00.000Z",
  date: "2026-03-04T09:00:00.000Z",
  sellerId: "luis",
  sellerName: "Luis",
  customerId: "general",
  paymentMethod: "Transferencia",
  financeWalletId: "nequi",
  paymentRouting: { financeWalletId: "nequi" },
  clientMutationId: "v1",
};
/** Another transaction, which drew the same number. */
const order: StoreRow = {
  ...written,
  id: "o1",
  total: 38_000,
  status: "pending_shipping",
  paymentStatus: "pending_delivery",
  customerId: "eva",
  customerSnapshot: eva,
  paymentMethod: "Contra entrega",
  saleId: "",
  shipping: { amount: 8_000 },
  inventoryDispatch: { policyVersion: 1, stockApplied: false },
  customOrder: { enabled: true },
  transactionKind: "order",
  clientMutationId: "o1",
};
const layaway: StoreRow = {
  ...written,
  id: "f1",
  orderId: "o2",
  total: 30_000,
  paidAmount: 20_000,
  remainingBalance: 10_000,
  status: "con_saldo",
  paymentStatus: "partial",
  payments: [{ amount: 20_000 }],
};
const creditOrder: StoreRow = {
  ...written,
  id: "o2",
  total: 30_000,
  status: "con_saldo",
  customerSnapshot: eva,
  paymentMethod: "Fiado",
  transactionKind: "layaway",
  persistedLayawayId: "f1",
  persistedOrderId: "o2",
  layawaySnapshot: layaway,
};

const commitInCloud = stockClient.commitInventoryMutation;
const watchSending = () => vi.spyOn(stockClient, "commitInventoryMutation");
let send: ReturnType<typeof watchSending>;

beforeEach(async () => {
  await cloud((store) => {
    store.set("inventory", "soap", { ...soap });
    for (const [id] of store.list("authorization_logs")) store.delete("authorization_logs", id);
    store.set("sales", "v1", sale);
    store.set("orders", "o1", order);
    store.set("orders", "o2", creditOrder);
    store.set("layaways", "f1", layaway);
  });
  await putLocalDbRecord("inventory", soap);
  send = watchSending();
});
afterEach(() => vi.restoreAllMocks());

/** A till with the record in its cart, and then what somebody changed there. The network can go meanwhile. */
function openTill(
  transaction: StoreRow,
  change: Partial<PosSaleState>,
  data: Partial<PosData> = {},
  isOnline = true,
  settings: Partial<PosSettings> = {},
) {
  const notices: string[] = [];
  const store = createPosSaleStore();
  const shell = createTestShell({
    data: { activeInventory: [soap], activeCustomers: [eva], orders: [order], ...data },
    settings: {
      activeStoreId: "s1",
      shippingOwnerUid: session.ownerUid,
      selectedProfile: owner,
      ...settings,
    },
    actions: { showNotification: (text) => notices.push(text) },
  });
  const stores = { sale: store, shell: createStore(() => shell) };
  loadTransactionForEdit(stores, transaction);
  stores.shell.setState({ settings: { ...shell.settings, isOnline } });
  store.setState(change);
  notices.length = 0;
  return { sale: store, notices, charge: () => processSale(stores) };
}

const readCloud = (collection: string, id: string) => cloud((store) => store.get(collection, id));
const readStock = async () => (await readCloud("inventory", "soap"))?.stock;
const listLogs = () => cloud((store) => store.list("authorization_logs").map(([, log]) => log));
const takeTwo = { cart: [{ ...soapLine, quantity: 2 }] };

test("a sale of three that becomes one of two, paid in cash, gives one back and stays the same sale", async () => {
  const { sale: cart, notices, charge } = openTill(sale, { ...takeTwo, paymentMethod: "Efectivo" });
  await charge();
  expect(notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  expect(cart.getState()).toMatchObject({ cart: [], editingLayaway: null, pendingReceipt: null });
  expect(await readStock()).toBe(5);
  const changed = {
    total: 20_000,
    paymentMethod: "Efectivo",
    financeWalletId: "cash",
    items: [{ quantity: 2 }],
    shiftId: "t1",
    sellerName: "Luis",
    date: sale.date,
    createdAt: sale.createdAt,
    orderNumber: "QV-7",
    editedByProfileId: "ana",
    originalSaleId: "v1",
    editCount: 1,
  };
  expect(await readCloud("sales", "v1")).toMatchObject(changed);
  expect(await getLocalDbRecord("sales", "v1")).toMatchObject(changed);
  expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 5 });
  expect(await listLogs()).toMatchObject([
    {
      type: "sale_edit",
      status: "completed",
      saleId: "v1",
      previousTotal: 30_000,
      nextTotal: 20_000,
      previousPaymentMethod: "Transferencia",
      nextPaymentMethod: "Efectivo",
      inventoryDeltaCount: 1,
    },
  ]);
  expect(await readCloud("orders", "v1-order")).toBeUndefined();
  expect(await readCloud("orders", "o1")).toEqual(order);
});

test("each change of a sale notes by how much its cash has changed, and when", async () => {
  const inCash = { paymentMethod: "Efectivo", financeWalletId: "cash" };
  await cloud((store) => store.set("sales", "v1", { ...sale, ...inCash }));
  await openTill({ ...sale, ...inCash }, takeTwo).charge();
  const once = await readCloud("sales", "v1");
  expect(once?.cashChanges).toEqual([{ amount: -10_000, changedAt: once?.editedAt }]);
  await openTill({ ...once, id: "v1" }, { selectedCustomer: eva }).charge();
  const renamed = await readCloud("sales", "v1");
  expect(renamed).toMatchObject({ editCount: 2, cashChanges: once?.cashChanges });
  await openTill({ ...renamed, id: "v1" }, { paymentMethod: "Tarjeta" }).charge();
  // Only the method was wrong.
  expect(await readCloud("sales", "v1")).toMatchObject({ paymentMethod: "Tarjeta", cashChanges: once?.cashChanges });
});

test.each([
  { chosen: null, shiftId: "of-luis" },
  { chosen: "of-ana", shiftId: "of-ana" },
])("the owner corrects what Luis sold, and the money comes out of $shiftId", async ({ chosen, shiftId }) => {
  const sold = { ...sale, paymentMethod: "Efectivo", shiftId: "of-luis" };
  await cloud((store) => store.set("sales", "v1", sold));
  const open = { storeId: "s1", status: "open" };
  const shifts = ["luis", "ana"].map((profileId) => ({ ...open, id: `of-${profileId}`, profileId }));
  const asked = { ...takeTwo, settlingTurnId: chosen };
  await openTill(sold, asked, { shifts }, true, { cashierMode: true }).charge();
  expect(await readCloud("sales", "v1")).toMatchObject({ cashChanges: [{ amount: -10_000, shiftId }] });
});

test("fewer of what is made to order puts nothing on the shelf that was never there", async () => {
  const made = { ...soap, madeToOrder: true, stock: 0 };
  const line = { ...soapLine, madeToOrder: true };
  // One of the three was ready.
  const sold = { ...sale, items: [{ ...line, backorderQuantity: 2 }] };
  await cloud((store) => {
    store.set("inventory", "soap", made);
    store.set("sales", "v1", sold);
  });
  await putLocalDbRecord("inventory", made);
  await openTill(sold, { cart: [{ ...line, quantity: 2 }] }, { activeInventory: [made] }).charge();
  expect(await readCloud("sales", "v1")).toMatchObject({ items: [{ quantity: 2, backorderQuantity: 1 }] });
  expect(await readStock()).toBe(0);
  expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 0 });
});

test("a sale of a size that was removed since can be corrected, and who takes one back is asked where it is", async () => {
  const shirt = { ...soap, name: "Camisa", variants: [{ id: "s", name: "S", stock: 4 }] };
  const line = { ...soapLine, name: "Camisa", variantId: "l", variantName: "L" };
  const sold = { ...sale, items: [line] };
  await cloud((store) => {
    store.set("inventory", "soap", shirt);
    store.set("sales", "v1", sold);
  });
  const change = (asked: Partial<PosSaleState>) => openTill(sold, asked, { activeInventory: [shirt] });
  const corrected = change({ paymentMethod: "Efectivo" });
  await corrected.charge();
  expect(corrected.notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  expect(await listStockNotes("s1")).toEqual([]);

  const enlarged = change({ cart: [{ ...line, quantity: 4 }] });
  await enlarged.charge();
  expect(enlarged.notices).toEqual(["Camisa (L) no tiene stock suficiente en el inventario sincronizado."]);

  await change({ cart: [{ ...line, quantity: 1 }] }).charge();
  const [note] = await listStockNotes("s1");
  expect(note).toMatchObject({
    operation: { entityId: "v1", entityType: "sale" },
    unreturnedStock: [{ productId: "soap", name: "Camisa (L)", quantity: 2 }],
  });
  expect(await readStock()).toBe(4);
});

test("a cashier who changes a sale leaves its campaign's price, also when the campaign is over", async () => {
  const line = { ...soapLine, price: 7_000, originalUnitPrice: 10_000, unitDiscountAmount: 3_000 };
  const promoted = { ...line, promotionCampaignId: "june" };
  const createdAt = new Date().toISOString();
  const sold = { ...sale, createdAt, items: [promoted], total: 21_000, subtotal: 21_000 };
  await cloud((store) => store.set("sales", "v1", sold));
  const settings = { selectedProfile: cashier, cashierMaxDiscount: 0, promotionCampaigns: [] };
  const { notices, charge } = openTill(sold, { cart: [{ ...promoted, quantity: 2 }] }, {}, true, settings);
  await charge();
  expect(notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  expect(await readCloud("sales", "v1")).toMatchObject({ total: 14_000, items: [{ ...promoted, quantity: 2 }] });
});

const yes: AuthorizationLog = {
  ...({ id: "yes", storeId: "s1", type: "sale_adjustment", requestedAction: "edit", saleId: "v1" } as const),
  profileId: "luis",
  profileName: "Luis",
  description: "Eran dos",
  date: "2026-03-05",
  status: "approved",
};

test("a cashier changes an earlier sale once for each yes of the administrators, also from another device", async () => {
  await cloud((store) => store.set("authorization_logs", "yes", yes));
  const change = (authorizationLogs: AuthorizationLog[]) =>
    openTill(sale, takeTwo, { authorizationLogs }, true, { selectedProfile: cashier });
  const refusal = [expect.stringMatching(/^Ya no puedes cambiar esta venta sin autorización/)];

  const unasked = change([]);
  await unasked.charge();
  expect(unasked.notices).toEqual(refusal);
  const { notices, charge } = change([yes]);
  await charge();
  expect(notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  expect(await readCloud("sales", "v1")).toMatchObject({ total: 20_000, editAuthorizationId: "yes", sellerId: "luis" });
  const used = { consumedAt: expect.any(String), consumedByProfileId: "luis" };
  expect(await readCloud("authorization_logs", "yes")).toMatchObject(used);
  // A till that hasn't heard of it.
  const late = change([yes]);
  await late.charge();
  expect(late.notices).toEqual(refusal);
});

test.each([
  { who: "its cashier, as it was still theirs to correct", sold: { createdAt: new Date().toISOString() }, rights: {} },
  { who: "somebody who may change it anyway", sold: {}, rights: { permissions: ["discounts_approve"] } },
])("a yes that wasn't needed is used up by the correction of $who", async ({ sold, rights }) => {
  await cloud((store) => store.set("authorization_logs", "yes", yes));
  const justSold = { ...sale, ...sold };
  await cloud((store) => store.set("sales", "v1", justSold));
  const selectedProfile = { ...cashier, ...rights };
  await openTill(justSold, takeTwo, { authorizationLogs: [yes] }, true, { selectedProfile }).charge();
  expect(await readCloud("sales", "v1")).toMatchObject({ total: 20_000, editAuthorizationId: "yes" });
  expect(await readCloud("authorization_logs", "yes")).toMatchObject({ consumedByProfileId: "luis" });
});

test("a corrected sale keeps each product's own cost, whatever the shelf holds by now", async () => {
  const rice: InventoryProduct = { ...soap, id: "rice", name: "Arroz", price: 5_000, cost: 4_000, stock: 9 };
  const dearer = { ...soap, cost: 8_000, stockLots: [{ id: "lot", quantity: 4, cost: 8_000 }] };
  const riceLine = { ...soapLine, id: "rice", productId: "rice", name: "Arroz", price: 5_000, cost: 1_000 };
  const sold = { ...sale, items: [soapLine, riceLine], total: 45_000, subtotal: 45_000 };
  await cloud((store) => {
    store.set("sales", "v1", sold);
    store.set("inventory", "soap", dearer);
    store.set("inventory", "rice", { ...rice });
  });
  const cart = [
    { ...soapLine, quantity: 1 },
    { ...riceLine, quantity: 2 },
  ];
  await openTill(sold, { cart }, { activeInventory: [dearer, rice] }).charge();
  const items = [
    { id: "soap", quantity: 1, cost: 6_000 },
    { id: "rice", quantity: 2, cost: 1_000 },
  ];
  expect(await readCloud("sales", "v1")).toMatchObject({ total: 20_000, items });
});

test.each([
  { what: "is changed", stored: "Timbre 2", typed: "Portería", left: { sale: "Portería", order: "Portería" } },
  { what: "is deleted", stored: "Timbre 2", typed: "", left: { sale: "", order: undefined } },
  { what: "only the order has stays there", stored: undefined, typed: "", left: { sale: "", order: "Timbre 2" } },
])("the note of a sale that $what", async ({ stored, typed, left }) => {
  const ofSale = { ...order, id: "v1-order", saleId: "v1", note: "Timbre 2", orderNote: "Timbre 2" };
  const noted = { ...sale, ...(stored && { note: stored, orderNote: stored }) };
  await cloud((store) => {
    store.set("orders", "v1-order", ofSale);
    store.set("sales", "v1", noted);
  });
  const { sale: cart, charge } = openTill(noted, {}, { orders: [ofSale] });
  expect(cart.getState().orderNote).toBe(stored ?? "");
  cart.setState({ orderNote: typed });
  await charge();
  const [changedSale, changedOrder] = [await readCloud("sales", "v1"), await readCloud("orders", "v1-order")];
  expect({ sale: changedSale?.orderNote, order: changedOrder?.orderNote }).toEqual(left);
  expect([changedSale?.note, changedOrder?.note]).toEqual([left.sale, left.order]);
  await cloud((store) => store.delete("orders", "v1-order"));
});

test("a sale that is paid without an account leaves the one that it was paid to", async () => {
  const paymentBreakdown = [
    { method: "Efectivo", baseAmount: "10000" },
    { method: "Tarjeta", baseAmount: "20000" },
  ];
  await openTill(sale, { paymentMethod: "Mixto", paymentBreakdown }).charge();
  const changed = await readCloud("sales", "v1");
  expect(changed).toMatchObject({ paymentMethod: "Mixto" });
  expect(changed).not.toHaveProperty("financeWalletId");
  expect(changed).not.toHaveProperty("paymentRouting");
});

test("an unchanged sale keeps its cost, its invoice and the guide of its parcel; another customer takes all of the place", async () => {
  const general = { id: "general", name: "General", isGeneralCustomer: true };
  const electronicInvoice = { requested: true, provider: "factura", status: "issued", feeCOP: 300 };
  const known = { ...sale, customerSnapshot: general, electronicInvoice, shipping: { enabled: true, amount: 8_000 } };
  const shipment = { provider: "99envios", quoteId: "q1" };
  const linkedOrder: StoreRow = {
    ...written,
    id: "v1-order",
    saleId: "v1",
    status: "pending_delivery",
    total: 30_000,
    shipping: { amount: 8_000, quoteSnapshot: shipment, envios99: { ...shipment, guideNumber: "77" } },
  };
  // The units that it took came from a cheaper lot.
  const stocked = { ...soap, cost: 8_000, stockLots: [{ id: "lot", quantity: 4, cost: 8_000 }] };
  await cloud((store) => {
    store.set("sales", "v1", known);
    store.set("orders", "v1-order", linkedOrder);
    store.set("inventory", "soap", stocked);
  });
  await openTill(known, { selectedCustomer: eva }, { activeInventory: [stocked], orders: [linkedOrder] }).charge();
  const changed = await readCloud("sales", "v1");
  expect(changed).toMatchObject({ items: [{ cost: 6_000 }], electronicInvoice, customerSnapshot: { id: "eva" } });
  expect(changed).toMatchObject({ shipping: { carrierName: "99Envios" } });
  expect(changed?.customerSnapshot).not.toHaveProperty("isGeneralCustomer");
  expect(await readCloud("orders", "v1-order")).toMatchObject({
    status: "pending_delivery",
    customerId: "eva",
    shipping: { quoteSnapshot: shipment, envios99: { guideNumber: "77" } },
  });
  expect(await readStock()).toBe(4);
  await cloud((store) => store.delete("orders", "v1-order"));
});

test("a guide stays paid for when the buyer gets the price of the shipping back", async () => {
  const charged = { enabled: true, amount: 9_500, providerAmount: 9_500 };
  const known = { ...sale, total: 39_500, shipping: charged };
  const envios99 = { provider: "99envios", guideNumber: "77", AplicaContrapago: false };
  const linkedOrder: StoreRow = { ...written, id: "v1-order", saleId: "v1", shipping: { ...charged, envios99 } };
  await cloud((store) => {
    store.set("sales", "v1", known);
    store.set("orders", "v1-order", linkedOrder);
  });
  const withoutShipping = { hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null };
  await openTill(known, withoutShipping, { orders: [linkedOrder] }).charge();
  const shipping = { enabled: true, amount: 0, providerAmount: 9_500, productDiscountAmount: 9_500 };
  expect(await readCloud("sales", "v1")).toMatchObject({ total: 30_000, shipping });
  expect(await readCloud("orders", "v1-order")).toMatchObject({ total: 30_000, shipping: { ...shipping, envios99 } });
  await cloud((store) => store.delete("orders", "v1-order"));
});

test("what was given back of an order that was paid online isn't owed again once it is cancelled", async () => {
  const catalogPayment = { provider: "wompi", sessionId: "s", grossAmount: 30_000, feeAmount: 900, netAmount: 29_100 };
  const linkedOrder = { ...order, id: "v1-order", total: 30_000, saleId: "v1", paymentStatus: "paid", catalogPayment };
  await cloud((store) => store.set("orders", "v1-order", linkedOrder));
  await openTill(sale, takeTwo, { orders: [linkedOrder] }).charge();
  const changed = await readCloud("orders", "v1-order");
  expect(changed?.catalogPayment).toEqual({ ...catalogPayment, grossAmount: 20_000, netAmount: 19_100 });
  expect(getCustomersPayments(changed ?? {})).toBe(20_000);
  await cloud((store) => store.delete("orders", "v1-order"));
});

test("a corrected sale keeps the number by which its buyer asks for it, and so does the order that it needs now", async () => {
  const sold = { ...sale, buyerOrderNumber: "CAT-1" };
  await cloud((store) => store.set("sales", "v1", sold));
  const { notices, charge } = openTill(sold, { selectedCustomer: eva, hasShipping: true, shippingAmount: "8.000" });
  await charge();
  expect(notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  const numbers = { orderNumber: "QV-7", buyerOrderNumber: "CAT-1" };
  expect(await readCloud("sales", "v1")).toMatchObject(numbers);
  expect(await readCloud("orders", "v1-order")).toMatchObject(numbers);
  await cloud((store) => store.delete("orders", "v1-order"));
});

test("another quote for a sale's parcel doesn't hide that a guide may have been paid already", async () => {
  const unconfirmed = { provider: "99envios", quoteId: "q1", requiresProviderCheck: true, generationAttempt: 1 };
  const linkedOrder: StoreRow = { ...written, id: "v1-order", saleId: "v1", shipping: { envios99: unconfirmed } };
  await cloud((store) => store.set("orders", "v1-order", linkedOrder));
  const quoted = {
    hasShipping: true,
    shippingAmount: "8000",
    shippingQuoteSnapshot: { provider: "99envios", quoteId: "q2" },
  };
  await openTill(sale, { ...takeTwo, ...quoted, selectedCustomer: eva }, { orders: [linkedOrder] }).charge();
  expect(await readCloud("orders", "v1-order")).toMatchObject({
    shipping: { envios99: { quoteId: "q2", requiresProviderCheck: true, generationAttempt: 1 } },
  });
  await cloud((store) => store.delete("orders", "v1-order"));
});

const quotedForPasto = {
  provider: "99envios",
  quoteId: "q1",
  quotedDestination: "calle 18|pasto|",
  quoteRequest: { destino: { nombre: "Pasto", codigo: "52001000" }, destinoAddress: "Calle 18, apto 2" },
};
const price = { enabled: true, amount: 8_000 };
const quotedShipping = { ...price, envios99: quotedForPasto, quoteSnapshot: quotedForPasto };

test.each([
  { place: "the day's sales", shipping: price },
  { place: "the page of orders", shipping: quotedShipping },
])("opened from $place, a sale that gets another customer isn't sent to the former one", async ({ shipping }) => {
  const linkedOrder: StoreRow = { ...written, id: "v1-order", saleId: "v1", shipping: quotedShipping };
  await cloud((store) => store.set("orders", "v1-order", linkedOrder));
  await openTill({ ...sale, shipping }, { selectedCustomer: eva }, { orders: [linkedOrder] }).charge();
  const readdressed = { quoteId: "q1", quoteRequest: { destino: null, destinoAddress: "" } };
  expect(await readCloud("orders", "v1-order")).toMatchObject({
    customerId: "eva",
    shipping: { ...price, envios99: readdressed, quoteSnapshot: readdressed },
  });
  await cloud((store) => store.delete("orders", "v1-order"));
});

/** The cloud does what it is asked to, and its answer never comes: the wait for it ends at once instead of later. */
function loseAnswer() {
  vi.spyOn(console, "error").mockImplementation(() => {});
  send.mockImplementationOnce((request) => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    void commitInCloud(request).then(() => {
      vi.advanceTimersByTime(20_000);
      vi.useRealTimers();
    });
    return new Promise(() => {});
  });
}

test.each([
  { what: "as it is, the change counts once", change: {}, edits: 1, stock: 5, total: 20_000 },
  {
    what: "with less in the cart, another change follows",
    change: { cart: [{ ...soapLine, quantity: 1 }] },
    edits: 2,
    stock: 6,
    total: 10_000,
  },
])("after a lost answer, charged $what", async ({ change, edits, stock, total }) => {
  const { sale: cart, notices, charge } = openTill(sale, takeTwo);
  loseAnswer();
  await charge();
  expect(notices).toEqual([expect.stringMatching(/^La nube no respondió\./)]);
  expect(cart.getState().cart).toHaveLength(1);
  cart.setState(change);
  await charge();
  expect(notices.at(-1)).toBe("Venta QV-7 actualizada sin duplicar pedido.");
  expect(await readStock()).toBe(stock);
  expect(await readCloud("sales", "v1")).toMatchObject({ total, editCount: edits });
  expect(await listLogs()).toHaveLength(edits);
});

test("a yes that went with a lost answer isn't asked for again", async () => {
  await cloud((store) => store.set("authorization_logs", "yes", yes));
  const { notices, charge } = openTill(sale, takeTwo, { authorizationLogs: [yes] }, true, { selectedProfile: cashier });
  loseAnswer();
  await charge();
  await charge();
  expect(notices).toEqual([
    expect.stringMatching(/^La nube no respondió\./),
    "Venta QV-7 actualizada sin duplicar pedido.",
  ]);
});

const voidSale = () =>
  cloud((store) => {
    store.update("sales", "v1", { status: "canceled", updatedAt: "2026-03-05T11:00:00.000Z" });
    store.update("inventory", "soap", { stock: 7 });
  });

test.each([
  { when: "before it is charged", prepare: voidSale },
  {
    when: "while it is on its way",
    prepare: async () => {
      send.mockImplementationOnce(async (request) => {
        await voidSale();
        return commitInCloud(request);
      });
    },
  },
])("a sale that another device voids $when stays void, and gives its stock back once", async ({ prepare }) => {
  const { sale: cart, notices, charge } = openTill(sale, takeTwo);
  await prepare();
  await charge();
  expect(notices).toEqual(["La venta vinculada esta anulada o eliminada."]);
  expect(cart.getState().editingLayaway).toMatchObject({ id: "v1" });
  expect(await readStock()).toBe(7);
  expect(await readCloud("sales", "v1")).toMatchObject({ status: "canceled", total: 30_000 });
});

test("what another device changes in between is written over, from the stock that it left", async () => {
  const { notices, charge } = openTill(sale, takeTwo);
  send.mockImplementationOnce(async (request) => {
    await cloud((store) => {
      store.update("sales", "v1", { items: [{ ...soapLine, quantity: 1 }], updatedAt: "2026-03-05T11:00:00.000Z" });
      store.update("inventory", "soap", { stock: 6 });
    });
    return commitInCloud(request);
  });
  await charge();
  expect(notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  expect(await readStock()).toBe(5);
});

test("an order that waits for its parcel changes without its stock, and loses what was to be made", async () => {
  const { notices, charge } = openTill(order, takeTwo);
  await charge();
  expect(notices).toEqual(["Pedido QV-7 actualizado sin crear venta."]);
  expect(await readStock()).toBe(4);
  const changed = await readCloud("orders", "o1");
  expect(changed).toMatchObject({ total: 28_000, status: "pending_shipping", saleId: "", editCount: 1 });
  expect(changed).not.toHaveProperty("customOrder");
  expect(await listLogs()).toMatchObject([{ type: "order_only_edit", customOrderRemoved: true }]);
});

test.each([
  { what: "store credit", transaction: creditOrder },
  { what: "an order that is paid at the door", transaction: { ...order, customOrder: undefined } },
])("a cake that is added to $what is on the list of what has to be made", async ({ transaction }) => {
  const cake: InventoryProduct = { ...soap, id: "cake", name: "Torta", stock: 0, madeToOrder: true };
  await cloud((store) => {
    store.set("inventory", "cake", { ...cake });
    if (transaction.id === order.id) store.set("orders", order.id, transaction);
  });
  const cart = [
    soapLine,
    { ...soapLine, id: "cake", productId: "cake", name: "Torta", quantity: 1, madeToOrder: true },
  ];
  const settings = { customOrdersEnabled: true };
  const { notices, charge } = openTill(transaction, { cart }, { activeInventory: [soap, cake] }, true, settings);
  await charge();
  expect(notices).toEqual([expect.stringContaining("actualizado")]);
  const changed = await readCloud("orders", transaction.id);
  expect(changed?.customOrder).toMatchObject({ enabled: true, isCompleted: false, products: [{ name: "Torta" }] });
});

interface CakeEdit {
  what: string;
  price: number;
  work?: object;
  /** What the customer pays until now for its delivery. */
  delivery?: number;
  state?: Partial<PosSaleState>;
  says: RegExp;
  changed: object;
}

const brought = { enabled: true, amount: 9_000 };

test.each<CakeEdit>([
  {
    what: "dearer",
    price: 50_000,
    says: /actualizado/,
    changed: {
      total: 50_000,
      paymentStatus: "partial",
      pendingAccountingAmount: 30_000,
      customOrder: { note: "Sin azúcar" },
    },
  },
  {
    what: "as dear as what was paid for it",
    price: 20_000,
    says: /actualizado/,
    changed: {
      paymentStatus: "paid",
      madeToOrderDownPayment: { amount: 20_000, remainingAmount: 0, status: "paid" },
    },
  },
  {
    what: "dearer once it was baked and paid",
    price: 50_000,
    work: { statusId: "done", isCompleted: true },
    says: /actualizado/,
    changed: { status: "pending", customOrder: { statusId: "payment_pending", isCompleted: false } },
  },
  { what: "cheaper than that", price: 19_000, says: /ya abonó \$.20\.000/, changed: { total: 40_000 } },
  {
    what: "one that is paid in another way",
    price: 50_000,
    state: { paymentMethod: "Tarjeta" },
    says: /conserva su método de pago, Transferencia/,
    changed: { total: 40_000 },
  },
  {
    what: "one that the store brings",
    price: 40_000,
    state: { hasShipping: true, shippingAmount: "9000" },
    says: /actualizado/,
    changed: { total: 49_000, pendingAccountingAmount: 29_000, shipping: brought },
  },
  {
    what: "one that the store brings before its price is typed",
    price: 40_000,
    state: { hasShipping: true, shippingAmount: "" },
    says: /ingresa el valor del envío/,
    changed: { total: 40_000 },
  },
  {
    what: "one that the store brings to another street",
    price: 50_000,
    delivery: 9_000,
    state: { selectedCustomer: { ...eva, address: "Calle 127" } },
    says: /actualizado/,
    changed: {
      total: 59_000,
      pendingAccountingAmount: 39_000,
      shipping: brought,
      customerSnapshot: { address: "Calle 127" },
    },
  },
  {
    what: "one that its owner fetches after all",
    price: 40_000,
    delivery: 9_000,
    state: { hasShipping: false, shippingAmount: "" },
    says: /actualizado/,
    changed: { total: 40_000, pendingAccountingAmount: 20_000, shipping: { enabled: false, amount: 0 } },
  },
  {
    what: "one that a carrier has priced before its rest is known",
    price: 50_000,
    delivery: 9_000,
    state: { shippingQuoteSnapshot: { provider: "99envios", quoteId: "q" } },
    says: /se cotiza en Pedidos/,
    changed: { total: 49_000, shipping: brought },
  },
])("a cake with an advance becomes $what", async ({ price, work, delivery = 0, state, says, changed }) => {
  const cake: InventoryProduct = { ...soap, id: "cake", name: "Torta", stock: 0, madeToOrder: true };
  const line = { ...soapLine, id: "cake", productId: "cake", name: "Torta", cost: 0, quantity: 1, madeToOrder: true };
  const products = [{ id: "cake", name: "Torta", variantName: "" }];
  const ordered: StoreRow = {
    ...order,
    items: [{ ...line, price: 40_000 }],
    total: 40_000 + delivery,
    status: "pending",
    paymentStatus: "partial",
    paymentMethod: "Transferencia",
    shipping: { enabled: delivery > 0, amount: delivery },
    inventoryDispatch: undefined,
    customOrder: { enabled: true, statusId: "created", note: "Sin azúcar", products, ...work },
    madeToOrderDownPayment: { enabled: true, amount: 20_000, remainingAmount: 20_000, status: "pending_balance" },
  };
  await cloud((store) => {
    store.set("inventory", "cake", { ...cake });
    store.set("orders", "o1", JSON.parse(JSON.stringify(ordered)));
  });
  const cart = [{ ...line, price }];
  const { notices, charge } = openTill(ordered, { cart, ...state }, { activeInventory: [soap, cake] });
  await charge();
  expect(notices).toEqual([expect.stringMatching(says)]);
  expect(await readCloud("orders", "o1")).toMatchObject({ shipping: { enabled: false }, ...changed });
});

test("a cake that a carrier has priced meanwhile stays as it was", async () => {
  const shipping = { enabled: true, amount: 9_000 };
  const advance = { enabled: true, amount: 20_000, remainingAmount: 18_000 };
  const cake: StoreRow = { ...order, status: "pending", shipping, madeToOrderDownPayment: advance };
  const { notices, charge } = openTill(cake, takeTwo);
  const quoted = { ...cake, shipping: { ...shipping, envios99: { provider: "99envios", quoteId: "q" } } };
  await cloud((store) => store.set("orders", "o1", quoted));
  await charge();
  expect(notices).toEqual([expect.stringContaining("lleva una transportadora")]);
  expect(await readCloud("orders", "o1")).toMatchObject({ total: 38_000 });
});

test("a sale that names a friend's order is changed without it", async () => {
  const crafted = { ...sale, orderId: "o2" };
  await cloud((store) => store.set("sales", "v1", crafted));
  const { notices, charge } = openTill(crafted, takeTwo, { orders: [creditOrder] });
  await charge();
  expect(notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  expect(await readCloud("sales", "v1")).toMatchObject({ total: 20_000 });
  expect(await readCloud("orders", "o2")).toEqual(creditOrder);
});

test("whoever takes the cake out of a paid sale leaves nobody baking it", async () => {
  const linked: StoreRow = {
    ...written,
    id: "v1-order",
    saleId: "v1",
    status: "pending",
    customOrder: { enabled: true },
  };
  await cloud((store) => store.set("orders", "v1-order", linked));
  await openTill(sale, takeTwo, { orders: [linked] }).charge();
  const changed = await readCloud("orders", "v1-order");
  expect(changed).toMatchObject({ total: 20_000, status: "pending" });
  expect(changed).not.toHaveProperty("customOrder");
  await cloud((store) => store.delete("orders", "v1-order"));
});

test("an order without a charge for its shipping, and of somebody who is no customer of the shop, changes too", async () => {
  const nobody = { customerId: "anonymous", customerSnapshot: null, customerName: "Martín" };
  const gift = { ...order, ...nobody, total: 30_000, shipping: { enabled: true, amount: 0 } };
  await cloud((store) => store.set("orders", "o1", gift));
  const { notices, charge } = openTill(gift, takeTwo);
  await charge();
  expect(notices).toEqual(["Pedido QV-7 actualizado sin crear venta."]);
  expect(await readCloud("orders", "o1")).toMatchObject({ total: 20_000, customerName: "Martín" });
});

test("a sale whose parcel costs its customer nothing can be changed, and its parcel still leaves", async () => {
  const known = { ...sale, selectedCustomer: eva, shipping: { enabled: true, amount: 0 } };
  const linked: StoreRow = {
    ...written,
    id: "v1-order",
    saleId: "v1",
    status: "pending_shipping",
    shipping: known.shipping,
  };
  await cloud((store) => store.set("orders", "v1-order", linked));
  const { notices, charge } = openTill(known, takeTwo, { orders: [linked] });
  await charge();
  expect(notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  expect(await readCloud("orders", "v1-order")).toMatchObject({ shipping: { enabled: true, amount: 0 } });
});

test("an order stays with its customer, and whoever chose another one hears of it", async () => {
  const jairo: CustomerRecord = { ...eva, id: "jairo", name: "Jairo" };
  const { notices, charge } = openTill(order, { selectedCustomer: jairo });
  await charge();
  expect(notices).toEqual([expect.stringMatching(/^Este pedido es de Eva\./)]);
  expect(send).not.toHaveBeenCalled();
});

test.each(["Efectivo", "Mixto"])(
  "an order that is paid at the door doesn't become one paid by %s",
  async (paymentMethod) => {
    const paymentBreakdown = [
      { method: "Transferencia", baseAmount: "18000" },
      { method: "Efectivo", baseAmount: "20000" },
    ];
    const { notices, charge } = openTill(order, { paymentMethod, paymentBreakdown });
    await charge();
    expect(notices).toEqual([expect.stringMatching(/^El pedido debe conservar el método Contra entrega/)]);
    expect(await readCloud("orders", "o1")).toEqual(order);
  },
);

test("an order goes to its buyer's corrected address, and still knows their form", async () => {
  const snapshot = { ...eva, address: "Calle 1", shippingAddress: "Calle 0", localityCode: "76001000", formId: "f" };
  const asked = { id: "a1", label: "Dirección de entrega", value: "Calle 1" };
  const known = { ...order, customerSnapshot: snapshot, formAnswers: [asked] };
  await cloud((store) => store.set("orders", "o1", known));
  const moved = { ...eva, address: "Calle 2", city: "Pasto" };
  await openTill(known, { selectedCustomer: moved }).charge();
  const changed = await readCloud("orders", "o1");
  expect(changed).toMatchObject({
    customerSnapshot: { address: "Calle 2", city: "Pasto", formId: "f" },
    formAnswers: [{ ...asked, value: "Calle 2" }],
    shipping: { city: "Pasto" },
  });
  expect(changed?.customerSnapshot).not.toHaveProperty("shippingAddress");
  expect(changed?.customerSnapshot).not.toHaveProperty("localityCode");
});

const salt: InventoryProduct = { ...soap, id: "salt", name: "Sal", stock: 9 };
const saltLine = { ...soapLine, id: "salt", productId: "salt", name: "Sal" };
const guided = { provider: "99envios", guideNumber: "77", shippingChargeMode: "included_in_cod" };

test.each<{ what: string; collection: string; sent: StoreRow }>([
  {
    what: "paid at the door and on its way",
    collection: "orders",
    sent: { ...order, shippedAt: "2026-03-06", shipping: { amount: 8_000, providerAmount: 7_000, envios99: guided } },
  },
  {
    what: "paid at the door and delivered",
    collection: "sales",
    sent: {
      ...sale,
      customerId: "eva",
      customerSnapshot: eva,
      total: 38_000,
      paymentMethod: "Contra entrega",
      shipping: { enabled: true, amount: 8_000, providerAmount: 7_000, envios99: guided },
    },
  },
])("goods of a parcel that is $what are exchanged at the same total, and not at another", async (parcel) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { collection, sent } = parcel;
  const stored = { ...sent, inventoryDispatch: { policyVersion: 1, stockApplied: true, source: "sale" } };
  await cloud((store) => {
    store.set("inventory", "salt", { ...salt });
    store.set(collection, sent.id, stored);
  });
  const change = (cart: PosSaleState["cart"]) => {
    const till = openTill(stored, { cart }, { activeInventory: [soap, salt] });
    return till.charge().then(() => till);
  };
  const { notices } = await change([{ ...saltLine, quantity: 2 }]);
  expect(notices).toEqual([expect.stringMatching(/^La transportadora cobra lo que dice la guía/)]);
  expect(await readCloud(collection, sent.id)).toEqual(stored);

  const { sale: cart } = await change([saltLine]);
  const changed = await readCloud(collection, sent.id);
  expect(changed).toMatchObject({
    total: 38_000,
    paymentMethod: "Contra entrega",
    shipping: { providerAmount: 7_000, envios99: guided },
    items: [{ productId: "salt", quantity: 3 }],
  });
  expect([await readStock(), (await readCloud("inventory", "salt"))?.stock]).toEqual([7, 6]);
  expect(cart.getState().cart).toEqual([]);
});

test.each([
  { what: "another product", cart: [saltLine], isSentAgain: true },
  { what: "to give one back", cart: takeTwo.cart, isSentAgain: false },
])("whoever was sent a paid parcel and wants $what gets a second one: $isSentAgain", async (change) => {
  const shipping = { enabled: true, amount: 0, envios99: guided };
  const sent = { ...order, id: "v1-order", saleId: "v1", paymentStatus: "paid", shippedAt: "2026-03-06", shipping };
  const parcel = { ...sent, paymentMethod: "Transferencia", transactionKind: undefined };
  await cloud((store) => {
    store.set("inventory", "salt", { ...salt });
    store.set("orders", parcel.id, parcel);
  });
  const till = openTill(sale, { cart: change.cart }, { activeInventory: [soap, salt], orders: [parcel] });
  await till.charge();
  expect(till.notices).toEqual(["Venta QV-7 actualizada sin duplicar pedido."]);
  expect(till.sale.getState().secondParcel?.id).toBe(change.isSentAgain ? parcel.id : undefined);
  await cloud((store) => store.delete("orders", parcel.id));
});

test("an order can't take more than there is", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { notices, charge } = openTill(order, { cart: [{ ...soapLine, quantity: 5 }] });
  await charge();
  expect(notices).toEqual(["Jabón no tiene stock suficiente en el inventario sincronizado."]);
  expect(send).not.toHaveBeenCalled();
});

test.each([
  { quantity: 2, stock: 5, says: /^Fiado QV-7 actualizado\. Saldo: \$\s?0\.$/, status: "paid", settled: true },
  { quantity: 1, stock: 4, says: /^La modificación dejaría el total por debajo/, status: "con_saldo" },
  {
    quantity: 5,
    stock: 2,
    says: /^Fiado QV-7 actualizado\. Saldo: \$\s?30\.000\.$/,
    status: "con_saldo",
    settled: false,
  },
])(
  "store credit with 20.000 paid, changed to $quantity of 10.000: $says",
  async ({ quantity, stock, says, status, settled }) => {
    const { notices, charge } = openTill(creditOrder, { cart: [{ ...soapLine, quantity }] });
    await charge();
    expect(notices).toEqual([expect.stringMatching(says)]);
    expect(await readStock()).toBe(stock);
    expect(await readCloud("layaways", "f1")).toMatchObject({ status, paidAmount: 20_000, payments: [{}] });
    expect(await readCloud("orders", "o2")).toMatchObject({ status });
    expect((await readCloud("layaways", "f1"))?.settledByOrderEdit).toBe(settled);
  },
);

test("a payment that comes in between stops a change of store credit", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { notices, charge } = openTill(creditOrder, takeTwo);
  send.mockImplementationOnce(async (request) => {
    await cloud((store) => store.update("layaways", "f1", { paidAmount: 25_000, remainingBalance: 5_000 }));
    return commitInCloud(request);
  });
  await charge();
  expect(notices).toEqual(["Este registro cambió en otro dispositivo. Actualiza y vuelve a intentarlo."]);
  expect(await readStock()).toBe(4);
  expect(await readCloud("layaways", "f1")).toMatchObject({ total: 30_000, paidAmount: 25_000 });
});

const unsent = { localFirst: { pendingSync: true, status: "pending" } };

test.each<{ what: string; transaction: StoreRow; data?: Partial<PosData>; isOnline?: boolean; says: RegExp }>([
  {
    what: "what this device has done and not sent yet",
    transaction: creditOrder,
    data: { layaways: [{ ...layaway, ...unsent }] },
    says: /^Editar fiados requiere conexión/,
  },
  { what: "the network", transaction: sale, isOnline: false, says: /^Editar ventas existentes requiere conexion/ },
])("a change waits for $what, and stays in the cart", async ({ transaction, data, isOnline, says }) => {
  const { sale: cart, notices, charge } = openTill(transaction, takeTwo, data, isOnline);
  await charge();
  expect(notices).toEqual([expect.stringMatching(says)]);
  expect(cart.getState()).toMatchObject({ ...takeTwo, editingLayaway: { id: transaction.id } });
  expect(send).not.toHaveBeenCalled();
});
