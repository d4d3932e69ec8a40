/*
 * Charges carts through processSale against a backend that runs in the test process, with
 * fake-indexeddb as the device's database. A test opens one or two tills with openTill, calls
 * charge, and then compares the notices, the till's state, the device's records and what readCloud
 * finds. The spy on stockClient.commitInventoryMutation sits between till and backend, so a test
 * can lose an answer, or change the cloud just before a request gets there. The backend is shared
 * by the whole run, while beforeEach signs in a new owner for each test and fills that owner's
 * store.
 */
import type { StoreRow } from "../../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { deleteApp } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { PlainDocuments } from "../../../../backend/plainDocuments";
import { startBackend } from "../../../../backend/startBackend";
import { withStore } from "../../../../backend/testing/storeData";
import type { CustomerRecord } from "../../../customers/customerRecord";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../../local-first/localDatabase";
import { listOutboxOperations } from "../../../local-first/outbox";
import type { SyncSession } from "../../../local-first/sync/syncSession";
import type { CartLine } from "../../../sales/records/cartLine";
import type { DiscountRequest } from "../../cart/discounts/discountRequest";
import { normalizePromotionCampaign } from "../../promotions/promotionCampaigns";
import { createPosSaleStore, emptyCreditDetails, type PosSaleState } from "../../sale/posSaleState";
import type { PosSettings } from "../../sale/posShell";
import { loadCatalogOrderRecoveries } from "../../storage/catalogOrderRecovery";
import { createTestShell } from "../../testing/posShell";

/**
 * Port 0 lets the system pick a free port, so the address is known only once the backend runs. It
 * has to be stubbed before the modules below are evaluated, which is why they are awaited imports:
 * static ones are hoisted and would run before the stub.
 */
const backend = await startBackend({ port: 0 });
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
const { firebaseApp } = await import("../../../core/backend/firebaseApp");
const { backendAuth } = await import("../../../core/backend/backendAuth");
const { stockClient } = await import("../../../core/backend/backendClients");
const { setAccountDataOwner } = await import("../../../core/backend/accountDataOwner");
const { posOutboxHandlers } = await import("../../sync/posOutboxHandlers");
const { processSale } = await import("../processSale");
const { buildDiscountRequest, sendDiscountRequest } = await import("../../cart/discounts/sendDiscountRequest");
const { loadApprovedDiscountRequest } = await import("../../history/loadApprovedDiscountRequest");

afterAll(async () => {
  // The client goes first, so that it doesn't outlive the server it talks to.
  await deleteApp(firebaseApp);
  await backend.close();
});
// Takes the spies off stockClient and console again. beforeEach then puts a new one on the client,
// so send.mock.calls[0] is the first request of the running test.
afterEach(() => vi.restoreAllMocks());

const STORE = "store";
const ana: CustomerRecord = { id: "ana", name: "Ana Ruiz", phone: "300", email: "ana@correo.co" };
/**
 * This is the device's count. The cloud is given 4, so two bars sold must leave 2 there and not 3,
 * which shows whose count was used.
 */
const soap: InventoryProduct = { id: "soap", storeId: STORE, name: "Jabón", price: 10_000, cost: 6_000, stock: 5 };
/**
 * Made to order with a stock of 0: its line may be sold without stock, and only the soap in a cart
 * moves the count that the tests look at.
 */
const cake: InventoryProduct = {
  id: "cake",
  storeId: STORE,
  name: "Torta",
  price: 80_000,
  madeToOrder: true,
  stock: 0,
};
/**
 * The cart that openTill starts with: 2 × 10,000 = 20,000, the total behind most of the sums
 * below.
 */
const soapLine: CartLine = { id: "soap", productId: "soap", name: "Jabón", price: 10_000, cost: 6_000, quantity: 2 };
const cakeLine: CartLine = {
  id: "cake",
  productId: "cake",
  name: "Torta",
  price: 80_000,
  cost: 0,
  quantity: 1,
  madeToOrder: true,
  allowSaleWithoutStock: true,
};
/**
 * Amounts are typed text with a dot for thousands: "5.000" down on 20,000 leaves the 15,000 that
 * the layaway is expected to show.
 */
