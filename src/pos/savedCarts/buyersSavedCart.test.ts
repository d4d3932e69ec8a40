/*
 * Follows a buyer's catalogue order from the moment it is placed, through a saved cart, to its
 * sale or deletion. The tests run the real saving, selling and outbox code against a test backend
 * and an in-memory IndexedDB. Each begins with putOrderAside, acts on the device's stores, passes
 * the queued changes on with sendChanges, and then uses askForStatus to read what the buyer would
 * see. They share one shop, so each order needs an id of its own.
 */
import "fake-indexeddb/auto";
import { afterEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { placeCatalogOrder } from "../../../backend/catalogCheckout/catalogOrders";
import { hashTrackingToken } from "../../../backend/catalogCheckout/checkoutSessions";
import { accountDataPath, PlainDocuments } from "../../../backend/plainDocuments";
import type { TrackedOrder } from "../../catalog/storefront/tracking/trackedOrder";
import { isOpenBuyerOrder } from "../../core/rules/orderState";
import type { TeamProfile } from "../../core/rules/profiles";
import type { StoreRow } from "../../core/rules/storeRow";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { putLocalDbRecord } from "../../local-first/localDatabase";
import { deleteOutboxOperation, listOutboxOperations } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { listSavedCarts } from "./savedCartLists";

const { backend, session } = await openTestShop();
const { ownerUid, storeId } = session;
/**
 * These modules are imported dynamically because static imports would be evaluated before the test
 * shop is open.
 */
const { catalogClient } = await import("../../core/backend/backendClients");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { catalogOutboxHandlers } = await import("../../sales/inbox/catalogInboxCloseSync");
const { posOutboxHandlers } = await import("../sync/posOutboxHandlers");
const { loadCatalogOrderIntoCart } = await import("../inbox/loadCatalogOrder");
const { processSale } = await import("../commit/processSale");
const { saveCartAsSavedCart } = await import("./saveCartAsSavedCart");
const { loadSavedCartIntoCart } = await import("./loadSavedCart");
const { deleteSavedCart } = await import("./deleteSavedCart");

setAccountDataOwner(ownerUid);
// Undoes the spy on navigator.onLine, so that a case that went offline doesn't decide the network
// of the next test.
afterEach(() => vi.restoreAllMocks());

const ORDERS = "public_catalog_orders";
/**
 * The order stores only a hash of this token, while askForStatus sends the token itself.
 */
const accessToken = "5e".repeat(32);
const owner: TeamProfile = { id: "ana", storeId, name: "Ana", role: "master", isOwner: true };
const soap: InventoryProduct = { id: "soap", storeId, name: "Jabón", price: 10_000, cost: 6_000, stock: 5 };
/**
 * Opens one draft of the database under two paths: the owner's account, and the root with the
 * public catalogue and its orders. Both views write to the same draft, so a single change can
 * cover both.
 */
const change = <Result>(use: (account: PlainDocuments, root: PlainDocuments) => Result) =>
  backend.database.change((draft) =>
    use(new PlainDocuments(draft, accountDataPath(ownerUid)), new PlainDocuments(draft, "")),
  );

/** Eva has ordered two bars of soap, to be paid at her door, and the cashier has put the order aside. */
async function putOrderAside(orderId: string) {
  // The tests share one local storage, and what an earlier one left there must not show up in this
  // one.
  localStorage.clear();
  await change((account, root) => {
    account.set("stores", storeId, { name: "Sol" });
    account.set("inventory", "soap", { ...soap });
    root.set("public_catalogs", "sol", { ownerUid, storeId });
    const payment = { sessionId: `session-${orderId}`, provider: "cashondelivery", paymentMethod: "" };
    const buyer = { name: "Eva Ruiz", phone: "3001234567", email: "eva@correo.co", document: "52990143" };
    const customer = { ...buyer, address: "Calle 9 # 3-21", city: "Cali" };
    const items = [{ id: "soap", productId: "soap", name: "Jabón", price: 10_000, quantity: 2 }];
    const sent = { orderId, orderNumber: "CAT-260305-AB1D", customer, items, shippingAmount: 8_000 };
    const trackingTokenHash = hashTrackingToken(accessToken);
    const purchase = { ownerUid, storeId, ...payment, ...sent, trackingTokenHash, deliveryMode: "shipping" as const };
    placeCatalogOrder({ root, account }, purchase, new Date().toISOString());
  });
  // The device's own copy once the order has taken its bars: 5 - 2 = 3. The shell below starts
  // with the same figure.
  await putLocalDbRecord("inventory", { ...soap, stock: 3 });
  const readEntry = () => change((_, root): StoreRow => ({ ...root.get(ORDERS, orderId), id: orderId }));
  const questions: ConfirmRequest[] = [];
  const sale = createPosSaleStore();
  const shell = createStore(() =>
    createTestShell({
      data: { activeInventory: [{ ...soap, stock: 3 }] },
      settings: { activeStoreId: storeId, shippingOwnerUid: ownerUid, selectedProfile: owner },
      actions: { setConfirmDialog: (question) => void questions.push(question) },
    }),
  );
  const stores = { sale, shell };
  // Switches the browser's flag and the shell's setting together, so that code sees the same
  // network whichever of them it reads.
  const setOnline = (isOnline: boolean) => {
    vi.spyOn(navigator, "onLine", "get").mockReturnValue(isOnline);
    shell.setState(({ settings }) => ({ settings: { ...settings, isOnline } }));
  };
  const readStock = () => change((account) => account.get("inventory", "soap")?.stock);
  loadCatalogOrderIntoCart(stores, await readEntry());
  expect(await saveCartAsSavedCart(stores)).toBe(true);
  await sendChanges();
  // With the changes sent, the order no longer counts as open, and its two bars are back in stock:
  // 3 + 2 = 5.
  expect(isOpenBuyerOrder(await readEntry())).toBe(false);
  expect(await readStock()).toBe(5);
  // Brings both copies on the device, in the shell and in the local database, to the backend's 5
  // bars before a test goes on.
  shell.setState(({ data }) => ({ data: { ...data, activeInventory: [soap] } }));
  await putLocalDbRecord("inventory", soap);
  const [savedCart = { id: "" }] = listSavedCarts(sale.getState(), shell.getState().settings);
  return { stores, savedCart, questions, setOnline, readStock };
}

/** What this device still has to tell the cloud. */
async function sendChanges(): Promise<void> {
  // Handlers are found by entity and operation type joined with a colon. Both sets are needed,
  // because the catalogue's handlers are kept apart from those of the point of sale.
  const handlers = { ...posOutboxHandlers, ...catalogOutboxHandlers };
  // Works through the operations one after another. Each is deleted only after its result was
  // checked, so a conflict fails the test while the operation is still queued.
  for (const operation of await listOutboxOperations({ storeId })) {
    const result = await handlers[`${operation.entityType}:${operation.operationType}`]?.(operation, session);
    expect(result).not.toHaveProperty("conflict");
    await deleteOutboxOperation(operation.clientMutationId);
  }
}

/** What Eva reads on her phone. */
async function askForStatus(orderId: string): Promise<string | undefined> {
  // The session id has to be built as in putOrderAside, or the reference wouldn't match the order.
  const references = [{ sessionId: `session-${orderId}`, accessToken }];
  const { orders = [] } = await catalogClient.orderTrackingRemembered<TrackedOrder>({ catalogId: "sol", references });
  return orders[0]?.statusLabel;
}

test.each([{ isOnline: true }, { isOnline: false }])(
  "a buyer follows an order that was put aside until it is sent, sold with a network: $isOnline",
  async ({ isOnline }) => {
    const orderId = `sold-${isOnline}`;
    const { stores, savedCart, setOnline } = await putOrderAside(orderId);
    expect(await askForStatus(orderId)).toBe("Por confirmar");
    loadSavedCartIntoCart(stores, savedCart);
    setOnline(isOnline);
    await processSale(stores);
    // The cart is emptied in both cases, so a sale without a network is finished for the cashier
    // too.
    expect(stores.sale.getState().cart).toEqual([]);
    // The network returns before anything is sent. In the offline case, this is the first time
    // that the sale can reach the backend.
    setOnline(true);
    await sendChanges();
    expect(await askForStatus(orderId)).toBe("En preparación");
    await change((account) => {
      // Finds the sale by the buyer's order id, so the last status also depends on the sale having
      // kept that link.
      const [[id] = [""]] = account.find("orders", { catalogOrderId: orderId });
      account.update("orders", id, { shippedAt: "2026-03-06" });
    });
    expect(await askForStatus(orderId)).toBe("Enviado");
  },
);

test("whoever deletes the saved cart of an order is asked first, and then its buyer reads that it is cancelled", async () => {
  const { stores, savedCart, questions, readStock } = await putOrderAside("deleted");
  await deleteSavedCart(stores, savedCart);
  expect(questions).toMatchObject([{ msg: "Eva Ruiz lo pidió en el catálogo, y leerá «Cancelado»." }]);
  // The cart is still listed here, because deleteSavedCart has only asked so far. The question's
  // action does the deleting.
  expect(listSavedCarts(stores.sale.getState(), stores.shell.getState().settings)).toHaveLength(1);
  await questions[0]?.action?.();
  await sendChanges();
  expect(listSavedCarts(stores.sale.getState(), stores.shell.getState().settings)).toEqual([]);
  expect(await askForStatus("deleted")).toBe("Cancelado");
  // The two bars came back when the order was put aside. Cancelling must not return them again,
  // which would make 7.
  expect(await readStock()).toBe(5);
});

test("an order that lies in another cart by now goes on when the first one is deleted", async () => {
  const { stores, savedCart, questions } = await putOrderAside("moved");
  loadSavedCartIntoCart(stores, savedCart);
  stores.sale.setState({ savedCartName: "Eva, con moño" });
  // Saving without updateLoadedSavedCart puts the order into a second cart, and the first one
  // still exists to be deleted.
  await saveCartAsSavedCart(stores);
  await deleteSavedCart(stores, savedCart);
  // Runs the action if a question was asked and goes on if none was, since only the buyer's status
  // matters here.
  await questions[0]?.action?.();
  await sendChanges();
  expect(await askForStatus("moved")).toBe("Por confirmar");
});

test("an order whose buyer's form was put to its saved cart goes on when that is sold", async () => {
  const { stores, savedCart } = await putOrderAside("form");
  loadSavedCartIntoCart(stores, savedCart);
  // The form has the buyer's details and no goods, so the soap in the cart can only come from the
  // saved order.
  const formAnswers = { name: "Eva Ruiz", phone: "3001234567", address: "Calle 9 # 3-21" };
  const form = { id: "answers", storeId, source: "public_customer_form", status: "form_pending", formAnswers };
  // Puts the form to the cart that is already loaded. The sale then has two origins, and the
  // buyer's order must not be lost to the later one.
  expect(loadCatalogOrderIntoCart(stores, form, { combineWithCurrentCart: true })).toBe(true);
  await processSale(stores);
  await sendChanges();
  expect(stores.sale.getState().cart).toEqual([]);
  // Any other status will do: it shows that the sale has moved the order on, although the form was
  // loaded last.
  expect(await askForStatus("form")).not.toBe("Por confirmar");
});
