import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";
import {
  buildCashOnDeliveryEditForm,
  updateCashOnDeliveryEditLine,
} from "../../pos/commit/corrections/cashOnDeliveryEditForm";
import { createTestShell } from "../../pos/testing/posShell";
import { createDispatchedPolicy, TAKEN_BY_SALE } from "../../sales/records/inventoryDispatch";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { OrderRow } from "../list/orderRow";
import type { OrderDelivery, OrderDeliveryShell } from "./orderFlowShell";

vi.mock("../../core/backend/awaitedWrites", async (importOriginal) => {
  const { awaitCloudWrite } = await importOriginal<typeof import("../../core/backend/awaitedWrites")>();
  return { awaitCloudWrite: vi.fn(awaitCloudWrite) };
});

const { cloud, session } = await openTestShop();
const { awaitCloudWrite } = await import("../../core/backend/awaitedWrites");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { orderDeliveryOutboxHandlers } = await import("../sync/orderDeliverySync");
const { beginOrderEdit, saveCashOnDeliveryOrderEdit } = await import("../edit/saveOrderEdit");
const { cancelOrder } = await import("../cancellation/cancelOrder");
const { dispatchOrder } = await import("./dispatchOrder");
const { confirmOrderDelivery, deliverOrder } = await import("./deliverOrder");

setAccountDataOwner(session.ownerUid);

const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master" };
const soap: InventoryProduct = { id: "soap", storeId: "s1", name: "Jabón", price: 10_000, stock: 4 };
const items = [{ id: "soap", productId: "soap", name: "Jabón", price: 10_000, quantity: 3 }];
const parcel = {
  storeId: "s1",
  orderNumber: "QV-7",
  items,
  subtotal: 30_000,
  extraProfitAmount: 2_000,
  total: 40_000,
  shipping: { enabled: true, amount: 8_000, city: "Cali" },
  paymentMethod: "Contra entrega",
  saleId: "",
  customerId: "eva",
  customerName: "Eva",
  sellerId: "luis",
  sellerName: "Luis",
  updatedAt: "2026-03-05T10:00:00.000Z",
};
const toDispatch = {
  ...parcel,
  status: "pending_shipping",
  paymentStatus: "pending_delivery",
  inventoryDispatch: { policyVersion: 1, status: "pending_dispatch", stockApplied: false, createdAt: "2026-03-05" },
};
const onItsWay = { ...parcel, status: "pending_delivery", shippedAt: "2026-03-06" };

beforeEach(async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  await cloud((store) => {
    store.set("inventory", "soap", { ...soap });
    for (const [id] of store.list("sales")) store.delete("sales", id);
  });
  await putLocalDbRecord("inventory", soap);
});
afterEach(() => void vi.mocked(awaitCloudWrite).mockReset());

/** A device that shows the page of orders. */
function openPage({
  isOnline = true,
  ...actions
}: Partial<OrderDeliveryShell["actions"]> & { isOnline?: boolean } = {}) {
  const notices: string[] = [];
  const queued: OrderDelivery[] = [];
  const written: { collection: string; id: string }[] = [];
  const questions: ConfirmRequest[] = [];
  const refreshed: string[] = [];
  const shell = createTestShell({
    data: { activeInventory: [soap] },
    settings: { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, selectedProfile: ana, isOnline },
    actions: {
      showNotification: (text) => notices.push(text),
      onCloudRecordsWritten: (collection, records) => written.push(...records.map(({ id }) => ({ collection, id }))),
      onRefreshRecords: (collection) => refreshed.push(collection),
    },
  });
  const page: OrderDeliveryShell = {
    ...shell,
    actions: {
      ...shell.actions,
      setConfirmDialog: (question) => questions.push(question),
      onQueueOfflineDelivery: async (delivery) => queued.push(delivery),
      ...actions,
    },
  };
  return { page, notices, queued, written, questions, refreshed };
}

let orderCount = 0;
/** Puts an order into the cloud, and returns it as the device knows it. */
async function takeOrder(inCloud: Fields, onDevice: Fields = {}): Promise<Fields & { id: string }> {
  const id = `o${++orderCount}`;
  await cloud((store) => store.set("orders", id, inCloud));
  return { ...inCloud, ...onDevice, id };
}
const readOrder = ({ id }: { id: string }) => cloud((store) => store.get("orders", id));
const listSales = () => cloud((store) => store.list("sales").map(([id, sale]): Fields => ({ ...sale, id })));
const readStock = () => cloud((store) => store.get("inventory", "soap")?.stock);
const SENT = "Pedido enviado. El stock salio del inventario y queda pendiente en Contra Entrega.";

