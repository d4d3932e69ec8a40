/*
 * Checks deletion from the inbox, from the user's choice to the cloud, against a test backend and
 * a fake IndexedDB. `openInbox` builds the two stores and gathers what the user is told or asked.
 * Without a network, a deletion hides the rows on this device and leaves an operation in the
 * outbox, which `sendOutbox` then hands to its handler; `change` prepares and reads the cloud. The
 * tests share one shop and one outbox, so they use different order ids or count from what already
 * waits.
 */
import type { StoreRow } from "../../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { afterEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { placeCatalogOrder } from "../../../../backend/catalogCheckout/catalogOrders";
import { accountDataPath, PlainDocuments } from "../../../../backend/plainDocuments";
import { listOutboxOperations } from "../../../local-first/outbox";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import { createPosSaleStore, type PosSaleState } from "../../sale/posSaleState";
import { loadDeletedCatalogOrders } from "../../storage/deletedCatalogOrders";
import { createTestShell } from "../../testing/posShell";
import { listInboxRows } from "../inboxRows";

/**
 * Static imports are evaluated before any statement here, so the modules below are loaded with
 * `import()` once the shop is open.
 */
const { backend, session } = await openTestShop();
const { ownerUid } = session;
const { catalogClient } = await import("../../../core/backend/backendClients");
const { catalogOutboxHandlers } = await import("../../../sales/inbox/catalogInboxCloseSync");
const { deleteAllInboxOrders, deleteInboxOrder, listDeletableOrders } = await import("./deleteInboxOrders");
const { countCancelledBuyers } = await import("./inboxDeletion");

const ORDERS = "public_catalog_orders";
const FORMS = "public_customer_forms";
/**
 * Gives `use` two views of one draft: the whole database, and the part below the owner's account.
 * Its result is handed back, so the tests also read the cloud this way.
 */
const change = <Result>(use: (root: PlainDocuments, account: PlainDocuments) => Result) =>
  backend.database.change((draft) =>
    use(new PlainDocuments(draft, ""), new PlainDocuments(draft, accountDataPath(ownerUid))),
  );
const place = { ownerUid, storeId: "s1" };
const buyer = { customerSnapshot: { name: "Eva Ruiz", phone: "3001234567" } };
/**
 * Forms made here share name and phone and so count as one person's. `minute` sets the arrival, 1
 * being 10:01 UTC, which decides which form is the newer one.
 */
const form = (id: string, minute: number): StoreRow => ({
  id,
  ...place,
  ...buyer,
  status: "form_pending",
  source: "public_customer_form",
  publicFormId: `form-${id}`,
  createdAt: new Date(Date.UTC(2026, 0, 15, 10, minute)).toISOString(),
});

afterEach(() => vi.restoreAllMocks());

/** The inbox of a till that has heard of these. */
function openInbox(
  catalogOrders: StoreRow[],
  { isOnline = false, ...sold }: Partial<PosSaleState> & { isOnline?: boolean } = {},
) {
  // Empties localStorage but not the outbox, where operations of earlier tests may still wait.
  localStorage.clear();
  const notices: string[] = [];
  const questions: ConfirmRequest[] = [];
  const settings = { activeStoreId: "s1", shippingOwnerUid: ownerUid, isOnline };
  // What remains of the options without `isOnline` is state of the sale, such as a loaded order.
  const sale = createPosSaleStore(sold);
  const shell = createStore(() =>
    createTestShell({
      data: { catalogOrders },
      settings,
      actions: {
        // Messages and actions share one list, so a test can check the order in which they came.
        showNotification: (text) => notices.push(text),
        onCatalogOrderDeleted: (id) => notices.push(`hides ${id}`),
        onOpenOrders: () => notices.push("opens the operation"),
        setConfirmDialog: (question) => questions.push(question),
      },
    }),
  );
  const listRows = () => listInboxRows(shell.getState()).map(({ id }) => id);
  return { stores: { sale, shell }, notices, questions, listRows };
}

/** The line is back. */
async function sendOutbox(): Promise<void> {
  // Hands over what waits in the order in which it is listed. The loop itself takes nothing off
  // the outbox.
  for (const operation of await listOutboxOperations({ storeId: "s1" })) {
    await catalogOutboxHandlers["order:delete"]?.(operation, session);
  }
}