const onCredit: Partial<PosSaleState> = {
  selectedCustomer: ana,
  paymentMethod: "Fiado",
  isCreditApplied: true,
  fiadoDetails: { ...emptyCreditDetails, downPayment: "5.000" },
};
const onDelivery: Partial<PosSaleState> = {
  selectedCustomer: ana,
  paymentMethod: "Contra entrega",
  hasShipping: true,
  shippingAmount: "8.000",
};

/** The saved cart stays in its list while somebody decides about its discount. */
const approved = {
  id: "d1",
  storeId: STORE,
  status: "approved",
  approvedDiscount: 10,
  savedCartId: "kept",
  cartItems: [{ ...soapLine }],
} as Partial<DiscountRequest> as DiscountRequest;
/**
 * The empty saved cart id replaces the "kept" that openTill sets. The saved cart is then known
 * only through savedCartId of the approved request.
 */
const withApproval: Partial<PosSaleState> = { loadedSavedCartId: "", loadedDiscountRequestId: "d1" };

let ownerUid = "";
/**
 * Counts up so that each test signs in with another address and gets a store of its own in the
 * shared backend.
 */
let shopNumber = 0;
/**
 * Taken before a spy is in place. A mock can pass a request on through it without going through
 * the spy a second time, which would add a call to send.mock.calls.
 */
const commitInCloud = stockClient.commitInventoryMutation;
const watchSending = () => vi.spyOn(stockClient, "commitInventoryMutation");
let send: ReturnType<typeof watchSending>;

/** Another till has sold one bar of soap that the device still counts. */
beforeEach(async () => {
  const email = `shop-${++shopNumber}@quorvi.test`;
  const person = GoogleAuthProvider.credential(
    JSON.stringify({ sub: email, email, name: "Ana", email_verified: true }),
  );
  ownerUid = (await signInWithCredential(backendAuth, person)).user.uid;
  setAccountDataOwner(ownerUid);
  // The store in the cloud holds 4 bars, the cake and the saved cart "kept". A test that expects
  // no "saved_carts" entry afterwards is checking that the sale removed this cart.
  await withStore(backend, ownerUid, (store) => {
    store.set("inventory", "soap", { ...soap, stock: 4 });
    store.set("inventory", "cake", { ...cake });
    store.set("saved_carts", "kept", { storeId: STORE, name: "Mesa 4" });
  });
  await putLocalDbRecord("inventory", soap);
  send = watchSending();
});

/** The cloud does what it is asked to, and its answer never comes: the wait for it ends at once instead of after a while. */
function loseAnswer() {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Only the next request loses its answer. A later one in the same test goes through to the
  // backend again, which is what charging a second time relies on.
  send.mockImplementationOnce((request) => {
    // Faked only once the request leaves, so timers that started earlier stay real. Date and the
    // other timers aren't touched, since the backend has to go on working in the same process.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    // The clock jumps only after the cloud has committed. That fixes the order: the sale is stored
    // first, then the wait runs out, and the till can't tell that it arrived.
    void commitInCloud(request).then(() => {
      vi.advanceTimersByTime(20_000);
      vi.useRealTimers();
    });
    return new Promise(() => {});
  });
}

/**
 * Opens a till whose cart is two bars of soap from the saved cart "kept", unless the given state
 * says otherwise. Tills opened in one test have their own sale and shell but share the signed-in
 * account and the device's database, so two of them act like two windows of one device.
 */
function openTill(
  state: Partial<PosSaleState>,
  catalogOrders: StoreRow[] = [],
  settings: Partial<PosSettings> = {},
  discountRequests = [approved],
) {
  const notices: string[] = [];
  // Collects three kinds of report in the order they come: a stock number from an applied plan, a
  // list of module names, and "<collection> read again". Tests pick theirs out by shape.
  const shown: unknown[] = [];
  const sale = createPosSaleStore({ cart: [soapLine], loadedSavedCartId: "kept", ...state });
  const around = createTestShell({
    data: { activeInventory: [soap, cake], activeCustomers: [ana], catalogOrders, discountRequests },
    settings: { activeStoreId: STORE, shippingOwnerUid: ownerUid, ...settings },
    actions: {
      showNotification: (text) => notices.push(text),
      onLocalInventoryPlanApplied: (plan) => shown.push(plan[0]?.after.stock),
      onRemoteOperationalModulesChanged: (modules) => shown.push(modules),
      onRefreshRecords: (collection) => shown.push(`${collection} read again`),
    },
  });
  const shell = createStore(() => around);
  return { sale, shell, notices, shown, charge: () => processSale({ sale, shell }) };
}

