import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation, enqueueOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { customOrderOutboxHandlers } = await import("./customOrderSync");

async function work(clientMutationId: string, statusId: string) {
  const customOrder = { enabled: true, statusId, localFirst: { pendingSync: true } };
  const localFirst = { pendingSync: true, status: "pending", clientMutationId };
  const change = { clientMutationId, storeId: "s1", entityType: "order", operationType: "update" } as const;
  const order = { id: "cake", storeId: "s1", total: 50_000, customOrder, localFirst };
  const writes = [{ storeName: "orders" as const, record: order }];
  const payload = { orderId: "cake", customOrder };
  return (await enqueueOutboxOperation({ ...change, entityId: "cake", payload }, writes)).operation;
}
const send = (operation: ReturnType<typeof createOutboxOperation>) =>
  customOrderOutboxHandlers["order:update"]?.(operation, session);

test("the work on an order follows it to the cloud, and a late change doesn't turn it back", async () => {
  const baking = await work("m1", "baking");
  await expect(send(baking)).rejects.toMatchObject({ code: "not-found" });
  await cloud((store) => store.set("orders", "cake", { storeId: "s1", total: 50_000, status: "pending" }));
  const done = await work("m2", "done");
  expect(await send(done)).toEqual({ summary: { orderId: "cake", customOrder: true } });
  await send(baking);
  const customOrder = { enabled: true, statusId: "done", localFirst: { pendingSync: false, status: "synced" } };
  expect(await cloud((store) => store.get("orders", "cake"))).toMatchObject({ status: "pending", customOrder });
  expect(await getLocalDbRecord("orders", "cake")).toMatchObject({ total: 50_000, customOrder });
});

test("a change without its work is an error", async () => {
  const operation = createOutboxOperation({ storeId: "s1", entityId: "cake", payload: {} });
  await expect(send(operation)).rejects.toThrow("custom-order-sync-payload-required");
});
