import type { StoreRow } from "../../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { getLocalDbRecord, putLocalDbRecord } from "../../../local-first/localDatabase";
import { listOutboxOperations } from "../../../local-first/outbox";
import { setOutboxOperationStatus } from "../../../local-first/outboxStatus";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import { UNTIL_READ } from "../../../ui/feedback/notification";
import { createPosSaleStore } from "../../sale/posSaleState";
import type { PosData, PosSettings } from "../../sale/posShell";
import { createTestShell } from "../../testing/posShell";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../../core/backend/accountDataOwner");
const { reversalOutboxHandlers } = await import("../../sync/reversalSync");
const { requestSaleAdjustment } = await import("./adjustmentRequest");
const { cancelSale } = await import("./saleCancellation");
setAccountDataOwner(session.ownerUid);

const coffee = { id: "coffee", storeId: "s1", name: "Café", price: 12_000, stock: 3 };
const line = { id: "coffee", productId: "coffee", name: "Café", price: 12_000, quantity: 2 };
const typed = { id: "manual-1", name: "Empaque", price: 500, quantity: 1, manual: true };
let sale: StoreRow;
let saleNumber = 0;
beforeEach(async () => {
  const id = `v${++saleNumber}`;
  sale = { id, storeId: "s1", orderNumber: `QV-${id}`, total: 24_500, items: [line, typed], updatedAt: "10:00" };
  await cloud((store) => {
    store.set("inventory", "coffee", coffee);
    store.set("sales", id, { ...sale });
  });
  await putLocalDbRecord("inventory", coffee);
  await putLocalDbRecord("sales", sale);
});

function openTill(settings: Partial<PosSettings> = {}, data: Partial<PosData> = {}) {
  const actions = {
    showNotification: vi.fn(),
    onOpenOrders: vi.fn(),
    onCloudRecordsWritten: vi.fn(),
    onLocalInventoryPlanApplied: vi.fn(),
    onLocalSaleCreated: vi.fn(),
    onLocalOrderCreated: vi.fn(),
    onAuthorizationRequested: vi.fn(),
    onRecordNeededInCloud: vi.fn(async () => {}),
  };
  const ana = { id: "ana", storeId: "s1", name: "Ana", role: "sales" } as const;
  const account = { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, selectedProfile: ana };
  const known = { activeInventory: [coffee], allSales: [sale], ...data };
  const shell = createStore(() => createTestShell({ data: known, settings: { ...account, ...settings }, actions }));
  const stores = { sale: createPosSaleStore({ dialog: "today-transactions" }), shell };
  return { ...actions, stores, cancel: (reason = "Cobro duplicado") => cancelSale(stores, sale, reason) };
}

const inCloud = (collection: string, id: string) => cloud((store) => store.get(collection, id));
const listLogs = () => cloud((store) => store.list("authorization_logs").map(([, log]) => log));
const coffeeInCloud = async () => (await inCloud("inventory", "coffee"))?.stock;
async function sendWaitingVoids() {
  const operations = await listOutboxOperations();
  const waiting = operations.filter(({ entityId, status }) => entityId === sale.id && status !== "discarded");
  for (const operation of waiting) await reversalOutboxHandlers["sale:cancel"]?.(operation, session);
  return waiting;
}
const VOID = {
  status: "canceled",
  cancelReason: "Cobro duplicado",
  canceledByProfileId: "ana",
  canceledByRole: "sales",
};

test("with a network a void is in the cloud whole, and the store credit that ended with the sale goes on", async () => {
  await cloud((store) => {
    store.update("sales", sale.id, { layawayId: "c1" });
    store.set("layaways", "c1", { storeId: "s1", status: "paid" });
  });
  const till = openTill();
  expect(await till.cancel()).toBe(true);
  expect(till.showNotification).toHaveBeenLastCalledWith("Transacción anulada y stock restaurado");
  expect(await inCloud("sales", sale.id)).toMatchObject({ ...VOID, inventoryRollbackPlan: [{ productId: "coffee" }] });
  expect(await inCloud("layaways", "c1")).toMatchObject({ status: "active", reopenedBySaleCancelId: sale.id });
  expect(await coffeeInCloud()).toBe(5);
  expect(await getLocalDbRecord("inventory", "coffee")).toMatchObject({ stock: 5 });
  expect(till.onCloudRecordsWritten).toHaveBeenCalledWith("sales", [expect.objectContaining({ ...VOID, id: sale.id })]);
  const log = { type: "sale_cancellation", status: "completed", saleId: sale.id, reason: "Cobro duplicado" };
  expect(await listLogs()).toContainEqual(expect.objectContaining(log));
});