/**
 * Lists the collections in this fixed order, so expected records must be written in it too. The
 * collection's name is spread in last and covers a record's own name: the saved cart "Mesa 4"
 * comes out as "saved_carts". An expected array must have the same length, so a record too many
 * fails the test as well as one missing.
 */
const readCloud = () =>
  withStore(backend, ownerUid, (store) => ({
    stock: store.get("inventory", "soap")?.stock,
    records: ["sales", "orders", "layaways", "finances", "saved_carts"].flatMap((name) =>
      store.list(name).map(([, record]) => ({ ...record, name })),
    ),
  }));

// The sums follow from the two lines: cake 80,000 and soap 20,000 make 100,000, so an advance of
// 30,000 leaves 70,000 and one of 0 leaves it whole, with no finances record. The saved cart is
// missing from each list because the sale has to remove it.
test.each([
  {
    what: "a sale",
    state: {},
    says: /^Venta QV-\S+ registrada exitosamente$/,
    records: [{ name: "sales", total: 20_000, pendingDiscountRequestId: "" }],
    left: 2,
  },
  {
    what: "an advance payment",
    state: { cart: [cakeLine, soapLine], downPaymentOrderDraft: "30.000" },
    says: /^Pedido con abono QV-\S+ creado\. Saldo pendiente: \$\s?70\.000\.$/,
    records: [
      { name: "orders", paymentStatus: "partial" },
      { name: "finances", amount: 30_000 },
    ],
    left: 2,
  },
  {
    what: "work that is paid once it is fetched",
    state: { cart: [cakeLine, soapLine], downPaymentOrderDraft: "0" },
    says: /^Pedido con abono QV-\S+ creado\. Saldo pendiente: \$\s?100\.000\.$/,
    records: [{ name: "orders", paymentStatus: "partial", madeToOrderDownPayment: { enabled: true, amount: 0 } }],
    left: 2,
  },
  {
    what: "cash on delivery",
    state: onDelivery,
    says: /^Pedido contra entrega QV-\S+ creado\. No afecta finanzas hasta entregarse\.$/,
    records: [{ name: "orders", inventoryDispatch: { status: "dispatched", source: "sale" } }],
    left: 2,
  },
  {
    what: "store credit",
    state: onCredit,
    says: /^Fiado QV-\S+ creado y vinculado al pedido\.$/,
    records: [
      { name: "orders", status: "con_saldo" },
      { name: "layaways", remainingBalance: 15_000 },
    ],
    left: 2,
  },
])(
  "$what from a saved cart is in the cloud with its stock, and on the device",
  async ({ state, says, records, left }) => {
    const { sale, notices, shown, charge } = openTill(state);
    await charge();
    expect(notices).toEqual([expect.stringMatching(says)]);
    expect(await readCloud()).toMatchObject({ stock: left, records });
    // A cleared identity matters as much as the empty cart: the next sale must not go out under
    // the mark of this one.
    expect(sale.getState()).toMatchObject({ cart: [], identity: null, loadedSavedCartId: "" });

    // The first write of the request names the main record of the sale, whichever collection that
    // is, so one check fits all five cases.
    const [{ collectionName = "", id = "" } = {}] = send.mock.calls[0]?.[0].writes ?? [];
    expect(await getLocalDbRecord(collectionName as "sales", id)).toMatchObject({ storeId: STORE });
    // The cloud has already taken the sale, so nothing may wait in the outbox to be sent again.
    expect(await listOutboxOperations({ storeId: STORE })).toEqual([]);
    // The device held 5 and sold 2, yet it must show 2 and not 3: it takes over the cloud's count
    // of 4 − 2.
    if (left === 2) expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 2 });
    // Polled because this report may come after charge has resolved.
    await expect.poll(() => shown).toContainEqual(expect.arrayContaining([records[0]?.name]));
    if (left === 2) expect(shown).toContain(2);
  },
);

