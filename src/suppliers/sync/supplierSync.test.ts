import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { listProductsWithWaitingStock } from "../../goods/stock/waitingStock";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation, enqueueOutboxOperation } from "../../local-first/outbox";
import { markOutboxOperationSynced } from "../../local-first/outboxStatus";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
/**
 * Loaded dynamically because a static import would be evaluated before openTestShop had run.
 */
const { supplierOutboxHandlers: handlers } = await import("./supplierOutboxHandlers");

/**
 * Coffee stands on two lines, the second of them free, and "gone" is a product that the cloud
 * never gets in these tests.
 */
const purchase = {
  id: "purchase-1",
  storeId: "s1",
  supplierId: "sup",
  supplierNameSnapshot: "Café del Sur",
  items: [
    { productId: "coffee", quantity: 10, unitCost: 60 },
    { productId: "coffee", quantity: 2, unitCost: 0 },
    { productId: "shirt", quantity: 4, unitCost: 20 },
    { productId: "gone", quantity: 1, unitCost: 5 },
  ],
};
const debt = { id: "debt", storeId: "s1", purchaseId: "purchase-1", amount: 150_000, balance: 150_000, status: "open" };
/**
 * Fills in the store for an operation. This is not Vitest's describe, which isn't imported here.
 */
const describe = (change: Partial<OutboxOperationInput>) => ({ storeId: "s1", ...change });
const buy: OutboxOperationInput = describe({
  clientMutationId: "buy",
  entityType: "supplier_purchase",
  operationType: "create",
  entityId: "purchase-1",
  payload: {
    purchase,
    payable: debt,
    finance: null,
    // The device had nine bags when it recorded the purchase.
    inventoryPatches: [{ id: "coffee", name: "Café", stock: 21, price: 100 }, { id: "shirt" }, { id: "gone" }],
  },
});

/**
 * The balance is what a device would write if it knew of no other payment: 100,000 after p1 and
 * 50,000 after p2. Neither figure is right once both have been paid.
 */
function pay(id: string, amount: number): OutboxOperationInput {
  const finance = { id: `expense-${id}`, storeId: "s1", type: "expense", amount };
  const payable = { ...debt, balance: 150_000 - amount, status: "partial" };
  const change = { entityType: "supplier_payment", operationType: "payment", entityId: "debt" } as const;
  // Operations from the same moment are ordered by their ids.
  return describe({
    ...change,
    clientMutationId: `pay-${id}`,
    payload: { payment: { id, storeId: "s1", amount }, payable, finance },
  });
}

test("a purchase adds its units to what other tills have left, once, and undoes no edit of theirs", async () => {
  const variants = [{ id: "m", name: "M", stock: 3 }];
  await cloud((store) => {
    store.set("inventory", "coffee", {
      storeId: "s1",
      name: "Café oscuro",
      stock: 5,
      price: 120,
      supplierIds: ["old"],
    });
    // This product keeps its stock by variant, and the purchase line doesn't say which variant it
    // bought.
    store.set("inventory", "shirt", { storeId: "s1", name: "Camisa", stock: 3, variants });
  });
  // Each call makes a new operation with the same clientMutationId, "buy", as a repeated delivery
  // would.
  const send = () => handlers["supplier_purchase:create"]?.(createOutboxOperation(buy), session);
  // The two coffee lines count as one product and "gone" isn't counted, which leaves coffee and
  // shirt.
  expect(await send()).toEqual({ summary: { purchaseId: "purchase-1", inventoryCount: 2 } });
  await send();
  const read = (collection: string, id: string) => cloud((store) => store.get(collection, id));
  // The cloud's own 5 units plus 10 and 2 make 17, not the 21 in the patch, and not 29 as a second
  // helping would give. The name and price stay the cloud's, and the free line doesn't replace the
  // cost of 60.
  expect(await read("inventory", "coffee")).toMatchObject({
    name: "Café oscuro",
    stock: 17,
    price: 120,
    cost: 60,
    primarySupplierId: "sup",
    supplierIds: ["old", "sup"],
    supplierNameSnapshot: "Café del Sur",
  });
  const updatedAt = expect.any(String);
  // The 4 shirts are not added, since no variant is named, but the new cost is still taken over.
  expect(await read("inventory", "shirt")).toMatchObject({ stock: 3, variants, cost: 20, updatedAt });
  // A purchase doesn't create a product that the cloud lacks.
  expect(await read("inventory", "gone")).toBeUndefined();
  expect(await read("supplier_payables", "debt")).toMatchObject({ balance: 150_000, localFirst: { status: "synced" } });
  expect(await getLocalDbRecord("supplier_purchases", "purchase-1")).toMatchObject({
    localFirst: { status: "synced" },
  });
});

