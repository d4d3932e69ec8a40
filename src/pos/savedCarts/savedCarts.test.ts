import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { shallow } from "zustand/shallow";
import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { enqueueOutboxOperation, listOutboxOperations } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { CartLine } from "../../sales/records/cartLine";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import { createPosSaleStore, emptyCreditDetails, type PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { readSaleInCommit } from "../sale/saleInCommit";
import { settleSale } from "../sale/saleRules";
import { loadLocalSavedCarts, saveLocalSavedCarts } from "../storage/localSavedCarts";
import { createTestShell } from "../testing/posShell";
import { showDeviceSavedCarts } from "./knownSavedCarts";
import { getSavedCartTotal } from "./savedCart";
import { findLoadedSavedCart, listReceivedCarts, listSavedCarts, listSentCarts } from "./savedCartLists";

const { session, cloud } = await openTestShop();
const { catalogClient } = await import("../../core/backend/backendClients");
const { saveCartAsSavedCart } = await import("./saveCartAsSavedCart");
const { sendCartToCashier } = await import("./sendCartToCashier");
const { isCartSourceGone } = await import("../commit/inCloud/cartSources");
const { loadSavedCartIntoCart } = await import("./loadSavedCart");
const { deleteSavedCart, dropSentCart } = await import("./deleteSavedCart");
const { refreshCloudSavedCarts } = await import("./refreshSavedCarts");
const { recordOnlineSale } = await import("../commit/inCloud/recordOnlineSale");
const { buildDiscountRequest } = await import("../cart/discounts/sendDiscountRequest");
const { loadApprovedDiscountRequest } = await import("../history/loadApprovedDiscountRequest");

const STORE = session.storeId;
const soap: InventoryProduct = { id: "soap", storeId: STORE, name: "Jabón", price: 10_000, cost: 6_000, stock: 5 };
const soapLine: CartLine = { id: "soap", productId: "soap", name: "Jabón", price: 9_000, cost: 6_000, quantity: 2 };
const ana = { id: "ana", name: "Ana Ruiz", phone: "300", document: "1", email: "ana@correo.co", city: "Cali" };
const cashier: TeamProfile = { id: "caja", storeId: STORE, name: "Caja 1", role: "sales" };
const seller: TeamProfile = { id: "laura", storeId: STORE, name: "Laura", role: "seller" };
const asSeller = { selectedProfile: seller, sellerMode: true };

const approved = { id: "r1", status: "approved", cartItems: [soapLine] } as Partial<DiscountRequest> as DiscountRequest;

const listCloudCarts = () => cloud((store) => store.list("saved_carts").map(([, cart]) => cart));
const changeNetwork = (isOnline: boolean) => vi.spyOn(navigator, "onLine", "get").mockReturnValue(isOnline);

beforeEach(() => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(async () => {
  vi.restoreAllMocks();
  localStorage.clear();
  await cloud((store) => {
    for (const [id] of store.list("saved_carts")) store.delete("saved_carts", id);
  });
});

/** A device of its own has to begin with an empty storage. */
function openTill(state: Partial<PosSaleState> = {}, settings: Partial<PosSettings> = {}) {
  const notices: string[] = [];
  const identity = { mark: `m${Math.random()}`, orderNumber: "", startedAt: "" };
  const sale = createPosSaleStore({ cart: [soapLine], identity, ...state });
  const shell = createStore(() =>
    createTestShell({
      data: { activeInventory: [soap], activeCustomers: [ana], discountRequests: [approved] },
      settings: { activeStoreId: STORE, shippingOwnerUid: session.ownerUid, selectedProfile: cashier, ...settings },
      actions: { showNotification: (text) => notices.push(text) },
    }),
  );
  const stores = { sale, shell };
  showDeviceSavedCarts(stores);
  const list = (select: typeof listSavedCarts) => select(sale.getState(), shell.getState().settings);
  return { ...stores, stores, notices, list };
}

test("a cart that was put aside comes back as it was, on another device too", async () => {
  const agreed: Partial<PosSaleState> = {
    // She became a customer with the store's form: the cart is no answer to it.
    selectedCustomer: { ...ana, publicFormId: "f1" },
    paymentMethod: "Fiado",
    discountPercent: 15,
    loadedDiscountRequestId: "r1",
    extraProfitAmount: 500,
    cartCampaignDecision: "skip",
    orderNote: "Sin bolsa",
    hasShipping: true,
    shippingAmount: "8000",
    fiadoDetails: { ...emptyCreditDetails, downPayment: "5.000" },
  };
  const first = openTill({ ...agreed, savedCartName: "Pedido De Ana" });
  expect(await saveCartAsSavedCart(first.stores)).toBe(true);
  expect(first.notices).toEqual(["Pedido guardado y sincronizado para actualizarlo en otros dispositivos"]);
  expect(first.sale.getState()).toMatchObject({ cart: [], savedCartName: "", isProcessing: false });

  localStorage.clear();
  const second = openTill({ cart: [] });
  await refreshCloudSavedCarts(second.stores);
  const [saved] = second.list(listSavedCarts);
  expect(saved).toMatchObject({ name: "Pedido De Ana", customerName: "Ana Ruiz", profileName: "Caja 1" });
  const onClearBackdatedSaleDate = vi.fn();
  second.shell.setState(({ actions }) => ({ actions: { ...actions, onClearBackdatedSaleDate } }));
  if (saved) loadSavedCartIntoCart(second.stores, saved);
  expect(onClearBackdatedSaleDate).not.toHaveBeenCalled();
  const loaded = {
    selectedCustomer: ana,
    loadedSavedCartId: saved?.id,
    loadedCatalogOrder: null,
    isCreditApplied: true,
  };
  expect(second.sale.getState()).toMatchObject({ ...agreed, ...loaded });
  expect(second.sale.getState().cart).toMatchObject([{ productId: "soap", price: 9_000, quantity: 2 }]);
});

test("a cart whose texts are something else takes nobody's list down", async () => {
  const [wrong, sentToCashier] = [{ toString: "" }, true];
  const texts = { name: wrong, customerName: wrong, profileName: wrong, sentByProfileName: wrong, updatedAt: wrong };
  await cloud((store) => {
    for (const id of ["c1", "c2"])
      store.set("saved_carts", id, { storeId: STORE, sentToCashier, cartItems: [null, { price: wrong }], ...texts });
  });
  const till = openTill();
  await refreshCloudSavedCarts(till.stores);
  const carts = till.list(listReceivedCarts);
  expect(carts).toMatchObject([{ name: "", customerName: "", profileName: "", sentByProfileName: "" }, { name: "" }]);
  expect(carts.map(getSavedCartTotal)).toEqual([0, 0]);
});

test("without a network a cart is put aside at once, and saved again under its name", async () => {
  changeNetwork(false);
  const till = openTill({}, { isOnline: false });
  expect(await saveCartAsSavedCart(till.stores)).toBe(true);
  expect(till.notices).toEqual(["Pedido guardado localmente. No se pudo sincronizar entre dispositivos."]);
  const [saved] = till.list(listSavedCarts);
  expect(saved?.name).toMatch(/^Pedido \d/);
  if (saved) loadSavedCartIntoCart(till.stores, saved);

  changeNetwork(true);
  till.sale.setState({ orderNote: "Con bolsa", savedCartName: "Otro" });
  expect(await saveCartAsSavedCart(till.stores, { updateLoadedSavedCart: true })).toBe(true);
  expect(till.notices.at(-1)).toBe("Pedido guardado actualizado bajo el mismo nombre.");
  const { id, name, date } = saved ?? {};
  expect(await listCloudCarts()).toMatchObject([{ id, name, date, orderNote: "Con bolsa" }]);
  expect(loadLocalSavedCarts(STORE)).toMatchObject([{ id, cloudSynced: true }]);

  till.sale.setState({ cart: [soapLine], loadedSavedCartId: "local-saved-cart-gone" });
  expect(await saveCartAsSavedCart(till.stores, { updateLoadedSavedCart: true })).toBe(false);
  expect(till.notices.at(-1)).toMatch(/^El pedido guardado original ya no esta disponible/);
});

test("a cart that neither the cloud nor the device can keep stays where it is", async () => {
  changeNetwork(false);
  const till = openTill();
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  expect(await saveCartAsSavedCart(till.stores)).toBe(false);
  expect(till.notices).toEqual(["No se pudo guardar el pedido"]);
  expect(till.sale.getState()).toMatchObject({ cart: [{ name: "Jabón" }], isProcessing: false });
  expect(till.list(listSavedCarts)).toEqual([]);
});

test("a sale that the cloud hasn't answered keeps its place in the cart", async () => {
  const till = openTill();
  await saveCartAsSavedCart(till.stores);
  const identity = { mark: "m", orderNumber: "QV-1", startedAt: "1", isUnanswered: true };
  till.sale.setState({ cart: [{ ...soapLine, quantity: 5 }], identity });
  const [saved] = till.list(listSavedCarts);
  if (saved) loadSavedCartIntoCart(till.stores, saved);
  expect(till.notices.at(-1)).toMatch(/^La nube no respondió/);
  expect(till.sale.getState()).toMatchObject({ cart: [{ quantity: 5 }], identity });
});

test("no cart that only this device has makes room for another", async () => {
  const carts = Array.from({ length: 120 }, (_, index) => ({ id: `local-saved-cart-${index}`, storeId: STORE }));
  saveLocalSavedCarts(STORE, carts);
  const till = openTill();
  expect(await saveCartAsSavedCart(till.stores)).toBe(false);
  expect(till.notices).toEqual([expect.stringMatching(/^Ya hay 120 pedidos guardados solo en este dispositivo/)]);
  expect(loadLocalSavedCarts(STORE)).toHaveLength(120);
});

test("the instalments that were agreed on stand when the cart is taken up again", async () => {
  const fiadoDetails = { ...emptyCreditDetails, installments: "3", installmentValue: "5.000" };
  const till = openTill({ selectedCustomer: ana, paymentMethod: "Fiado", fiadoDetails });
  await saveCartAsSavedCart(till.stores);
  let settled = till.sale.getState();
  till.sale.subscribe((state) => {
    const next = settleSale(state, settled, till.shell.getState());
    settled = next;
    if (!shallow(next, state)) till.sale.setState(next);
  });
  const [saved] = till.list(listSavedCarts);
  if (saved) loadSavedCartIntoCart(till.stores, saved);
  expect(till.sale.getState().fiadoDetails).toEqual(fiadoDetails);
});

test("a cart that was charged elsewhere isn't charged again for having been changed here without a network", async () => {
  const till = openTill();
  await saveCartAsSavedCart(till.stores);
  const load = () => till.list(listSavedCarts).forEach((cart) => void loadSavedCartIntoCart(till.stores, cart));
  load();
  changeNetwork(false);
  await saveCartAsSavedCart(till.stores, { updateLoadedSavedCart: true });
  changeNetwork(true);
  await cloud((store) => store.delete("saved_carts", `${loadLocalSavedCarts(STORE)[0]?.id}`));
  await refreshCloudSavedCarts(till.stores);
  load();
  expect(till.sale.getState().cart).toHaveLength(1);
  expect(await isCartSourceGone({ sale: till.sale.getState(), shell: till.shell.getState() })).toBe(true);
});

test("the cashier reads the total that the seller told the customer", async () => {
  const told = { discountPercent: 10, hasShipping: true, shippingAmount: "8000" };
  const from = openTill({ selectedCustomer: ana, ...told }, asSeller);
  expect(await sendCartToCashier(from.stores)).toBe(true);
  const [sent] = from.list(listSentCarts);
  if (!sent) throw new Error("The cart isn't listed.");
  expect(getSavedCartTotal(sent)).toBe(24_200);
  const { total: _, ...older } = sent;
  expect(getSavedCartTotal(older)).toBe(16_200);
});

test.each([
  {
    what: "without a network",
    settings: { isOnline: false },
    says: "Conectate a internet para enviar este pedido a caja.",
  },
  {
    what: "by who is no seller",
    settings: { selectedProfile: cashier },
    says: "Esta accion solo aplica para perfiles Vendedor.",
  },
  {
    what: "with half a payment",
    state: { paymentMethod: "Mixto" },
    says: "Agrega al menos dos métodos de pago.",
  },
])("nothing is sent to the cashier $what", async ({ state, settings, says }) => {
  const till = openTill(state, { ...asSeller, ...settings });
  expect(await sendCartToCashier(till.stores)).toBe(false);
  expect(till.notices).toEqual([says]);
  expect(till.sale.getState().cart).toHaveLength(1);
  expect(await listCloudCarts()).toEqual([]);
});

test("a cart that was sent twice, since no answer came, is there once, and gone for everybody once it is charged", async () => {
  const from = openTill({ customerSearch: "Pedro" }, asSeller);
  changeNetwork(false);
  expect(await sendCartToCashier(from.stores)).toBe(false);
  expect(from.notices).toEqual(["No se pudo enviar el pedido a caja."]);
  changeNetwork(true);
  const { identity, cart, customerSearch } = from.sale.getState();
  expect(await sendCartToCashier(from.stores)).toBe(true);
  from.sale.setState({ identity, cart, customerSearch });
  await sendCartToCashier(from.stores);
  expect(from.list(listSentCarts)).toHaveLength(1);

  const sellersStorage = { ...localStorage };
  localStorage.clear();
  const to = openTill({ cart: [] });
  expect(to.list(listReceivedCarts)).toEqual([]);
  await refreshCloudSavedCarts(to.stores);
  expect(to.notices).toEqual(["Pedidos actualizados (1, recibidos 1)"]);
  expect(to.list(listReceivedCarts)).toMatchObject([{ name: "Enviado a caja - Pedro", sentByProfileName: "Laura" }]);
  expect(to.list(listSavedCarts)).toEqual([]);

  Object.assign(localStorage, sellersStorage);
  await cloud((store) => store.delete("saved_carts", `local-saved-cart-${identity?.mark}`));
  await refreshCloudSavedCarts(from.stores);
  expect(from.list(listSentCarts)).toEqual([]);
});

test("a cart that was charged elsewhere isn't put aside again, and can be as a new one", async () => {
  const cashier = openTill();
  await saveCartAsSavedCart(cashier.stores);
  cashier.list(listSavedCarts).forEach((cart) => void loadSavedCartIntoCart(cashier.stores, cart));
  const seller = openTill({ identity: { mark: "m", orderNumber: "", startedAt: "1" } }, asSeller);
  const { identity, cart } = seller.sale.getState();
  await sendCartToCashier(seller.stores);
  // She hasn't heard that it has arrived.
  seller.sale.setState({ identity, cart });
  await cloud((store) => {
    for (const [id] of store.list("saved_carts")) store.delete("saved_carts", id);
  });

  expect(await saveCartAsSavedCart(cashier.stores, { updateLoadedSavedCart: true })).toBe(false);
  expect(await sendCartToCashier(seller.stores)).toBe(false);
  for (const { notices } of [cashier, seller]) {
    expect(notices.at(-1)).toMatch(/^Este pedido ya se cobró o se eliminó en otro dispositivo/);
  }
  expect(await listCloudCarts()).toEqual([]);
  expect(await saveCartAsSavedCart(cashier.stores)).toBe(true);
  expect(await sendCartToCashier(seller.stores)).toBe(true);
  expect(await listCloudCarts()).toHaveLength(2);
});

test.each([true, false])(
  "what a colleague has put into a saved cart is neither written over nor left out of the sale; here with a network: %s",
  async (isOnline) => {
    const shelf = openTill();
    await saveCartAsSavedCart(shelf.stores);
    const load = (till: typeof shelf) =>
      till.list(listSavedCarts).forEach((cart) => void loadSavedCartIntoCart(till.stores, cart));
    const add = (till: typeof shelf, name: string) =>
      till.sale.setState(({ cart }) => ({ cart: [...cart, { ...soapLine, id: name, productId: name, name }] }));
    const update = (till: typeof shelf) => saveCartAsSavedCart(till.stores, { updateLoadedSavedCart: true });
    const shelfStorage = { ...localStorage };
    localStorage.clear();
    const counter = openTill({ cart: [] });
    await refreshCloudSavedCarts(counter.stores);
    load(counter);
    add(counter, "Collar");
    expect(await update(counter)).toBe(true);

    localStorage.clear();
    Object.assign(localStorage, shelfStorage);
    load(shelf);
    add(shelf, "Arena");
    if (!isOnline) {
      changeNetwork(false);
      expect(await update(shelf)).toBe(true);
      changeNetwork(true);
      await refreshCloudSavedCarts(shelf.stores);
      load(shelf);
    }
    expect(
      await recordOnlineSale(shelf.stores, readSaleInCommit(shelf.sale.getState(), shelf.shell.getState())),
    ).toBeUndefined();
    expect(shelf.notices.at(-1)).toMatch(/^Este pedido cambió en otro dispositivo/);
    expect(await update(shelf)).toBe(false);
    expect(shelf.notices.at(-1)).toMatch(/^Este pedido cambió en otro dispositivo/);
    expect(shelf.sale.getState().cart).toMatchObject([{ name: "Jabón" }, { name: "Arena" }]);

    shelf.sale.setState({ cart: [] });
    load(shelf);
    add(shelf, "Arena");
    expect(await update(shelf)).toBe(true);
    expect(await listCloudCarts()).toMatchObject([
      { cartItems: [{ name: "Jabón" }, { name: "Collar" }, { name: "Arena" }] },
    ]);
    load(shelf);
    expect(await update(shelf)).toBe(true);
  },
);

test("what was put into a saved cart while its discount was being decided isn't left out of the sale", async () => {
  const till = openTill();
  await saveCartAsSavedCart(till.stores);
  for (const cart of till.list(listSavedCarts)) loadSavedCartIntoCart(till.stores, cart);
  const request = buildDiscountRequest(till.sale.getState(), till.shell.getState());
  await cloud((store) => {
    store.set("discount_requests", request.id, { ...request });
    for (const [id] of store.list("saved_carts")) store.update("saved_carts", id, { updatedAt: "2030-01-01" });
  });
  loadApprovedDiscountRequest(till.stores, { ...request, status: "approved", approvedDiscount: 15 });
  await recordOnlineSale(till.stores, readSaleInCommit(till.sale.getState(), till.shell.getState()));
  expect(till.notices.at(-1)).toMatch(/^Este pedido cambió en otro dispositivo/);
});

test("a draft whose ticket is in the kitchen is gone, unless a colleague has put more into it", async () => {
  for (const isChanged of [true, false]) {
    const till = openTill();
    await saveCartAsSavedCart(till.stores);
    for (const cart of till.list(listSavedCarts)) loadSavedCartIntoCart(till.stores, cart);
    await cloud((store) => {
      const [[id] = [""]] = store.list("saved_carts");
      if (isChanged) store.update("saved_carts", id, { updatedAt: "2030-01-01" });
    });
    await dropSentCart(till.stores, till.sale.getState());
    expect(till.notices.some((notice) => notice.includes("sigue guardado"))).toBe(isChanged);
    expect(till.list(listSavedCarts)).toHaveLength(isChanged ? 1 : 0);
    expect(await listCloudCarts()).toHaveLength(isChanged ? 1 : 0);
    await cloud((store) => store.list("saved_carts").forEach(([id]) => void store.delete("saved_carts", id)));
    localStorage.clear();
  }
});

test("a saved cart isn't deleted before somebody has seen what a colleague has put into it", async () => {
  const till = openTill();
  await saveCartAsSavedCart(till.stores);
  const deleteIt = async () => {
    for (const cart of till.list(listSavedCarts)) await deleteSavedCart(till.stores, cart);
  };
  await cloud((store) => {
    for (const [id] of store.list("saved_carts")) {
      store.update("saved_carts", id, { cartItems: [{ ...soapLine, quantity: 9 }], updatedAt: "2030-01-01" });
    }
  });
  for (const cart of till.list(listSavedCarts)) loadSavedCartIntoCart(till.stores, cart);
  const { loadedSavedCartId } = till.sale.getState();
  await deleteIt();
  expect(till.notices.at(-1)).toBe("Este pedido cambió en otro dispositivo. Revísalo antes de eliminarlo.");
  expect(till.sale.getState()).toMatchObject({ loadedSavedCartId, cart: [{ quantity: 2 }] });
  expect(till.list(listSavedCarts)).toMatchObject([{ cartItems: [{ quantity: 9 }] }]);
  await deleteIt();
  expect(till.notices.at(-1)).toBe("Pedido guardado eliminado");
  expect(till.sale.getState().loadedSavedCartId).toBe("");
  expect(await listCloudCarts()).toEqual([]);
});

test("the cloud's answer drops what was charged elsewhere, and keeps what it never had", async () => {
  const cart = { storeId: STORE, profileId: "caja", cartItems: [soapLine] };
  const old = { ...cart, name: "antes", updatedAt: "2026-01-01" };
  const newer = { ...cart, name: "después", updatedAt: "2026-01-02" };
  saveLocalSavedCarts(STORE, [
    { ...old, id: "local-saved-cart-charged", cloudSynced: true },
    { ...old, id: "local-saved-cart-mine", date: "3" },
    { ...old, id: "local-saved-cart-changed", date: "2", cloudSynced: true },
    // Its saving arrived, and the answer was lost.
    { ...old, id: "local-saved-cart-unanswered", date: "1" },
  ] as never[]);
  const inCloud = {
    "local-saved-cart-changed": { ...newer, date: "2" },
    "local-saved-cart-unanswered": { ...old, date: "1" },
    "local-saved-cart-sold": newer,
    deleted: { ...newer, status: "deleted" },
    empty: { ...newer, cartItems: [] },
  };
  await cloud((store) => {
    for (const [id, fields] of Object.entries(inCloud)) store.set("saved_carts", id, { id, ...fields } as never);
  });
  // Charged here without a network.
  const cleanup = { savedCartId: "local-saved-cart-sold" };
  await enqueueOutboxOperation({ storeId: STORE, entityType: "sale", operationType: "create", payload: { cleanup } });

  const till = openTill({ loadedSavedCartId: "local-saved-cart-mine" });
  await refreshCloudSavedCarts(till.stores);
  expect(till.list(listSavedCarts).map(({ id, name }) => `${id} ${name}`)).toEqual([
    "local-saved-cart-mine antes",
    "local-saved-cart-changed después",
    "local-saved-cart-unanswered antes",
  ]);
  expect(loadLocalSavedCarts(STORE).map(({ cloudSynced = false }) => cloudSynced)).toEqual([false, true, true]);
  expect(findLoadedSavedCart(till.sale.getState(), till.shell.getState().settings)?.name).toBe("antes");
});

test("opening an order takes nothing from it, though its quote has expired: a colleague may have asked for a new one", async () => {
  const quotedAt = new Date(Date.now() - 25 * 3_600_000).toISOString();
  const shippingQuoteSnapshot = { provider: "99envios", quotedAt, amount: 9_000 };
  const till = openTill({ selectedCustomer: ana, hasShipping: true, shippingAmount: "9000", shippingQuoteSnapshot });
  await saveCartAsSavedCart(till.stores);
  const shipping = { enabled: true, amount: 12_000, city: "Cali" };
  await cloud((store) => {
    for (const [id] of store.list("saved_carts")) {
      store.update("saved_carts", id, { shipping, updatedAt: "2030-01-01" });
    }
  });
  // Whoever opens it next has to know as well that its parcel needs a new price.
  for (const _time of ["first", "second"]) {
    for (const cart of till.list(listSavedCarts)) loadSavedCartIntoCart(till.stores, cart);
    expect(till.notices.at(-1)).toMatch(/^La cotizacion de envio tenia mas de 24 horas/);
    expect(till.sale.getState()).toMatchObject({ hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null });
  }
  await recordOnlineSale(till.stores, readSaleInCommit(till.sale.getState(), till.shell.getState()));
  expect(till.notices.at(-1)).toMatch(/^Este pedido cambió en otro dispositivo/);
  expect(await listCloudCarts()).toMatchObject([{ shipping }]);
});

test("a buyer's order is put aside once its reserved stock is free, and leaves the inbox; one that may be paid stays", async () => {
  const order = {
    id: "o1",
    storeId: STORE,
    customerName: "Eva",
    inventoryReservationState: "reserved",
    createdAt: "1",
    shipping: { enabled: true, amount: 9_000 },
  };
  const till = openTill({ loadedCatalogOrderId: "o1", loadedCatalogOrder: order });
  const resolve = vi.spyOn(catalogClient, "resolveOrderReservation").mockRejectedValueOnce(new Error("no"));
  expect(await saveCartAsSavedCart(till.stores)).toBe(false);
  expect(loadLocalSavedCarts(STORE)).toEqual([]);

  resolve.mockResolvedValue(undefined);
  expect(await saveCartAsSavedCart(till.stores)).toBe(true);
  expect(resolve).toHaveBeenLastCalledWith(expect.objectContaining({ orderId: "o1", action: "release" }));
  const operations = await listOutboxOperations({ storeId: STORE });
  expect(operations.find(({ entityId }) => entityId === "o1")?.payload).toMatchObject({
    kind: "public-catalog-inbox-consume",
    deleteOrderIds: [],
    reservedOrderIds: [],
    savedCartId: expect.stringMatching(/^local-saved-cart-/),
  });
  const [saved] = till.list(listSavedCarts);
  if (saved) loadSavedCartIntoCart(till.stores, saved);
  expect(till.sale.getState()).toMatchObject({
    loadedCatalogOrderId: "o1",
    // A store that sends its other sales free still charges what this buyer has agreed to.
    loadedCatalogOrder: { shipping: order.shipping },
    selectedCustomer: { name: "Eva", isCatalogOrderCustomerDraft: true },
  });

  const transfer = { source: "catalog_payment_transfer", paymentStatus: "awaiting_manual_transfer" };
  const paid = { ...order, ...transfer, catalogPayment: { sessionId: "t1" } };
  resolve.mockClear();
  expect(await saveCartAsSavedCart(openTill({ loadedCatalogOrderId: "o1", loadedCatalogOrder: paid }).stores)).toBe(
    false,
  );
  expect(resolve).not.toHaveBeenCalled();
});

test("a deleted cart goes here at once, and whoever deletes it hears when others still have it", async () => {
  const till = openTill();
  await saveCartAsSavedCart(till.stores);
  const [saved] = till.list(listSavedCarts);
  if (!saved) throw new Error("nothing was saved");
  loadSavedCartIntoCart(till.stores, saved);
  changeNetwork(false);
  await deleteSavedCart(till.stores, saved);
  expect(till.notices.at(-1)).toMatch(/^Pedido guardado eliminado solo en este dispositivo/);
  expect(till.list(listSavedCarts)).toEqual([]);
  // It lies in the cart alone now: whoever brings in another is asked first.
  expect(till.sale.getState()).toMatchObject({ loadedSavedCartId: "", cartAsLoaded: null, cart: [{}] });
  changeNetwork(true);
  await deleteSavedCart(till.stores, saved);
  expect(till.notices.at(-1)).toBe("Pedido guardado eliminado");
  expect(await listCloudCarts()).toEqual([]);
});