// Only a sale that mayFollowLater accepts takes this way: settleFailure stores it on the device
// instead of leaving it in the cart.
test("a sale whose answer is lost follows from the device, as the sale that the cloud may have", async () => {
  const { sale, notices, charge } = openTill({});
  loseAnswer();
  await charge();
  expect(notices).toEqual([expect.stringMatching(/^Venta QV-\S+ guardada localmente\. Se sincronizara/)]);
  expect(sale.getState().cart).toEqual([]);
  const [waiting] = await listOutboxOperations({ storeId: STORE });
  // The waiting operation carries the key of the request that was already sent. Sending it again
  // by hand must therefore leave the stock at 2; a second sale would bring it to 0.
  expect(waiting?.idempotencyKey).toBe(send.mock.calls[0]?.[0].idempotencyKey);
  if (waiting) await posOutboxHandlers["sale:create"]?.(waiting, pass());
  expect(await readCloud()).toMatchObject({
    stock: 2,
    records: [{ name: "sales", clientMutationId: waiting?.clientMutationId }],
  });
});

/**
 * A function and not a constant, so that ownerUid is read when a test runs, after beforeEach has
 * set it. The session does nothing beyond naming the owner and the store.
 */
const pass = (): SyncSession => ({
  ownerUid,
  storeId: STORE,
  profileId: "",
  isInvitedDevice: false,
  listRecords: () => [],
  showRecords() {},
  dropRecords() {},
  noteCloudChange() {},
});

// The change is made between the two charges. Unchanged, the cart is the known sale and gets its
// usual message. With 3 bars and a cake, the 2 bars sold are taken out and one of each stays. With
// another way to pay it isn't the same sale, but its goods are sold all the same, so the cart ends
// up empty.
test.each([
  { what: "is finished", change: {}, says: /^Fiado QV-\S+ creado y vinculado al pedido\.$/, left: [] },
  {
    what: "leaves what has come into the cart since",
    change: { cart: [{ ...soapLine, quantity: 3 }, cakeLine] },
    says: /^QV-\S+ ya quedó guardado en este dispositivo\. Falta cobrar lo que queda en el carrito\.$/,
    left: [1, 1],
  },
  {
    what: "isn't sold again in another way",
    change: { paymentMethod: "Efectivo" },
    says: /^QV-\S+ ya quedó guardado en este dispositivo\.$/,
    left: [],
  },
])("store credit whose answer was lost, charged again, $what", async ({ change, says, left }) => {
  const { sale, notices, shown, charge } = openTill(onCredit);
  loseAnswer();
  await charge();
  // Store credit isn't put in the outbox when the answer is missing. The cart stays, and the
  // cashier is told that the cloud didn't answer.
  expect(notices).toEqual([expect.stringMatching(/^La nube no respondió\./)]);
  sale.setState(change);
  await charge();
  expect(notices.at(-1)).toMatch(says);
  expect(sale.getState().cart.map(({ quantity }) => quantity)).toEqual(left);
  // One order, one layaway and two bars gone after two charges: the second one found the first
  // sale and sold nothing more.
  expect(await readCloud()).toMatchObject({ stock: 2, records: [{ name: "orders" }, { name: "layaways" }] });
  // The id comes from the request whose answer was lost, so the device must hold that very layaway
  // and not a new one.
  const layaway = send.mock.calls[0]?.[0].writes.find(({ collectionName }) => collectionName === "layaways");
  expect(await getLocalDbRecord("layaways", layaway?.id ?? "")).toMatchObject({ total: 20_000 });
  await expect.poll(() => shown).toContain("inventory read again");
});

