import "fake-indexeddb/auto";
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation, enqueueOutboxOperation } from "../../local-first/outbox";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { reversalOutboxHandlers } = await import("./reversalSync");
const { isOvertakenOrder, takeOverFromCloud } = await import("./overtakenOrders");
const { listStockNotes } = await import("./stockNotes");

const sold = [{ productId: "coffee", quantity: 2 }];

/** What the device queues when somebody voids two bags of coffee and a product that is deleted by then. */
function voiding(entityType: "sale" | "order", entityId: string, payload: object = {}): OutboxOperationInput {
  const canceledPatch = { status: "canceled", canceledAt: "10:00" };
  const clientMutationId = `reversal-${entityId}`;
  const localFirst = { pendingSync: true, status: "pending", clientMutationId };
  const returned = { before: { stock: 1 }, after: { stock: 3 } };
  return {
    clientMutationId,
    storeId: "s1",
    entityType,
    operationType: "cancel",
    entityId,
    payload: {
      entityType,
      entityId,
      canceledPatch,
      audit: { action: "void", reason: "Error" },
      canceledRecord: { id: entityId, storeId: "s1", total: 100, ...canceledPatch, localFirst },
      inventoryPlan: ["coffee", "gone"].map((productId) => ({ productId, ...returned })),
      ...payload,
    },
  };
}
const send = (change: OutboxOperationInput) =>
  reversalOutboxHandlers[`${change.entityType}:cancel` as "sale:cancel"]?.(createOutboxOperation(change), session);

const inCloud = (collection: string, id: string) => cloud((store) => store.get(collection, id));
const coffeeLeft = async () => (await inCloud("inventory", "coffee"))?.stock;
const listAudits = () => cloud((store) => store.list("authorization_logs").map(([, record]) => record));
beforeEach(() => cloud((store) => store.set("inventory", "coffee", { storeId: "s1", name: "Café", stock: 5 })));

test("a void gives the stock back once, also when its answer was lost", async () => {
  await cloud((store) => store.set("sales", "v1", { storeId: "s1", status: "completed", total: 100, items: sold }));
  const change = voiding("sale", "v1");
  await putLocalDbRecord("salesPending", { id: "v1", storeId: "s1" });
  const ids = { entityType: "sale", entityId: "v1" };
  expect(await send(change)).toEqual({ summary: { ...ids, inventoryDeltaCount: 1 } });
  expect(await send(change)).toEqual({ summary: { ...ids, deduplicated: true } });
  // The first try may have ended its order, and told nobody.
  const told = expect.arrayContaining(["sales", "orders", "layaways", "inventory"]);
  expect(session.noteCloudChange).toHaveBeenLastCalledWith(told, "outbox-reversal");
  expect(await coffeeLeft()).toBe(7);
  const voided = { status: "canceled", canceledAt: "10:00", offlineReversalPending: false, total: 100 };
  expect(await inCloud("sales", "v1")).toMatchObject({ ...voided, localFirst: { status: "synced" } });
  expect(await getLocalDbRecord("sales", "v1")).toMatchObject({ ...voided, localFirst: { status: "synced" } });
  expect(await getLocalDbRecord("salesPending", "v1")).toBeNull();
  expect(await listAudits()).toMatchObject([{ action: "void", status: "completed", clientMutationId: "reversal-v1" }]);
});

test("two tills that void the same sale at once give its stock back once", async () => {
  await cloud((store) => store.set("sales", "v5", { storeId: "s1", updatedAt: "2026-03-05T10:00:00Z", items: sold }));
  const ours = voiding("sale", "v5");
  const theirs = { ...ours, clientMutationId: "theirs", idempotencyKey: "theirs" };
  await Promise.allSettled([send(ours), send(theirs)]);
  expect(await send(ours)).toMatchObject({ summary: { deduplicated: true } });
  expect(await coffeeLeft()).toBe(7);
});

test("units of a variant that is gone aren't lost without a word", async () => {
  const items = [{ productId: "coffee", name: "Café", variantId: "light", variantName: "Claro", quantity: 2 }];
  await cloud((store) => {
    store.set("sales", "v4", { storeId: "s1", status: "completed", items });
    store.update("inventory", "coffee", { variants: [{ id: "dark", name: "Oscuro", stock: 5 }] });
  });
  const unreturnedStock = [{ productId: "coffee", name: "Café (Claro)", quantity: 2 }];
  expect(await send(voiding("sale", "v4"))).toMatchObject({ summary: { unreturnedStock } });
  expect(await inCloud("sales", "v4")).toMatchObject({ status: "canceled" });
  expect(await coffeeLeft()).toBe(5);
  expect(await listStockNotes("s1")).toMatchObject([{ unreturnedStock }]);
});

test("a void returns only what its sale took, also when the device voided it before that was known", async () => {
  const coffee = {
    productId: "coffee",
    quantity: 2,
    untakenStock: [{ productId: "coffee", name: "Café", quantity: 1 }],
  };
  const tea = { productId: "tea", quantity: 1, untakenStock: [{ productId: "tea", name: "Té", quantity: 1 }] };
  const cake = { productId: "cake", quantity: 3, madeToOrder: true, backorderQuantity: 2 };
  await cloud((store) => {
    store.set("sales", "v6", { storeId: "s1", items: [coffee, tea, cake] });
    store.set("inventory", "cake", { storeId: "s1", name: "Torta", madeToOrder: true, stock: 0 });
    // Deleted when it was sold, and back since.
    store.set("inventory", "tea", { storeId: "s1", name: "Té", stock: 4 });
  });
  await send(voiding("sale", "v6"));
  expect(await coffeeLeft()).toBe(6);
  expect(await inCloud("inventory", "tea")).toMatchObject({ stock: 4 });
  expect(await inCloud("inventory", "cake")).toMatchObject({ stock: 1 });
});