test("a transfer is turned down after a question; without a network it is gone here at once, and for its buyer as soon as the line is back", async () => {
  await change((root, account) => {
    account.set("stores", "s1", { name: "La Esquina" });
    account.set("inventory", "soap", { storeId: "s1", name: "Jabón", price: 5_000, stock: 5 });
    const payment = { sessionId: "transfer", provider: "transfer", paymentMethod: "Transferencia" };
    const items = [{ id: "soap", productId: "soap", name: "Jabón", price: 5_000, quantity: 2 }];
    const order = { orderId: "order", orderNumber: "QV-7", items, customer: { name: "Eva" }, deliveryMode: "pickup" };
    // In `order` the type of `deliveryMode` has widened to string. Written again in the call, it
    // keeps its literal type.
    placeCatalogOrder({ root, account }, { ...place, ...payment, ...order, deliveryMode: "pickup" }, "2026-01-15");
    // A form is in the cloud twice, as an inbox row and as the form itself, and its deletion has
    // to remove both.
    for (const sent of [form("first", 1), form("again", 2)]) {
      root.set(ORDERS, sent.id, sent);
      root.set(FORMS, `form-${sent.id}`, { ...place, status: "pending" });
    }
  });
  const readCloud = () =>
    change((root, account) => ({
      orders: Object.fromEntries(root.list(ORDERS).map(([id, { status }]) => [id, status])),
      forms: root.list(FORMS).length,
      stock: account.get("inventory", "soap")?.stock,
    }));
  const order: StoreRow = { id: "order", ...(await change((root) => root.get(ORDERS, "order"))) };
  const { stores, notices, questions, listRows } = openInbox([order, form("first", 1), form("again", 2)]);

  await deleteInboxOrder(stores, order, () => {});
  // Two soaps at 5.000 make the 10.000 of the question.
  expect(questions).toMatchObject([{ msg: expect.stringMatching(/^Eva paga \$\s10\.000 por transferencia\./) }]);
  // Until the question is answered nothing is hidden. Three entries show as two rows, because
  // "first" and "again" are one person's and the newer one stands for both.
  expect([notices, listRows()]).toEqual([[], ["again", "order"]]);
  // Confirms as the dialog's button would.
  await questions[0]?.action?.();
  await deleteInboxOrder(stores, form("again", 2), () => {});
  const done = "Pedido cancelado y retirado de la lista. Sincronizacion en cola.";
  // Deleting "again" hides "first" too; otherwise the earlier form would take its place in the
  // list.
  expect(notices).toEqual(["hides order", done, "hides again", "hides first", done]);
  expect(listRows()).toEqual([]);
  expect(loadDeletedCatalogOrders("s1").map(({ id }) => id)).toEqual(["again", "first", "order"]);
  // The cloud hasn't heard of it yet: both forms are there, and of 5 soaps 2 are still held, which
  // leaves 3.
  expect(await readCloud()).toMatchObject({ forms: 2, stock: 3 });

  await sendOutbox();
  // The order stays as a cancelled record and its 2 soaps return to stock, while the forms are
  // gone from both collections.
  expect(await readCloud()).toEqual({ orders: { order: "cancelled" }, forms: 0, stock: 5 });
});

test("a transfer that another till has confirmed meanwhile stays sold", async () => {
  await change((root, account) => {
    account.merge("inventory", "soap", { storeId: "s1", name: "Jabón", price: 5_000, stock: 5 });
    const payment = { sessionId: "paid", provider: "transfer", paymentMethod: "Transferencia" };
    const order = { orderId: "paid", orderNumber: "QV-8", items: [{ id: "soap", productId: "soap", quantity: 1 }] };
    const buyer = { customer: { name: "Eva" }, deliveryMode: "pickup" } as const;
    placeCatalogOrder({ root, account }, { ...place, ...payment, ...order, ...buyer }, "2026-01-16");
  });
  const order: StoreRow = { id: "paid", ...(await change((root) => root.get(ORDERS, "paid"))) };
  const { stores, questions } = openInbox([order]);
  // The order of the next steps matters: the deletion is queued first, the transfer is confirmed
  // in the cloud, and then the outdated request arrives. It must not cancel a paid order.
  await deleteInboxOrder(stores, order, () => {});
  await questions[0]?.action?.();
  await catalogClient.confirmTransfer({ ...place, sessionId: "paid" });
  await sendOutbox();
  expect(await change((root) => root.get(ORDERS, "paid"))).toMatchObject({ status: "processed" });
});