test("of a cart that two windows send at once, the second leaves what the first didn't sell", async () => {
  let lastWork: Promise<unknown> = Promise.resolve();
  // Stands in for the browser's locks: each piece of work starts when the one before it has ended,
  // whatever the lock's name.
  const request = (_name: string, work: () => Promise<unknown>) => (lastWork = lastWork.then(work));
  vi.stubGlobal("navigator", { ...navigator, locks: { request } });
  // Both windows carry the same mark, and recordOnlineSale locks by it. The second gets its turn
  // after the first has been kept on the device, finds that sale there, and has only its sold
  // lines taken out, which leaves the cake.
  const identity = { mark: `m1-${ownerUid}`, orderNumber: "", startedAt: "" };
  const [first, second] = [openTill({ identity }), openTill({ identity, cart: [soapLine, cakeLine] })];
  await Promise.all([first.charge(), second.charge()]);
  // Restoring mocks doesn't bring back stubbed globals, so the navigator is put back here.
  vi.unstubAllGlobals();
  expect(second.sale.getState().cart).toMatchObject([{ name: "Torta" }]);
  expect(second.notices).toEqual([expect.stringMatching(/Falta cobrar lo que queda en el carrito\.$/)]);
  expect(await readCloud()).toMatchObject({ stock: 2, records: [{ name: "sales", total: 20_000 }] });
});

test("what the cloud refuses stays in the cart, and nothing of it is written", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Five bars pass by the device's count of 5 but not by the cloud's 4, so it is the cloud that
  // refuses. The name has "internet" in it, and the message must still be the one about stock, not
  // one about the connection.
  const { sale, notices, charge } = openTill({ cart: [{ ...soapLine, name: "Hora de internet", quantity: 5 }] });
  await charge();
  expect(notices).toEqual(["Hora de internet no tiene stock suficiente en el inventario sincronizado."]);
  // isProcessing has to be false again, or the cart that was kept couldn't be corrected and
  // charged.
  expect(sale.getState()).toMatchObject({ cart: [{ quantity: 5 }], isProcessing: false });
  expect(await readCloud()).toMatchObject({ stock: 4, records: [{ name: "saved_carts" }] });
});

test.each<{ what: string; state: Partial<PosSaleState>; source: [collection: string, id: string] }>([
  { what: "a saved cart", state: {}, source: ["saved_carts", "kept"] },
  {
    what: "an approved discount",
    state: withApproval,
    source: ["discount_requests", "d1"],
  },
])("$what that another till has charged, or is just charging, isn't sold again", async ({ state, source }) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  await withStore(backend, ownerUid, (store) => {
    // Leaves just the source under test: the saved cart is put back in the first case, and in the
    // second only the request is there.
    store.delete("saved_carts", "kept");
    store.set(...source, { storeId: STORE });
  });
  const { sale, notices, charge } = openTill(state);
  // Deletes the source after the till has looked for it and before the cloud commits. So the first
  // charge is refused by the cloud, and the second already stops at isCartSourceGone, which
  // explains the two different notices.
  send.mockImplementationOnce(async (request) => {
    await withStore(backend, ownerUid, (store) => store.delete(...source));
    return commitInCloud(request);
  });
  await charge();
  await charge();
  expect(notices).toEqual([
    expect.stringMatching(/cambió en otro dispositivo/),
    expect.stringMatching(/^Este pedido ya se cobró o se eliminó en otro dispositivo/),
  ]);
  expect(sale.getState()).toMatchObject({ cart: [{ quantity: 2 }], isProcessing: false });
  // Compared exactly, not as a subset: no record may be left or written, and the stock stays at 4.
  expect(await readCloud()).toEqual({ stock: 4, records: [] });
});

test("a saved cart that a colleague changes while it is charged isn't gone with what they have put into it", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const update = (updatedAt: string) =>
    withStore(backend, ownerUid, (store) => store.update("saved_carts", "kept", { updatedAt }));
  await update("2026-03-05");
  // The till knows the cart in the state that the cloud has, so findChangedCart sees no change and
  // the sale is sent. The colleague's update comes in between, and only the cloud can notice it.
  const { notices, charge } = openTill({ loadedSavedCartStates: ["2026-03-05"] });
  send.mockImplementationOnce(async (request) => {
    await update("2026-03-06");
    return commitInCloud(request);
  });
  await charge();
  expect(notices).toEqual([expect.stringMatching(/cambió en otro dispositivo/)]);
  expect(await readCloud()).toMatchObject({ stock: 4, records: [{ name: "saved_carts", updatedAt: "2026-03-06" }] });
});

