import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { buildSaleFingerprint } from "../../core/rules/cloudValues";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation, enqueueOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { orderDeliveryOutboxHandlers } = await import("./orderDeliverySync");
const { takeOverFromCloud } = await import("../../pos/sync/overtakenOrders");
const send = (operation: ReturnType<typeof deliver>) =>
  orderDeliveryOutboxHandlers["order:deliver"]?.(operation, session);

const order = { storeId: "s1", status: "pending_delivery", total: 20_000, items: [{ id: "coffee", quantity: 2 }] };

/** What the device keeps when it hands an order over without a network. */
function deliver(id: string, changes: object = {}) {
  const clientMutationId = `delivery-${id}`;
  const localFirst = { pendingSync: true, status: "pending" as const, operation: "delivery", clientMutationId };
  const saleId = `${id}-sale`;
  const appliedOrder = { ...order, id, status: "delivered", saleId, deliveredAt: "2026-03-05", localFirst };
  const appliedSale = { id: saleId, storeId: "s1", total: 20_000, updatedAt: "2026-03-05", localFirst };
  const payload = { orderId: id, baseFingerprint: buildSaleFingerprint(order), appliedOrder, appliedSale, ...changes };
  const change = { clientMutationId, storeId: "s1", entityType: "order", operationType: "deliver" } as const;
  return createOutboxOperation({ ...change, entityId: id, payload });
}

test("a delivery reaches the order in the cloud with its sale, once", async () => {
  await cloud((store) => store.set("orders", "o1", { ...order, note: "Tocar dos veces" }));
  const operation = deliver("o1");
  await putLocalDbRecord("salesPending", operation.payload.appliedSale as object);
  const ids = { orderId: "o1", saleId: "o1-sale" };
  expect(await send(operation)).toEqual({ summary: { ...ids, deduplicated: false } });
  expect(session.noteCloudChange).toHaveBeenCalledWith(["orders", "sales"], "outbox-order-delivery");

  const delivered = { status: "delivered", paymentStatus: "paid", saleId: "o1-sale", deliveredAt: "2026-03-05" };
  expect(await cloud((store) => store.get("orders", "o1"))).toMatchObject({ ...delivered, note: "Tocar dos veces" });
  const sale = await cloud((store) => store.get("sales", "o1-sale"));
  expect(sale).toMatchObject({ clientMutationId: "delivery-o1", total: 20_000, localFirst: { status: "synced" } });
  expect(sale?.updatedAt).not.toBe("2026-03-05");

  expect(await send(operation)).toEqual({ summary: { ...ids, deduplicated: true } });
  const onDevice = { localFirst: { pendingSync: false, status: "synced" } };
  expect(await getLocalDbRecord("orders", "o1")).toMatchObject({ ...delivered, ...onDevice });
  expect(await getLocalDbRecord("sales", "o1-sale")).toMatchObject({ updatedAt: sale?.updatedAt, ...onDevice });
  expect(await getLocalDbRecord("salesPending", "o1-sale")).toBeNull();
});

test("whoever has the work that they ordered has paid its rest too, unless they were to pay the store", async () => {
  const advance = {
    enabled: true,
    status: "pending_balance",
    amount: 5_000,
    paidAmount: 8_000,
    remainingAmount: 12_000,
  };
  const work = {
    ...order,
    paymentStatus: "partial",
    paidAmount: 8_000,
    pendingAccountingAmount: 12_000,
    madeToOrderDownPayment: advance,
    customOrder: { enabled: true, statusId: "payment_pending", isCompleted: false, note: "Sin azúcar" },
  };
  const owed = { ...work, paymentMethod: "Transferencia" };
  for (const [id, sent] of Object.entries({ collected: { ...work, paymentMethod: "Contra entrega" }, owed })) {
    await cloud((store) => store.set("orders", id, sent));
    await send(deliver(id, { baseFingerprint: buildSaleFingerprint(sent), appliedSale: null }));
  }
  expect(await cloud((store) => store.get("orders", "collected"))).toMatchObject({
    paymentStatus: "paid",
    // The rest is with the carrier.
    paidAmount: 8_000,
    pendingAccountingAmount: 0,
    madeToOrderDownPayment: { status: "paid", paidAmount: 8_000, remainingAmount: 0, balancePaidAt: "2026-03-05" },
    customOrder: { isCompleted: true, completedAt: "2026-03-05", note: "Sin azúcar" },
  });
  expect(await cloud((store) => store.get("orders", "owed"))).toMatchObject({ ...owed, status: "delivered" });
});