test("a buyer who sends the same form again after its deletion is heard again", async () => {
  const { stores } = openInbox([form("resent", 1)]);
  const countWaiting = async () => (await listOutboxOperations({ storeId: "s1" })).length;
  // Counted before the first deletion, since other tests may have left operations behind.
  const before = await countWaiting();
  await deleteInboxOrder(stores, form("resent", 1), () => {});
  await deleteInboxOrder(stores, form("resent", 1), () => {});
  // The second deletion of the same arrival adds no operation.
  expect(await countWaiting()).toBe(before + 1);
  const { shell } = stores;
  // The id is the same, but the form now arrives at 10:09 and not at 10:01. Deleted rows are
  // matched by id and arrival time, so this one is listed again.
  shell.setState(({ data }) => ({ data: { ...data, catalogOrders: [form("resent", 9)] } }));
  expect(listInboxRows(shell.getState())).toHaveLength(1);
  await deleteInboxOrder(stores, form("resent", 9), () => {});
  expect(await countWaiting()).toBe(before + 2);
});

test("what the kitchen cooks stays, and a cart loses the order that is turned down", async () => {
  const dish: StoreRow = { id: "dish", ...place, restaurantMode: true };
  const loaded: StoreRow = { id: "loaded", ...place, inventoryReservationState: "reserved" };
  const awaited = { source: "catalog_payment_transfer", paymentStatus: "awaiting_manual_transfer" };
  const transfer: StoreRow = { id: "transfer", ...place, ...awaited, catalogPayment: { sessionId: "t1" } };
  const { stores, notices } = openInbox([dish, loaded], { loadedCatalogOrderId: "loaded", loadedCatalogOrder: loaded });
  await deleteInboxOrder(stores, dish, () => notices.push("closes"));
  const refusal = "Los pedidos de restaurante no se eliminan desde la bandeja comercial.";
  // `splice(0)` also empties the list, so the later checks see just what comes after the refusal.
  expect(notices.splice(0)).toEqual(["closes", refusal, "opens the operation"]);
  const { settings } = stores.shell.getState();
  const listAll = (profile: object) =>
    listDeletableOrders([dish, transfer, loaded, form("answers", 1)], { ...settings, ...profile });
  // For the owner, the transfer and the loaded order count. Neither has a phone, so each is
  // counted by its id; the dish can't be deleted, and a form's sender is told of no cancellation.
  expect(countCancelledBuyers(listAll({ selectedProfile: { id: "ana", isOwner: true } }))).toBe(2);
  // Without the owner's profile the transfer drops out, which leaves the loaded order.
  expect(countCancelledBuyers(listAll({}))).toBe(1);
  // Whether a transfer has come, this profile may not say.
  await deleteAllInboxOrders(stores, [dish, transfer]);
  expect(notices).toEqual([]);
  await deleteAllInboxOrders(stores, [dish, transfer, loaded]);
  expect(notices).toEqual(["hides loaded", "Pedidos cancelados y retirados de la lista (1). Sincronizacion en cola."]);
  // The sale must let go of the order as well, or the cart would still be tied to one that was
  // cancelled.
  expect(stores.sale.getState()).toMatchObject({ loadedCatalogOrderId: "", loadedCatalogOrder: null });
});

// Both devices fail to store the operation. Offline, the cloud keeps its pending order and the
// message has to say so; online, the cancellation reaches the cloud without the outbox.
test.each([
  { isOnline: false, says: /^El pedido se oculto localmente, pero no se pudo guardar la sincronizacion\./, left: true },
  { isOnline: true, says: /^Pedido cancelado/, left: false },
])("a device that can't keep it (online: $isOnline) says what the cloud knows", async ({ isOnline, says, left }) => {
  vi.spyOn(console, "warn").mockReturnValue();
  await change((root) => root.set(ORDERS, "unkept", { ...place, status: "pending" }));
  const { stores, notices, listRows } = openInbox([{ id: "unkept", ...place }], { isOnline });
  // Makes each IndexedDB transaction fail, so the operation can't be put in the outbox.
  vi.spyOn(IDBDatabase.prototype, "transaction").mockImplementation(() => {
    throw new Error("no room");
  });
  await deleteInboxOrder(stores, { id: "unkept", ...place }, () => {});
  vi.restoreAllMocks();
  // Looks at the last message, as others may come before it.
  expect(notices.at(-1)).toMatch(says);
  expect(listRows()).toEqual([]);
  const stored = await change((root) => root.get(ORDERS, "unkept"));
  // A document that is gone would count as no longer pending, too.
  expect(stored?.status === "pending").toBe(left);
});