test("what was approved is sold once: neither the request is left nor the saved cart that it was for", async () => {
  await withStore(backend, ownerUid, (store) => store.set("discount_requests", "d1", { ...approved }));
  // 20,000 less 10 percent is 18,000. The till has no saved cart loaded, so "kept" can only go by
  // way of the approved request.
  await openTill({ ...withApproval, discountPercent: 10 }).charge();
  expect(await readCloud()).toMatchObject({ stock: 2, records: [{ name: "sales", total: 18_000 }] });
  expect(await withStore(backend, ownerUid, (store) => store.list("discount_requests"))).toEqual([]);
});

/**
 * Works on the backend's documents without the owner that withStore asks for. The buyers' orders
 * are written and read through it.
 */
const inbox = <Result>(use: (documents: PlainDocuments) => Result) =>
  backend.database.change((draft) => use(new PlainDocuments(draft, "")));

/** Stores an order as the catalog does, for its buyer and for all tills of the store. */
async function orderInCatalog(order: Partial<StoreRow>) {
  // The collection is the same for all tests, so the owner is part of the id; a fixed one would
  // meet the order of an earlier test.
  const id = `b1-${ownerUid}`;
  const sent: StoreRow = { id, ownerUid, storeId: STORE, status: "pending", ...order };
  const readOrder = () => inbox((root) => root.get("public_catalog_orders", id));
  await inbox((root) => root.set("public_catalog_orders", id, sent));
  // The state clears loadedSavedCartId, so "kept" isn't part of the sale and stays in the cloud.
  // That is why later expectations end with a "saved_carts" record. readOrder is a function
  // because the order is looked at again after the sale.
  return { sent, readOrder, state: { loadedCatalogOrderId: id, loadedCatalogOrder: sent, loadedSavedCartId: "" } };
}

// The cloud starts with 4. A reserved bar is already off that count, so selling two takes only one
// more and leaves 3. A released one is back in it, so both are taken and 2 are left.
test.each([
  { state: "reserved", source: "catalog_reservation", stock: 3 },
  { state: "released", source: "sale", stock: 2 },
])("a buyer's order whose stock is $state leaves $stock on the shelf", async ({ state, source, stock }) => {
  // The buyer's one bar is off the shelf, and the cart has two by now.
  const items = [{ ...soapLine, quantity: 1 }];
  const order = await orderInCatalog({ inventoryReservationState: state, items, orderNumber: "CAT-1" });
  const { charge } = openTill({ ...onDelivery, ...order.state }, [order.sent]);
  await charge();
  const inventoryDispatch = { status: "dispatched", source };
  const records = [{ name: "orders", source: "catalog", buyerOrderNumber: "CAT-1", inventoryDispatch }];
  expect(await readCloud()).toMatchObject({ stock, records: [...records, { name: "saved_carts" }] });
  expect(await order.readOrder()).toMatchObject({ status: "processed" });
  // Only an order that still held its goods is named in the closing operation that waits in the
  // outbox.
  const reservedOrderIds = state === "reserved" ? [order.sent.id] : [];
  const closing = { kind: "public-catalog-inbox-consume", reservedOrderIds };
  const listClosings = async () => (await listOutboxOperations({ storeId: STORE })).map(({ payload }) => payload);
  await expect.poll(listClosings).toContainEqual(expect.objectContaining(closing));
});

test("a buyer's order in the carts of two tills is sold once, and gives its goods back once", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const reserved = { inventoryReservationState: "reserved", items: [soapLine], orderNumber: "CAT-1" };
  const { sent, state } = await orderInCatalog(reserved);
  const tills = [openTill(state, [sent]), openTill(state, [sent])];
  await Promise.all(tills.map(({ charge }) => charge()));
  // Sorted because it isn't settled which till wins. Of the two notices, one must be the sale and
  // the other the refusal.
  expect(tills.flatMap(({ notices }) => notices).sort()).toEqual([
    "Este pedido ya se cobró o se eliminó en otro dispositivo.",
    expect.stringMatching(/registrada exitosamente$/),
  ]);
  const records = [{ name: "sales", buyerOrderNumber: "CAT-1" }, { name: "saved_carts" }];
  // The two bars sold are the two that were reserved, so the count stays at 4. Selling twice or
  // giving the goods back twice would move it.
  expect(await readCloud()).toMatchObject({ stock: 4, records });
});