test.each([true, false])("the order of a voided sale ends with it; with a network: %s", async (isOnline) => {
  const order = { id: `${sale.id}-order`, storeId: "s1", saleId: sale.id, status: "pending_shipping", items: [line] };
  const orders = [{ ...order, customOrder: { enabled: true } }];
  await cloud((store) => store.set("orders", order.id, orders[0] ?? {}));
  await putLocalDbRecord("orders", order);
  const till = openTill({ isOnline }, { orders });
  expect(await till.cancel()).toBe(true);
  if (!isOnline) expect(await getLocalDbRecord("orders", order.id)).toMatchObject(VOID);
  await sendWaitingVoids();
  expect(await inCloud("orders", order.id)).toMatchObject({ ...VOID, customOrder: { statusId: "canceled" } });
  if (!isOnline)
    expect(await getLocalDbRecord("orders", order.id)).toMatchObject({ localFirst: { pendingSync: false } });
  expect(await coffeeInCloud()).toBe(5);
});

test.each([
  { what: "with a carrier's guide", fields: { shipping: { envios99: { provider: "99envios", guideNumber: "77" } } } },
  { what: "with an advance to give back", fields: { customOrder: { enabled: true }, paidAmount: 5_000 } },
  { what: "of store credit", fields: { layawayId: "c9" } },
  { what: "of another sale with its number", fields: { saleId: "another" } },
])("an order $what isn't ended by a void", async ({ fields }) => {
  const order = {
    id: `${sale.id}-order`,
    storeId: "s1",
    saleId: sale.id,
    orderNumber: sale.orderNumber,
    status: "pending",
  };
  await cloud((store) => store.set("orders", order.id, { ...order, ...fields }));
  // The device ends the order before it knows that.
  await putLocalDbRecord("orders", order);
  expect(await openTill({ isOnline: false }, { orders: [order] }).cancel()).toBe(true);
  expect(await getLocalDbRecord("orders", order.id)).toMatchObject(VOID);
  await sendWaitingVoids();
  expect(await inCloud("sales", sale.id)).toMatchObject(VOID);
  expect(await inCloud("orders", order.id)).toMatchObject({ status: "pending" });
  expect(await getLocalDbRecord("orders", order.id)).toMatchObject({ status: "pending" });
});

test.each([true, false])(
  "whoever voids a sale whose parcel has a guide hears that its order is still to be called off; with a network: %s",
  async (isOnline) => {
    const shipping = { envios99: { provider: "99envios", guideNumber: "77" } };
    const order = { id: `${sale.id}-order`, storeId: "s1", saleId: sale.id, status: "shipped", shipping };
    await cloud((store) => store.set("orders", order.id, order));
    const till = openTill({ isOnline }, { orders: [order] });
    expect(await till.cancel()).toBe(true);
    expect(till.showNotification).toHaveBeenLastCalledWith(
      expect.stringContaining("anúlalo también en Pedidos"),
      "warning",
      UNTIL_READ,
    );
    expect(await inCloud("orders", order.id)).toMatchObject({ status: "shipped" });
  },
);

test("whoever voids a sale that names a friend's parcel hears nothing of that", async () => {
  const shipping = { envios99: { provider: "99envios", guideNumber: "77" } };
  const order = { id: `${sale.id}-friend`, storeId: "s1", saleId: "another", status: "shipped", shipping };
  sale = { ...sale, orderId: order.id } as StoreRow;
  const till = openTill({}, { orders: [order] });
  expect(await till.cancel()).toBe(true);
  expect(till.showNotification).toHaveBeenLastCalledWith("Transacción anulada y stock restaurado");
});

test("two tills that void a sale at the same moment return its stock once, and the later one hears of it", async () => {
  const tills = [openTill(), openTill()];
  const outcomes = await Promise.all(tills.map((till, number) => till.cancel(`Error ${number}`)));
  expect(outcomes.toSorted()).toEqual([false, true]);
  const late = tills[outcomes.indexOf(false)];
  expect(late?.showNotification).toHaveBeenCalledExactlyOnceWith("Esta operación ya está anulada.", "error");
  expect(late?.onCloudRecordsWritten.mock.calls).toMatchObject([["sales", [{ id: sale.id, status: "canceled" }]]]);
  expect(await coffeeInCloud()).toBe(5);
});