test("what was paid at the door before the books were closed, and arrives after that, is still to be counted", async () => {
  const atDoor = { ...order, paymentMethod: "Contra entrega" };
  const paidBefore = { ...order, paymentMethod: "Transferencia", paymentStatus: "paid" };
  const closedAt = "2026-03-06T00:00:00.000Z";
  await cloud((store) => {
    store.set("stores", "s1", { financesClosedAt: closedAt });
    store.set("orders", "late", atDoor);
    store.set("orders", "counted", paidBefore);
  });
  await send(deliver("late", { baseFingerprint: buildSaleFingerprint(atDoor) }));
  await send(deliver("counted", { baseFingerprint: buildSaleFingerprint(paidBefore), appliedSale: null }));
  const orders = await cloud((store) => ["late", "counted"].map((id) => store.get("orders", id) ?? {}));
  expect(orders.map((delivered) => isInClosedBooks(delivered, closedAt))).toEqual([false, true]);
  await cloud((store) => store.delete("stores", "s1"));
});

test.each([
  { what: "is gone", inCloud: undefined, error: "remote-order-missing" },
  { what: "was voided", inCloud: { status: "anulada" }, error: "remote-order-canceled" },
  { what: "went back to the shop", inCloud: { status: "pending" }, error: "remote-order-status-changed" },
  { what: "costs more", inCloud: { total: 25_000 }, error: "remote-order-content-changed" },
  {
    what: "was delivered with another sale",
    inCloud: { status: "entregado", saleId: "other" },
    error: "remote-delivery-sale-mismatch",
  },
])("an order that $what meanwhile waits for a person", async ({ inCloud, error }) => {
  if (inCloud) await cloud((store) => store.set("orders", error, { ...order, ...inCloud }));
  expect(await send(deliver(error))).toMatchObject({ conflict: true, error });
  expect(await cloud((store) => store.get("sales", `${error}-sale`))).toBeUndefined();
  const onDevice = { status: "delivered", localFirst: { status: "conflict", conflictReason: error } };
  expect(await getLocalDbRecord("orders", error)).toMatchObject(onDevice);
});

test("whoever has read that finds the order as it is in the cloud, without a sale, and can hand it over anew", async () => {
  await cloud((store) => store.set("orders", "o8", { ...order, total: 25_000 }));
  const operation = deliver("o8");
  const { appliedSale, appliedOrder } = operation.payload as Record<string, object>;
  await enqueueOutboxOperation(operation, [
    { storeName: "orders", record: appliedOrder ?? {} },
    { storeName: "sales", record: appliedSale ?? {} },
  ]);
  await send(operation);
  const taken = await takeOverFromCloud(operation, session.ownerUid);
  expect(taken).toMatchObject([{ id: "o8", record: { status: "pending_delivery" } }, { id: "o8-sale" }]);
  expect(await getLocalDbRecord("orders", "o8")).toMatchObject({ status: "pending_delivery", total: 25_000 });
  for (const place of ["ordersPending", "salesPending", "sales"] as const) {
    expect(await getLocalDbRecord(place, place === "ordersPending" ? "o8" : "o8-sale")).toBeNull();
  }
  expect((await enqueueOutboxOperation({ ...operation, clientMutationId: "again" })).deduplicated).toBe(false);
});

test.each([
  { what: "a voided sale isn't paid by it", id: "o5", status: "canceled", changes: { appliedSale: null } },
  { what: "a voided sale isn't sold anew", id: "o6", status: "canceled", changes: {} },
  { what: "a sale isn't sold twice", id: "o7", changes: {}, error: "remote-delivery-sale-mismatch" },
])("delivering the order of $what", async ({ id, status, changes, error = "remote-order-canceled" }) => {
  const sold = { ...order, saleId: `${id}-paid` };
  await cloud((store) => {
    store.set("orders", id, sold);
    store.set("sales", sold.saleId, { storeId: "s1", total: 20_000, ...(status && { status }) });
  });
  const delivery = deliver(id, { baseFingerprint: buildSaleFingerprint(sold), ...changes });
  expect(await send(delivery)).toMatchObject({ conflict: true, error });
  expect(await cloud((store) => store.get("orders", id))).toEqual(sold);
  expect(await cloud((store) => store.get("sales", `${id}-sale`))).toBeUndefined();
});

test("another sale under the same id stays as it is", async () => {
  await cloud((store) => {
    store.set("orders", "o2", order);
    store.set("sales", "o2-sale", { storeId: "s1", total: 1, clientMutationId: "another" });
  });
  expect(await send(deliver("o2"))).toMatchObject({ error: "remote-sale-id-in-use" });
  expect(await cloud((store) => store.get("sales", "o2-sale"))).toMatchObject({ total: 1 });
  expect(await cloud((store) => store.get("orders", "o2"))).toMatchObject({ status: "pending_delivery" });
});

test("a delivery waits while its order is on its way, and can't do without its parts", async () => {
  const change = { storeId: "s1", entityType: "order", operationType: "create", entityId: "o3" } as const;
  await enqueueOutboxOperation({ ...change, payload: { order: { id: "o3" } } });
  await expect(send(deliver("o3"))).rejects.toThrow("earlier-change-pending");
  expect(await send(deliver("o4", { baseFingerprint: "" }))).toMatchObject({ error: "order-delivery-payload-invalid" });
});