test("a sale that another device changed meanwhile gives back what it took by then", async () => {
  const items = [{ productId: "coffee", quantity: 1 }];
  await cloud((store) => store.set("sales", "v7", { storeId: "s1", items, editCount: 1 }));
  await send(voiding("sale", "v7"));
  expect(await coffeeLeft()).toBe(6);
});

test("an order goes together with the sale that it became", async () => {
  await cloud((store) => {
    store.set("orders", "o1", { storeId: "s1", status: "delivered", items: sold });
    store.set("sales", "o1-sale", { storeId: "s1", status: "completed" });
  });
  const related = { relatedSale: { id: "o1-sale", storeId: "s1" }, relatedSalePatch: { status: "canceled" } };
  await send(voiding("order", "o1", { related }));
  expect(await inCloud("orders", "o1")).toMatchObject({ status: "canceled" });
  expect(await inCloud("sales", "o1-sale")).toMatchObject({ status: "canceled", offlineReversalPending: false });
  expect(await getLocalDbRecord("sales", "o1-sale")).toMatchObject({ status: "canceled" });
});

test("a void waits for its sale to be in the cloud", async () => {
  const sale = { id: "v2", storeId: "s1" };
  const creation = { storeId: "s1", entityType: "sale", operationType: "create", payload: { sale } } as const;
  await enqueueOutboxOperation({ ...creation, clientMutationId: "v2", entityId: "v2" });
  await expect(send(voiding("sale", "v2"))).rejects.toThrow("earlier-change-pending");
});

test.each([
  { id: "unknown", record: undefined, error: "remote-missing" },
  { id: "sent", record: { shipping: { guideNumber: "123" } }, error: "remote-guide-manual-review" },
  { id: "cooked", record: { restaurantMode: true }, error: "remote-order-of-kitchen" },
])("a person decides about an order that is $id", async ({ id, record, error }) => {
  if (record) await cloud((store) => store.set("orders", id, { storeId: "s1", ...record }));
  expect(await send(voiding("order", id))).toMatchObject({ conflict: true, error });
  expect(await coffeeLeft()).toBe(5);
  const refused = { offlineReversalPending: true, offlineReversalConflict: error, localFirst: { status: "conflict" } };
  expect(await getLocalDbRecord("orders", id)).toMatchObject(refused);
  expect(await getLocalDbRecord("ordersPending", id)).toMatchObject(refused);
});

test("a void of what was deleted meanwhile goes with it once somebody has read that, and its order goes on", async () => {
  await cloud((store) => store.set("orders", "parcel", { storeId: "s1", status: "pending_shipping" }));
  const localFirst = { pendingSync: true, status: "pending", clientMutationId: "reversal-deleted" } as const;
  const endedOrder = { id: "parcel", storeId: "s1", status: "canceled", localFirst };
  await putLocalDbRecord("orders", endedOrder);
  const change = voiding("sale", "deleted", { related: { endedOrder } });
  const { operation } = await enqueueOutboxOperation(change);
  expect(await send(change)).toMatchObject({ error: "remote-missing" });
  expect(isOvertakenOrder({ ...operation, status: "conflict" })).toBe(true);
  await takeOverFromCloud(operation, session.ownerUid);
  expect(await getLocalDbRecord("sales", "deleted")).toBeNull();
  expect(await getLocalDbRecord("salesPending", "deleted")).toBeNull();
  expect(await getLocalDbRecord("orders", "parcel")).toMatchObject({ status: "pending_shipping" });
  expect(await listQueuedChanges("s1")).not.toContainEqual(expect.objectContaining({ entityId: "deleted" }));
});

describe("a sale that was voided without a network, and isn't in the cloud any more", () => {
  const createdAt = "2025-11-05T10:00:00Z";
  const change = (id: string) =>
    voiding("sale", id, { canceledRecord: { id, storeId: "s1", total: 24_000, createdAt, status: "canceled" } });
  beforeEach(() => cloud((store) => store.set("stores", "s1", { id: "s1", financesClosedAt: "2026-01-02T10:00:00Z" })));
  afterEach(() => cloud((store) => store.update("stores", "s1", { financesClosedAt: "" })));

  test("gives its units back once where its year was closed meanwhile", async () => {
    const ours = change("closed");
    const theirs = { ...ours, clientMutationId: "theirs", idempotencyKey: "theirs" };
    const answers = await Promise.all([ours, theirs].map(send));
    for (const answer of [...answers, await send(ours)]) {
      expect(answer).toMatchObject({ conflict: true, error: "remote-year-closed" });
    }
    expect(await coffeeLeft()).toBe(7);
    const movements = await cloud((store) => store.list("stock_movements").map(([, movement]) => movement));
    expect(movements).toMatchObject([{ type: "sale_cancellation", productId: "coffee", difference: 2 }]);
  });

  test.each([
    { what: "another device had voided it", log: { type: "sale_cancellation", status: "completed" } },
    {
      what: "an administrator had it deleted",
      log: { requestedAction: "delete", status: "approved", approvedAt: "1" },
    },
  ])("gives nothing back where $what", async ({ what, log }) => {
    await cloud((store) => store.set("authorization_logs", what, { storeId: "s1", saleId: what, ...log }));
    expect(await send(change(what))).toMatchObject({ conflict: true, error: "remote-missing" });
    expect(await coffeeLeft()).toBe(5);
  });
});

test("what is neither a sale nor an order isn't voided here", async () => {
  const refusal = { conflict: true, error: "offline-reversal-unsupported-entity" };
  expect(await send(voiding("sale", "v3", { entityType: "finance" }))).toMatchObject(refusal);
});
