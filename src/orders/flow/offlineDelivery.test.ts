/*
 * Checks what a delivery made without a network leaves on the device, and that the cloud later
 * takes it. The outbox and the local database are the real ones, running on an in-memory IndexedDB
 * that all tests share. The tests for s1 stop at the local records and the queue. The last one
 * works in s2 and runs the outbox, so its counts leave out the delivery that s1 still has queued.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { buildSaleFingerprint } from "../../core/rules/cloudValues";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import { openTestShop } from "../../local-first/testing/openTestShop";

/**
 * Static imports would run before this await, so the modules below are imported dynamically, once
 * the shop is open.
 */
const { session, cloud } = await openTestShop();
const { runOutboxSync } = await import("../../local-first/outboxRunner");
const { joinOutboxHandlers } = await import("../../local-first/sync/outboxHandlerTable");
const { posOutboxHandlers } = await import("../../pos/sync/posOutboxHandlers");
const { orderDeliveryOutboxHandlers } = await import("../sync/orderDeliverySync");
const { createOfflineDelivery } = await import("./offlineDelivery");

const show = vi.fn();
const voidedSale = { id: "v3", storeId: "s1", status: "canceled" };
const queueOfflineDelivery = createOfflineDelivery({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show, sendRestored: async () => false }),
  // With no orders listed, the order that is handed in serves as the base for the delivered one.
  getRecords: () => ({ orders: [], sales: [voidedSale] }),
});

const deliver = (saleId: string) =>
  ({ status: "delivered", paymentStatus: "paid", deliveredAt: "2026-03-05", saleId, updatedAt: "2026-03-05" }) as const;
/**
 * Queueing only requires a fingerprint that isn't empty, so any text will do here.
 */
const delivery = {
  order: { id: "o1", storeId: "s1", status: "pending_delivery", localFirst: { createdAtLocal: "2026-03-05" } },
  sale: { id: "o1-sale", total: 20_000 },
  deliveredOrderPatch: deliver("o1-sale"),
  baseFingerprint: "as it was",
};

test("an order is delivered once, in one commit with what the cloud has to learn", async () => {
  const first = await queueOfflineDelivery(delivery);
  const localFirst = { pendingSync: true, operation: "delivery", clientMutationId: first.clientMutationId };
  // createdAtLocal comes from the order handed in: marking it as waiting adds to localFirst and
  // keeps what was there.
  const order = { status: "delivered", saleId: "o1-sale", localFirst: { ...localFirst, createdAtLocal: "2026-03-05" } };
  // The sale was handed in without a store and gets that of its order.
  const sale = { storeId: "s1", total: 20_000, clientMutationId: first.clientMutationId, localFirst };
  expect(first).toMatchObject({ queued: true, order, sale });
  for (const name of ["orders", "ordersPending"] as const) {
    expect(await getLocalDbRecord(name, "o1")).toMatchObject(order);
  }
  expect(await getLocalDbRecord("salesPending", "o1-sale")).toMatchObject(sale);
  // This has to come before the second delivery, which shows the kept records again and would make
  // four calls.
  expect(show.mock.calls).toMatchObject([
    ["orders", order],
    ["sales", sale],
  ]);

  // The queued operation wins over the new one: its id and records come back, and the other sale
  // is never stored.
  const again = await queueOfflineDelivery({ ...delivery, sale: { id: "another-sale", total: 1 } });
  expect(again).toEqual({ ...first, queued: false });
  expect(await getLocalDbRecord("sales", "another-sale")).toBeNull();
  expect(await listQueuedChanges("s1")).toHaveLength(1);
});

test.each([{ order: { id: "", storeId: "s1" } }, { baseFingerprint: "" }])("%o delivers nothing", async (missing) => {
  await expect(queueOfflineDelivery({ ...delivery, ...missing })).rejects.toThrow("Entrega local invalida.");
});

test("an order isn't delivered once its sale was voided", async () => {
  // The sale is found through the order's saleId, so the delivery is refused even though it brings
  // no sale itself.
  const order = { id: "o3", storeId: "s1", status: "pending_delivery", saleId: voidedSale.id };
  await expect(queueOfflineDelivery({ ...delivery, order, sale: null })).rejects.toThrow("esta anulada");
  expect(await getLocalDbRecord("ordersPending", "o3")).toBeNull();
});

test("an order that was made and delivered without a network reaches the cloud delivered, with its sale", async () => {
  const items = [{ id: "coffee", name: "Café", price: 10_000, quantity: 2, note: undefined }];
  const order = { id: "o2", storeId: "s2", status: "pending_delivery", total: 20_000, items, customerSnapshot: null };
  const change = { clientMutationId: "o2", storeId: "s2", entityType: "order", operationType: "create" } as const;
  // The order's creation is queued before its delivery, which needs the order to exist in the
  // cloud.
  await enqueueOutboxOperation({ ...change, entityId: "o2", payload: { order, itemsToSell: [], inventoryPlan: [] } }, [
    { storeName: "orders", record: order },
  ]);
  const sale = { id: "o2-sale", total: 20_000 };
  const deliveredOrderPatch = deliver(sale.id);
  await queueOfflineDelivery({ order, sale, deliveredOrderPatch, baseFingerprint: buildSaleFingerprint(order) });

  const handlers = joinOutboxHandlers([posOutboxHandlers, orderDeliveryOutboxHandlers], { ...session, storeId: "s2" });
  // Two synced changes: the creation and the delivery. No conflict means that the fingerprint of
  // the device's copy, with its undefined note, still fits the order the cloud received.
  expect(await runOutboxSync({ storeId: "s2", handlers })).toMatchObject({ synced: 2, failed: 0, conflicts: 0 });
  expect(await cloud((store) => store.get("orders", "o2"))).toMatchObject({ status: "delivered", saleId: sale.id });
  expect(await cloud((store) => store.get("sales", "o2-sale"))).toMatchObject({ total: 20_000, storeId: "s2" });
  expect(await getLocalDbRecord("ordersPending", "o2")).toBeNull();
});