/** The cloud does what it is asked to, and its answer never comes. */
const losesAnswer = async (write: () => Promise<unknown>) => {
  await write();
  throw new Error("Tiempo de espera agotado");
};
const answers = (write: () => Promise<unknown>) => write();
const answerInTurn = (...turns: ((write: () => Promise<unknown>) => Promise<unknown>)[]) => {
  for (const answer of turns) vi.mocked(awaitCloudWrite).mockImplementationOnce(answer as typeof awaitCloudWrite);
};

test("what is paid at the door takes its stock along, once, also when its answer got lost", async () => {
  const order = await takeOrder(toDispatch);
  const { page, notices, refreshed } = openPage();
  answerInTurn(answers, losesAnswer);
  await dispatchOrder(order, page);
  expect(notices).toEqual([expect.stringMatching(/^La nube no respondió\./)]);
  await dispatchOrder(order, page);
  expect(notices.at(-1)).toBe(SENT);
  expect(refreshed).toContain("inventory");
  expect(await readStock()).toBe(1);
  const inventoryDispatch = {
    policyVersion: 1,
    status: "applied",
    stockApplied: true,
    source: "dispatch",
    createdAt: "2026-03-05",
    appliedByProfileId: "ana",
    appliedByProfileName: "Ana",
    inventoryPlan: [{ productId: "soap", before: { stock: 4 }, after: { stock: 1 } }],
  };
  expect(await readOrder(order)).toMatchObject({ status: "pending_delivery", inventoryDispatch });
});

test("of cakes that were still to be baked when they were ordered, an order notes what it takes along", async () => {
  const [line] = items;
  const cakes = { ...line, madeToOrder: true, backorderQuantity: 3 };
  const order = await takeOrder({ ...toDispatch, items: [cakes] });
  await dispatchOrder(order, openPage().page);
  expect(await readStock()).toBe(1);
  expect(await readOrder(order)).toMatchObject({ items: [{ ...cakes, backorderQuantity: 0 }] });
});

test("the device's own stock follows what an order took in the cloud", async () => {
  const order = await takeOrder({ ...toDispatch, items: [{ ...items[0], quantity: 2 }] });
  const { page, written } = openPage();
  await dispatchOrder(order, page);
  expect(await readStock()).toBe(2);
  expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 2 });
  expect(written).toEqual([{ collection: "orders", id: order.id }]);
});

test("an order is paid at the door also after another way to pay was chosen, and it was sent off like a paid one", async () => {
  const sent = { paymentMethod: "Efectivo", status: "shipped", shippedAt: "2026-03-06" };
  const order = await takeOrder({ ...toDispatch, ...sent });
  const { page } = openPage();
  await dispatchOrder(order, page);
  expect(await readStock()).toBe(1);
  await deliverOrder({ ...order, status: "pending_delivery" }, page);
  const [sale] = await listSales();
  expect(sale).toMatchObject({ total: 40_000, deliveredFromOrderId: order.id });
  expect(await readOrder(order)).toMatchObject({ status: "delivered", paymentStatus: "paid", saleId: sale?.id });
});

test("an order that is changed on its way notes what it holds, and gives just that back", async () => {
  const { page } = openPage();
  const { id } = await takeOrder(toDispatch);
  const readEntry = async () => new OrderRow("order", { ...(await readOrder({ id })), id }).entry;
  await dispatchOrder(await readEntry(), page);
  const sent = await readEntry();
  const draft = buildCashOnDeliveryEditForm(sent);
  const edit = beginOrderEdit(sent, { ...draft, items: updateCashOnDeliveryEditLine(draft.items, 0, { quantity: 2 }) });
  expect(await saveCashOnDeliveryOrderEdit(createTestShell(page), edit)).toBe(true);
  expect(await readStock()).toBe(2);
  const held = { inventoryPlan: [{ productId: "soap", before: { stock: 4 }, after: { stock: 2 } }] };
  expect(await readOrder({ id })).toMatchObject({ inventoryDispatch: held });
  const request = { entry: await readEntry(), reason: "Se mudó", isGuideVoidedByHand: false };
  expect(await cancelOrder(createTestShell(page), request)).toBe(true);
  expect(await readStock()).toBe(4);
});

test("a parcel that was charged a second ago leaves as soon as the cloud has its order", async () => {
  const { page, notices } = openPage();
  const charged = { ...toDispatch, inventoryDispatch: createDispatchedPolicy({ source: TAKEN_BY_SALE }) };
  const order = { ...charged, id: "just-charged" };
  await dispatchOrder(order, page, () => cloud((store) => store.set("orders", order.id, charged)));
  expect(notices).toEqual([SENT]);
  expect(await readOrder(order)).toMatchObject({ status: "pending_delivery" });
  expect(await readStock()).toBe(4);
});