test("without a network a void waits on the device, once, and the cloud follows", async () => {
  const till = openTill({ isOnline: false });
  expect(await till.cancel()).toBe(true);
  const text = "Transaccion anulada localmente. Pendiente de sincronizar.";
  expect(till.showNotification).toHaveBeenLastCalledWith(text);
  const clientMutationId = `reversal-s1-sale-${sale.id}-canceled`;
  const localFirst = { pendingSync: true, operation: "cancel", clientMutationId };
  expect(await getLocalDbRecord("sales", sale.id)).toMatchObject({ ...VOID, localFirst });
  expect(await getLocalDbRecord("inventory", "coffee")).toMatchObject({ stock: 5 });
  expect(await till.cancel()).toBe(false);
  expect(till.showNotification.mock.lastCall?.[0]).toMatch(/ya est[aá]/);

  const waiting = await sendWaitingVoids();
  expect(waiting).toMatchObject([{ type: "reversal", idempotencyKey: `s1:sale:cancel:${sale.id}:reversal:canceled` }]);
  expect(await coffeeInCloud()).toBe(5);
  expect(await getLocalDbRecord("sales", sale.id)).toMatchObject({ localFirst: { pendingSync: false } });
});

test("on a full device the sale stays, and the window with the reason can be closed", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const till = openTill();
  till.onRecordNeededInCloud.mockRejectedValue(new DOMException("Quota exceeded", "QuotaExceededError"));
  expect(await till.cancel()).toBe(false);
  expect(till.showNotification).toHaveBeenLastCalledWith("No se pudo anular la transacción", "error");
});

test.each([true, false])(
  "a void names the turn of whoever gives the money back; with a network: %s",
  async (isOnline) => {
    const shifts = [{ id: "of-ana", storeId: "s1", profileId: "ana", status: "open" }];
    expect(await openTill({ isOnline, cashierMode: true }, { shifts }).cancel()).toBe(true);
    await sendWaitingVoids();
    expect(await inCloud("sales", sale.id)).toMatchObject({ ...VOID, canceledShiftId: "of-ana" });
  },
);

test("a sale whose void somebody gave up can be voided again", async () => {
  const till = openTill({ isOnline: false });
  expect(await till.cancel()).toBe(true);
  await setOutboxOperationStatus(`reversal-s1-sale-${sale.id}-canceled`, "discarded");
  // The sale and its stock are again as the cloud has them.
  await putLocalDbRecord("sales", sale);
  await putLocalDbRecord("inventory", coffee);
  expect(await till.cancel()).toBe(true);
  await sendWaitingVoids();
  expect(await inCloud("sales", sale.id)).toMatchObject(VOID);
  expect(await coffeeInCloud()).toBe(5);
});

const shirt = { id: "shirt", storeId: "s1", name: "Camiseta", price: 30_000, stock: 1 };
async function sellShirt(variant: object = {}) {
  const variants = [{ id: "m", name: "M", stock: 1, ...variant }];
  sale = { ...sale, items: [{ ...shirt, productId: "shirt", variantId: "m", quantity: 1 }] };
  await cloud((store) => {
    store.set("inventory", "shirt", { ...shirt, variants });
    store.set("sales", sale.id, { ...sale });
  });
  await putLocalDbRecord("sales", sale);
  return { ...shirt, variants };
}
const shirtsInCloud = async () => (await inCloud("inventory", "shirt"))?.stock;

test.each([true, false])("large pictures keep nothing from being voided; with a network: %s", async (isOnline) => {
  // Until a photo is with the store's files, it stands in its product.
  const photo = `data:image/jpeg;base64,${"A".repeat(300_000)}`;
  const product = await sellShirt({ image: photo, images: [photo] });
  const till = openTill({ isOnline }, { activeInventory: [product] });
  expect(await till.cancel()).toBe(true);
  await sendWaitingVoids();
  expect((await inCloud("sales", sale.id))?.status).toBe("canceled");
  expect(await shirtsInCloud()).toBe(2);
});