test("a buyer's order whose sale got no answer, charged again, is that sale", async () => {
  const { sent, state } = await orderInCatalog({ inventoryReservationState: "reserved", items: [soapLine] });
  const { sale, notices, shown, charge } = openTill(state, [sent]);
  loseAnswer();
  await charge();
  // Whoever empties the cart now finds the sale among the others, and so do the other tills.
  const looked = shown.splice(0);
  expect(looked).toContain("sales read again");
  expect(looked).toContainEqual(expect.arrayContaining(["sales", "inventory"]));
  window.dispatchEvent(new Event("online"));
  expect(shown).toEqual(looked);
  const [known] = (await readCloud()).records;
  // The device now knows the sale before it is charged again. As its identity is marked
  // unanswered, recordOnlineSale doesn't look on the device but lets sendSale settle it, and the
  // cashier gets the usual message.
  if (known) await putLocalDbRecord("sales", known as never);

  await charge();
  expect(notices).toEqual([expect.stringMatching(/^La nube no respondió/), expect.stringMatching(/exitosamente$/)]);
  expect(sale.getState()).toMatchObject({ cart: [], loadedCatalogOrder: null });
  expect(await readCloud()).toMatchObject({ stock: 4, records: [{ name: "sales" }, { name: "saved_carts" }] });
});

test("a buyer's order whose discount had to be approved is still that order when it is sold", async () => {
  const { sent, state, readOrder } = await orderInCatalog({
    inventoryReservationState: "reserved",
    items: [{ ...soapLine, quantity: 1 }],
    source: "catalog_payment_transfer",
  });
  // The buyer had one bar reserved and the cart asks for two. Sending the request empties this
  // till, so the order can reach the next one only through the stored request.
  const { sale, shell } = openTill({ ...state, discountPercent: 15, selectedCustomer: eva }, [sent]);
  await sendDiscountRequest({ sale, shell }, buildDiscountRequest(sale.getState(), shell.getState()));
  expect(sale.getState()).toMatchObject({ cart: [], loadedCatalogOrder: null });

  const [request] = await withStore(backend, ownerUid, (store) => {
    const [[id, asked] = ["", {}]] = store.list("discount_requests");
    // Plays the part of whoever approves it, straight in the cloud.
    store.set("discount_requests", id, { ...asked, status: "approved", approvedDiscount: 15 });
    return store.list("discount_requests").map(([, row]) => row as unknown as DiscountRequest);
  });
  if (!request) throw new Error("Nothing was asked for");
  // A second till that starts empty: the order's id and its way to pay must come from loading the
  // request.
  const till = openTill({ cart: [], loadedSavedCartId: "" }, [sent], {}, [request]);
  loadApprovedDiscountRequest(till, request);
  expect(till.sale.getState()).toMatchObject({ loadedCatalogOrderId: sent.id, paymentMethod: "Transferencia" });
  await till.charge();
  // One bar was off the shelf for the buyer, and two are sold.
  expect(await readCloud()).toMatchObject({ stock: 3, records: [{ name: "sales", total: 17_000 }, {}] });
  expect(await readOrder()).toMatchObject({ status: "processed", inventoryReservationState: "consumed" });
});

/**
 * The draft flag marks a customer who came with an order. In the second case the phone is 300, the
 * number of Ana, whom the till knows, so the sale goes to her and no customer is added. Ana
 * herself is only in the till's list, which is why the cloud's customers are empty there.
 */