test("two devices that dispatch an order at once take its stock once", async () => {
  const order = await takeOrder(toDispatch);
  const [first, second] = [openPage(), openPage()];
  await Promise.all([dispatchOrder(order, first.page), dispatchOrder(order, second.page)]);
  expect(await readStock()).toBe(1);
  expect([...first.notices, ...second.notices]).toContain(SENT);
  expect(await readOrder(order)).toMatchObject({ status: "pending_delivery" });
});

test.each([
  {
    what: "took its stock when it was made only says so",
    stored: { ...toDispatch, inventoryDispatch: null },
    sent: {
      status: "pending_delivery",
      inventoryDispatch: { status: "applied_legacy", source: "legacy_order_creation", inventoryPlan: [] },
    },
    notice: SENT,
  },
  {
    what: "a buyer had reserved keeps its reservation and the day on which it left",
    stored: {
      ...toDispatch,
      shippedAt: "2026-03-06",
      inventoryDispatch: { policyVersion: 1, status: "dispatched", stockApplied: true },
    },
    sent: { status: "pending_delivery", shippedAt: "2026-03-06", inventoryDispatch: { status: "dispatched" } },
    notice: SENT,
  },
  {
    what: "is paid is only marked",
    stored: { ...toDispatch, paymentMethod: "Transferencia", paymentStatus: "paid" },
    sent: { status: "shipped", inventoryDispatch: { status: "pending_dispatch" } },
    notice: "Pedido marcado como enviado",
  },
])("an order that $what", async ({ stored, sent, notice }) => {
  const order = await takeOrder(stored);
  const { page, notices } = openPage();
  await dispatchOrder(order, page);
  expect(notices).toEqual([notice]);
  expect(await readOrder(order)).toMatchObject(sent);
  expect(await readStock()).toBe(4);
});

test.each<{ what: string; inCloud: Fields | null; onDevice?: Fields; says: string }>([
  {
    what: "was cancelled on another device",
    inCloud: { status: "canceled" },
    says: "El pedido esta anulado y no se puede despachar.",
  },
  { what: "was delivered", inCloud: { status: "delivered" }, says: "El pedido ya fue entregado." },
  {
    what: "belongs to a sale that was voided",
    inCloud: { saleId: "void" },
    says: "El pedido esta anulado y no se puede despachar.",
  },
  {
    what: "is to be paid at the door by now",
    inCloud: {},
    onDevice: { paymentMethod: "Transferencia", paymentStatus: "paid" },
    says: "El pedido cambió en otro dispositivo. Revísalo y vuelve a intentarlo.",
  },
  {
    what: "was paid meanwhile",
    inCloud: { paymentMethod: "Transferencia", paymentStatus: "paid" },
    says: "El pedido cambió en otro dispositivo. Revísalo y vuelve a intentarlo.",
  },
  { what: "is gone", inCloud: null, says: "El pedido ya no existe en la tienda sincronizada." },
  {
    what: "still waits for the cloud",
    inCloud: null,
    onDevice: { localFirst: { pendingSync: true, status: "pending" } },
    says: "El pedido todavía no se ha sincronizado. Espera un momento y vuelve a intentarlo.",
  },
  {
    what: "asks for more than the cloud has left",
    inCloud: { items: [{ ...items[0], quantity: 5 }] },
    says: "Jabón no tiene stock suficiente en inventario sincronizado (4 disponible, 5 solicitado).",
  },
  {
    what: "asks for a product that was deleted",
    inCloud: { items: [{ ...items[0], id: "gone", productId: "gone", name: "Vela" }] },
    says: "Vela ya no existe en el inventario sincronizado. Quorvi actualizo este dispositivo; revisa el pedido antes de guardar.",
  },
])("an order that $what isn't dispatched", async ({ inCloud, onDevice, says }) => {
  await cloud((store) => store.set("sales", "void", { storeId: "s1", status: "canceled" }));
  const stored = { ...toDispatch, ...inCloud };
  const order = await takeOrder(stored, { ...toDispatch, ...onDevice });
  if (!inCloud) await cloud((store) => store.delete("orders", order.id));
  const { page, notices, written } = openPage();
  await dispatchOrder(order, page);
  expect(notices).toEqual([says]);
  expect(written).toEqual([]);
  expect(await readOrder(order)).toEqual(inCloud ? stored : undefined);
  expect(await readStock()).toBe(4);
});