test("goods that are new to the device come back too", async () => {
  await sellShirt();
  expect(await openTill().cancel()).toBe(true);
  expect(await shirtsInCloud()).toBe(2);
  const returned = { productId: "shirt", before: { stock: 1 }, after: { stock: 2 } };
  expect(await inCloud("sales", sale.id)).toMatchObject({ inventoryRollbackPlan: [returned] });
});

interface Refusal {
  what: string;
  reason?: string;
  fields?: object;
  isOnline?: boolean;
  text: string;
}

test.each<Refusal>([
  { what: "without a reason", reason: "  ", text: "La anulacion necesita justificacion." },
  { what: "void already", fields: { status: "canceled" }, text: "Esta operación ya está anulada." },
  {
    what: "whose delivery is still on its way to the cloud",
    fields: { localFirst: { pendingSync: true, operation: "delivery" } },
    text: "Esta operación todavía no está sincronizada. Primero sincroniza o revísala manualmente.",
  },
  {
    what: "a restaurant's",
    fields: { restaurantMode: true },
    text: "Esta cuenta debe anularse desde Operación para conservar su trazabilidad.",
  },
  {
    what: "paid through a gateway, without a network",
    fields: { payment: { provider: "MercadoPago" } },
    isOnline: false,
    text: "Esta operación tiene pago externo. Requiere revisión manual.",
  },
  {
    what: "of goods that nobody knows any more, without a network",
    fields: { items: [{ ...line, id: "tea", productId: "tea", name: "Té" }] },
    isOnline: false,
    text: "El stock no tiene un delta seguro para reversar offline.",
  },
])("a sale $what isn't voided", async ({ reason, fields, isOnline = true, text }) => {
  sale = { ...sale, ...fields };
  await putLocalDbRecord("sales", sale);
  const till = openTill({ isOnline });
  expect(await till.cancel(reason)).toBe(false);
  expect(till.showNotification).toHaveBeenCalledExactlyOnceWith(text, "error");
  expect(await coffeeInCloud()).toBe(3);
  expect(await getLocalDbRecord("inventory", "coffee")).toMatchObject({ stock: 3 });
  expect((await listOutboxOperations()).filter(({ entityId }) => entityId === sale.id)).toEqual([]);
});

test("a sale that an administrator deleted meanwhile says so", async () => {
  const till = openTill({}, { allSales: [] });
  expect(await till.cancel()).toBe(false);
  const text = "La venta vinculada esta anulada o eliminada.";
  expect(till.showNotification).toHaveBeenCalledExactlyOnceWith(text, "error");
});

test("an administrator is asked with an observation, and only with a network", async () => {
  const till = openTill();
  const ask = (observation: string) =>
    requestSaleAdjustment(till.stores, { id: "a1", transaction: sale, requestedAction: "delete", observation });
  expect(await ask(" ")).toBe(false);
  expect(till.showNotification).toHaveBeenLastCalledWith("Escribe una observación para el administrador", "error");
  expect(await ask(" Cobré dos veces ")).toBe(true);
  expect(till.showNotification).toHaveBeenLastCalledWith("Solicitud enviada al administrador");
  const request = { type: "sale_adjustment", status: "pending", saleId: sale.id, requestedAction: "delete" };
  expect(await inCloud("authorization_logs", "a1")).toMatchObject({ ...request, description: "Cobré dos veces" });
  expect(till.onAuthorizationRequested).toHaveBeenCalledOnce();

  const again = { id: "a2", transaction: sale, requestedAction: "edit", observation: "Otra vez" } as const;
  const approval = { requestedAction: "edit", status: "approved", approvedAt: new Date().toISOString() };
  for (const answer of [{}, approval]) {
    const log = { ...(await inCloud("authorization_logs", "a1")), ...answer };
    const asked = openTill({}, { authorizationLogs: [log] as never });
    expect(await requestSaleAdjustment(asked.stores, again)).toBe(false);
    expect(asked.showNotification).toHaveBeenLastCalledWith(expect.stringMatching(/^Ya p/), "warning");
  }
  expect(await inCloud("authorization_logs", "a2")).toBeUndefined();

  vi.stubGlobal("navigator", { onLine: false });
  expect(await ask("Otra vez")).toBe(false);
  expect(till.showNotification).toHaveBeenLastCalledWith("No se pudo enviar la solicitud", "error");
  vi.unstubAllGlobals();
});