const eva = { id: "eva", name: "Eva Ruiz", phone: "311", city: "Cali", isCatalogOrderCustomerDraft: true };
test.each([
  { what: "is its customer from then on", customer: eva, sold: "eva", customers: [{ id: "eva", name: "Eva Ruiz" }] },
  { what: "whom the store knows stays one customer", customer: { ...eva, phone: "300" }, sold: "ana", customers: [] },
  { what: "who isn't named stays nobody", customer: null, sold: "general", customers: [] },
])("a buyer of the store $what", async ({ customer, sold, customers }) => {
  const answers = [{ id: "custom-1", label: "Entrega", value: "Mañana" }];
  const { sent, state } = await orderInCatalog({ items: [soapLine], formAnswers: answers });
  await openTill({ ...state, selectedCustomer: customer }, [sent]).charge();
  const sale = { name: "sales", customerId: sold, formAnswers: answers };
  expect(await readCloud()).toMatchObject({ records: [sale, { name: "saved_carts" }] });
  const known = await withStore(backend, ownerUid, (store) => store.list("customers").map(([, record]) => record));
  expect(known).toMatchObject(customers);
  expect(known).toHaveLength(customers.length);
});

/**
 * An ended campaign is still in the settings, with its exclusion. A deleted one isn't, so the
 * exclusion has to be read from the copy in the order. Both must refuse cash on delivery and
 * accept another way to pay.
 */
const ended = { id: "mayo", percentage: 10, endsAt: "2026-05-31", status: "paused", excludeCashOnDelivery: true };
test.each([
  { what: "has ended", promotionCampaigns: [normalizePromotionCampaign(ended)], promotion: { id: "mayo" } },
  { what: "was deleted", promotionCampaigns: [], promotion: { id: "mayo", excludeCashOnDelivery: true } },
])("a buyer keeps the campaign of the order though it $what, but for a way to pay that it excludes", async (order) => {
  const { promotionCampaigns, promotion } = order;
  const items = [{ ...soapLine, promotionCampaignId: "mayo" }];
  const { sent, state } = await orderInCatalog({ promotion, items });
  // onDelivery is spread last, so its way to pay applies to the buyer's order.
  const atDoor = openTill({ ...state, ...onDelivery }, [sent], { promotionCampaigns });
  await atDoor.charge();
  expect(atDoor.notices).toEqual(["Campaña no disponible"]);

  const { notices, charge } = openTill(state, [sent], { promotionCampaigns });
  await charge();
  expect(notices).toEqual([expect.stringMatching(/registrada exitosamente$/)]);
  expect(send.mock.calls[0]?.[0]).toMatchObject({ promotionCampaignId: "mayo", promotionChannel: "catalog" });
  await expect.poll(() => loadCatalogOrderRecoveries(STORE)[0]).toMatchObject({ order: { id: sent.id } });
});

// Only a cart that may follow later is stored on the device. A buyer's order counts as one once it
// is a saved cart, but not while it comes straight from the catalog. A sale that the cloud may
// already have is turned away too, even with an otherwise plain cart.
test.each<{ what: string; state: Partial<PosSaleState>; settings?: Partial<PosSettings>; says: RegExp }>([
  { what: "a saved cart", state: {}, says: /guardado localmente/ },
  {
    what: "one that was a buyer's order",
    state: { loadedSavedCartId: "local-saved-cart-2", loadedCatalogOrderId: "o1" },
    says: /guardado localmente/,
  },
  {
    what: "a buyer's order",
    state: { loadedSavedCartId: "", loadedCatalogOrderId: "o1" },
    says: /^Este carrito viene de un flujo/,
  },
  { what: "an approved discount", state: { loadedDiscountRequestId: "d1" }, says: /^Este carrito viene de un flujo/ },
  {
    what: "a sale that the cloud may have",
    state: { identity: { mark: "m1", orderNumber: "QV-1", startedAt: "2026-03-05", isUnanswered: true } },
    says: /^Este carrito viene de un flujo/,
  },
  {
    what: "an electronic invoice",
    state: {
      requiresElectronicInvoice: true,
      selectedCustomer: { ...ana, document: "1", address: "Calle 5", city: "Cali", department: "Valle" },
    },
    settings: { electronicInvoiceEnabled: true, invoiceProvider: "dian" },
    says: /^La factura electronica requiere conexion/,
  },
])("without a network, $what: $says", async ({ state, settings, says }) => {
  const { notices, charge } = openTill(state, [], { isOnline: false, ...settings });
  await charge();
  expect(notices).toEqual([expect.stringMatching(says)]);
  // Whether stored or turned away, a charge without a network must not reach the client at all.
  expect(send).not.toHaveBeenCalled();
});