test("a cancellation while the order is on its way out stops it", async () => {
  const order = await takeOrder(toDispatch);
  const cancel = () => cloud((store) => store.update("orders", order.id, { status: "canceled" }));
  answerInTurn(answers, async (write) => cancel().then(write));
  const { page, notices } = openPage();
  await dispatchOrder(order, page);
  expect(notices).toEqual(["Este registro cambió en otro dispositivo. Actualiza y vuelve a intentarlo."]);
  expect(await readOrder(order)).toEqual({ ...toDispatch, status: "canceled" });
  expect(await readStock()).toBe(4);
});

test("without a network nothing that takes stock leaves the store", async () => {
  const { page, notices } = openPage({ isOnline: false });
  await dispatchOrder(await takeOrder(toDispatch), page);
  expect(notices).toEqual(["Conecta Quorvi para enviar el pedido y descontar el stock de forma segura."]);
});

test("an order paid at the door becomes a sale of who sold it when the buyer has it", async () => {
  const order = await takeOrder(onItsWay);
  const { page, notices, written, questions } = openPage();
  confirmOrderDelivery(order, page);
  expect(questions).toMatchObject([
    {
      title: "Completar entrega",
      msg: "Confirmar entrega del pedido QV-7. Esto registrará la contra entrega en finanzas.",
    },
  ]);
  await questions[0]?.action?.();
  expect(notices).toEqual(["Pedido QV-7 completado"]);
  const [sale, ...others] = await listSales();
  expect(others).toEqual([]);
  expect(sale).toMatchObject({
    storeId: "s1",
    shiftId: "contra_entrega",
    orderNumber: "QV-7",
    items,
    total: 40_000,
    subtotal: 30_000,
    extraProfitAmount: 2_000,
    paymentMethod: "Contra entrega",
    sellerId: "luis",
    profileId: "luis",
    sellerName: "Luis",
    profileNameSnapshot: "Luis",
    deliveredFromOrderId: order.id,
    discountAmount: 0,
    createdAt: expect.any(String),
    updatedAt: expect.any(String),
    date: expect.any(String),
  });
  expect(await readOrder(order)).toMatchObject({ status: "delivered", paymentStatus: "paid", saleId: sale?.id });
  expect(written).toEqual([
    { collection: "sales", id: sale?.id },
    { collection: "orders", id: order.id },
  ]);
  expect(await readStock()).toBe(4);
});

const customOrder = { enabled: true, statusId: "done" };
const advance = { enabled: true, amount: 10_000, remainingAmount: 30_000 };
test.each([
  { what: "that has its sale", stored: { saleId: "v1" }, title: "Completar entrega" },
  {
    what: "whose parcel was paid before",
    stored: { saleId: "v1", status: "shipped", shippedAt: "2026-03-06", paymentMethod: "Nequi", paymentStatus: "paid" },
    title: "Completar entrega",
  },
  {
    what: "that its buyer has paid and comes for",
    stored: {
      source: "catalog_payment",
      paymentStatus: "paid",
      deliveryMode: "pickup",
      paymentMethod: "",
      catalogPayment: { status: "approved", provider: "card" },
    },
    title: "Confirmar entrega en tienda",
  },
  {
    what: "whose money was counted as it was paid",
    stored: {
      paymentStatus: "paid",
      customOrder,
      madeToOrderDownPayment: { ...advance, status: "paid", remainingAmount: 0 },
    },
    title: "Completar entrega",
  },
  {
    what: "whose rest was paid at the door",
    stored: { paymentStatus: "partial", customOrder, madeToOrderDownPayment: advance },
    title: "Completar entrega",
  },
  {
    what: "whose rest is still to be counted",
    stored: {
      paymentMethod: "Transferencia",
      paymentStatus: "partial",
      customOrder,
      madeToOrderDownPayment: advance,
    },
    title: "Completar entrega",
    paymentStatus: "partial",
  },
])("delivering an order $what makes no other", async ({ stored, title, paymentStatus = "paid" }) => {
  const order = await takeOrder({ ...onItsWay, ...stored });
  const { page, questions } = openPage();
  confirmOrderDelivery(order, page);
  expect(questions).toMatchObject([{ title }]);
  await deliverOrder(order, page);
  expect(await readOrder(order)).toMatchObject({ status: "delivered", saleId: order.saleId, paymentStatus });
  expect(await listSales()).toEqual([]);
});