test("a purchase of a new product waits until the cloud has the product, or has refused it", async () => {
  const keepTea = (status: string) =>
    putLocalDbRecord("inventory", { id: "tea", storeId: "s1", name: "Té", localFirst: { pendingSync: true, status } });
  await keepTea("pending");
  const items = [{ productId: "tea", quantity: 5, unitCost: 10 }];
  const payload = { purchase: { ...purchase, id: "tea-purchase", items }, inventoryPatches: [{ id: "tea" }] };
  const operation = createOutboxOperation({ ...buy, entityId: "tea-purchase", payload });
  // Waiting is a thrown error, unlike a refusal, which comes back as a result with a conflict.
  await expect(handlers["supplier_purchase:create"]?.(operation, session)).rejects.toThrow(
    "Té todavía no se ha sincronizado.",
  );
  // The product is still marked pendingSync, so it is the status that lets the purchase through.
  await keepTea("conflict");
  const summary = { purchaseId: "tea-purchase", inventoryCount: 0 };
  // The same operation now succeeds, with no product in the cloud to add units to.
  expect(await handlers["supplier_purchase:create"]?.(operation, session)).toMatchObject({ summary });
});

test("payments of two devices both lower the debt, each once, after the purchase that made it", async () => {
  const send = (operation: OutboxOperationInput) =>
    handlers["supplier_payment:payment"]?.(createOutboxOperation(operation), session);
  // This only queues the purchase. Its handler isn't called in this test.
  const { operation } = await enqueueOutboxOperation(buy);
  expect(await listProductsWithWaitingStock("s1")).toEqual(new Set(["coffee", "shirt", "gone"]));
  // "buy" sorts before "pay-p1", so the payment has to wait for it even if both carry the same
  // time.
  await expect(send(pay("p1", 50_000))).rejects.toThrow("earlier-change-pending");
  await markOutboxOperationSynced(operation.clientMutationId);

  await send(pay("p1", 50_000));
  // A repeat of p1. Were it counted twice, p2 would find only 50,000 left to pay.
  await send(pay("p1", 50_000));
  // The debt in the cloud's answer would lack a payment that is still waiting.
  const { operation: waiting } = await enqueueOutboxOperation(pay("p0", 10_000));
  const { operation: next } = await enqueueOutboxOperation(pay("p2", 100_000));
  // "pay-p0" sorts before "pay-p2", so p2 is held back although p0 was queued in the same moment.
  await expect(send(next)).rejects.toThrow("earlier-change-pending");
  // p0 leaves the queue without passing through the handler, so its 10,000 never lowers the debt
  // in the cloud.
  await markOutboxOperationSynced(waiting.clientMutationId);
  await send(next);
  const payable = await cloud((store) => store.get("supplier_payables", "debt"));
  // 150,000 less 50,000 less 100,000 is 0, whereas p2's own payload says that 50,000 is left and
  // the status is "partial".
  expect(payable).toMatchObject({ balance: 0, status: "paid", purchaseId: "purchase-1" });
  expect(payable?.paidAt).not.toBe("");
  expect(await cloud((store) => store.get("finances", "expense-p2"))).toMatchObject({ amount: 100_000 });
  // The device's copy takes the cloud's result too, not the balance in the payload.
  expect(await getLocalDbRecord("supplier_payables", "debt")).toMatchObject({ balance: 0, status: "paid" });
});

test("an import travels without the photos inside it, and an older edit doesn't undo a newer one", async () => {
  const save = (importRecord: object) =>
    handlers["import:upsert"]?.(
      createOutboxOperation(describe({ entityType: "import", entityId: "i1", payload: { importRecord } })),
      session,
    );
  const items = [
    { id: "a", imageAsset: "data:image/png;base64,AA" },
    { id: "b", imageAsset: "https://cdn/b.png" },
  ];
  await save({ id: "i1", storeId: "s1", name: "Mayo", updatedAt: "2026-05-02", items });
  // This arrives later but carries the earlier updatedAt, so neither its name nor its lack of
  // items may replace what is there.
  await save({ id: "i1", storeId: "s1", name: "Abril", updatedAt: "2026-05-01" });
  const read = () => cloud((store) => store.get("imports", "i1"));
  // The embedded photo is emptied, while an item whose image is a link stays as it was.
  expect(await read()).toMatchObject({ name: "Mayo", syncMode: "cloud", items: [{ imageAsset: "" }, items[1]] });
  const remove = createOutboxOperation(describe({ entityType: "import", operationType: "delete", entityId: "i1" }));
  expect(await handlers["import:delete"]?.(remove, session)).toEqual({ summary: { importId: "i1", deleted: true } });
  expect(await read()).toBeUndefined();
});

// The literal types keep each type usable as a key of the handlers.
test.each([
  { type: "supplier:upsert", payload: {}, error: "supplier-payload-invalid" },
  { type: "supplier_purchase:create", payload: { payable: debt }, error: "supplier-purchase-payload-invalid" },
  {
    type: "supplier_payment:payment",
    payload: { payment: { id: "p9" }, payable: debt },
    error: "supplier-payment-payload-invalid",
  },
  { type: "import:upsert", payload: { importRecord: { id: "i9" } }, error: "import-sync-store-mismatch" },
  { type: "import:delete", payload: {}, error: "import-sync-id-required" },
] as const)("what lacks a part is refused: $error", async ({ type, payload, error }) => {
  const operation = createOutboxOperation(describe({ payload }));
  // The refusal is returned, not thrown, with a code that names what was wrong.
  expect(await handlers[type]?.(operation, session)).toMatchObject({ conflict: true, error });
});