test("what a buyer pays at the door is sold, though the order names a colleague's sale", async () => {
  await cloud((store) => store.set("sales", "colleague", { storeId: "s1", total: 500 }));
  const order = await takeOrder({ ...onItsWay, saleId: "colleague" });
  const { page, notices } = openPage();
  await deliverOrder(order, page);
  expect(notices).toEqual(["Pedido QV-7 completado"]);
  const [sale] = (await listSales()).filter(({ id }) => id !== "colleague");
  expect(sale).toMatchObject({ total: onItsWay.total, deliveredFromOrderId: order.id });
  expect(await readOrder(order)).toMatchObject({ status: "delivered", saleId: sale?.id });
});

test("two devices that deliver an order at once sell it once", async () => {
  const order = await takeOrder(onItsWay);
  const [first, second] = [openPage(), openPage()];
  await Promise.all([deliverOrder(order, first.page), deliverOrder(order, second.page)]);
  expect([...first.notices, ...second.notices].toSorted()).toEqual([
    "El pedido ya fue entregado.",
    "Pedido QV-7 completado",
  ]);
  const sales = await listSales();
  expect(sales).toHaveLength(1);
  expect(await readOrder(order)).toMatchObject({ saleId: sales[0]?.id });
});

test.each([
  { what: "cancelled", before: { status: "canceled" }, says: "El pedido esta anulado y no se puede entregar." },
  {
    what: "delivered",
    before: { status: "delivered", deliveredByProfileId: "luis", deliveredByProfileName: "Luis" },
    says: "Pedido QV-7: ya lo cobró Luis. Si recibiste $\u00a040.000, sobran en tu caja.",
  },
  { what: "cancelled a moment ago", meanwhile: "canceled", says: "El pedido esta anulado y no se puede entregar." },
])("an order that another device has $what isn't delivered", async ({ before, meanwhile, says }) => {
  const order = await takeOrder({ ...onItsWay, ...before }, onItsWay);
  const change = () => cloud((store) => store.update("orders", order.id, { status: meanwhile }));
  if (meanwhile) answerInTurn(answers, async (write) => change().then(write));
  const { page, notices, queued } = openPage();
  await deliverOrder(order, page);
  expect(notices).toEqual([says]);
  expect(queued).toEqual([]);
  expect(await readOrder(order)).toEqual({ ...onItsWay, ...(before ?? { status: meanwhile }) });
  expect(await listSales()).toEqual([]);
});

test("a delivery whose answer got lost goes on from the device, and is the same one", async () => {
  const order = await takeOrder(onItsWay);
  const { page, notices, queued } = openPage();
  answerInTurn(answers, losesAnswer);
  await deliverOrder(order, page);
  expect(notices).toEqual(["Pedido QV-7 completado localmente. La sincronización quedó en cola."]);
  const [delivery] = queued;
  const appliedOrder = { ...delivery?.order, ...delivery?.deliveredOrderPatch };
  const payload = { ...delivery, orderId: order.id, appliedOrder, appliedSale: delivery?.sale };
  const change = { storeId: "s1", entityType: "order", operationType: "deliver", entityId: order.id } as const;
  const operation = createOutboxOperation({ ...change, payload });
  const outcome = { summary: { orderId: order.id, saleId: delivery?.sale?.id, deduplicated: true } };
  expect(await orderDeliveryOutboxHandlers["order:deliver"]?.(operation, session)).toEqual(outcome);
  expect(await listSales()).toMatchObject([{ id: delivery?.sale?.id }]);
});

test.each([
  { where: "without a network", isOnline: false, says: "Se sincronizará al volver la conexión." },
  { where: "of an order that waits for the cloud itself", isOnline: true, says: "La sincronización quedó en cola." },
])("a delivery $where is kept on the device", async ({ isOnline, says }) => {
  const order = { ...onItsWay, id: "unsent", orderNumber: "", localFirst: { pendingSync: true, status: "pending" } };
  const { page, notices, queued } = openPage({ isOnline });
  await deliverOrder(order, page);
  expect(notices).toEqual([`Pedido  completado localmente. ${says}`]);
  const [{ sale, ...delivery } = {} as OrderDelivery] = queued;
  expect(delivery).toMatchObject({ order, deliveredOrderPatch: { status: "delivered", saleId: sale?.id } });
  expect(sale).toMatchObject({ orderNumber: expect.stringMatching(/^QV-\d{6}-/), updatedAt: expect.any(String) });
});

test("a device that can't keep a delivery says so", async () => {
  const onQueueOfflineDelivery = () => Promise.reject(new Error("La venta vinculada esta anulada o eliminada."));
  const { page, notices } = openPage({ isOnline: false, onQueueOfflineDelivery });
  await deliverOrder({ ...onItsWay, id: "o" }, page);
  expect(notices).toEqual(["La venta vinculada esta anulada o eliminada."]);
});
