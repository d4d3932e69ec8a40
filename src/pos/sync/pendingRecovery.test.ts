import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDispatchedPolicy } from "../../sales/records/inventoryDispatch";

async function openPage() {
  vi.resetModules();
  const [recovery, outbox, status, database] = await Promise.all([
    import("./pendingRecovery"),
    import("../../local-first/outbox"),
    import("../../local-first/outboxStatus"),
    import("../../local-first/localDatabase"),
  ]);
  return { ...recovery, ...outbox, ...status, ...database };
}

let page: Awaited<ReturnType<typeof openPage>>;
beforeEach(async () => {
  vi.stubGlobal("indexedDB", new IDBFactory());
  page = await openPage();
});
afterEach(() => {
  vi.unstubAllGlobals();
});

const nothing = { recovered: 0, requeued: 0, enriched: 0, blocked: 0, skipped: 0 };
const recover = () => page.recoverPendingLocalTransactionsOnce("centro");
const coffee = { id: "coffee", quantity: 2 };
const createdAtLocal = "2026-03-05T10:00:00.000Z";
const sale = {
  id: "sale-1",
  storeId: "centro",
  profileId: "ana",
  items: [coffee, { id: "typed", manual: true }],
  localFirst: { pendingSync: true, status: "pending", clientMutationId: "sale-1", createdAtLocal },
};
const order = { ...sale, id: "sale-1-order", saleId: "sale-1" };

test("a sale of which the cloud would never hear is queued again, with its order and in its place", async () => {
  await page.putLocalDbRecord("salesPending", sale);
  await page.putLocalDbRecord("ordersPending", order);
  const recoveries = await Promise.all([recover(), recover()]);
  expect(recoveries).toEqual([
    { ...nothing, recovered: 1 },
    { ...nothing, recovered: 1 },
  ]);
  const operations = await page.listOutboxOperations();
  expect(operations).toMatchObject([
    {
      clientMutationId: "sale-1",
      idempotencyKey: "centro:sale:create:sale-1",
      createdAtLocal,
      profileId: "ana",
      payload: { transactionType: "sale", sale, order, itemsToSell: [coffee], inventoryPlan: [] },
    },
  ]);
  expect(await recover()).toEqual(nothing);
});

test("what came back from a backup isn't sent", async () => {
  const localFirst = { ...sale.localFirst, pendingSync: false, status: "local_only", restored: true };
  await page.putLocalDbRecord("salesPending", { ...sale, localFirst });
  expect(await recover()).toEqual({ ...nothing, skipped: 1 });
  expect(await page.listOutboxOperations()).toEqual([]);
});

test.each([
  { status: "pending", outcome: {} },
  { status: "synced", outcome: { requeued: 1 } },
  { status: "conflict", outcome: { blocked: 1 } },
  { status: "discarded", outcome: { blocked: 1 } },
] as const)("a pending sale whose creation is $status: $outcome", async ({ status, outcome }) => {
  await page.putLocalDbRecord("salesPending", sale);
  await recover();
  await page.setOutboxOperationStatus("sale-1", status);
  expect(await recover()).toEqual({ ...nothing, ...outcome });
  const expected = status === "synced" ? { status: "pending", syncedAtLocal: "" } : { status };
  expect(await page.getLocalDbRecord("outbox", "sale-1")).toMatchObject(expected);
});

test("what an operation lacks is completed from the records, and what it has stays", async () => {
  await page.putLocalDbRecord("salesPending", sale);
  await page.putLocalDbRecord("ordersPending", order);
  const payload = { sale: { id: "sale-1", total: 5 } };
  const change = { entityType: "sale", operationType: "create", entityId: "sale-1", payload } as const;
  await page.enqueueOutboxOperation({ storeId: "centro", clientMutationId: "sale-1", ...change });
  expect(await recover()).toEqual({ ...nothing, enriched: 1 });
  const completed = await page.getLocalDbRecord("outbox", "sale-1");
  expect(completed).toMatchObject({
    status: "pending",
    payload: { ...payload, order },
  });
});

test("what counted as sent and wasn't goes up whole, also where only its name was kept", async () => {
  await page.putLocalDbRecord("salesPending", sale);
  await recover();
  const payload = { sale: { id: "sale-1", orderNumber: "Q-1" }, isShortened: true };
  await page.setOutboxOperationStatus("sale-1", "synced", { payload });
  expect(await recover()).toMatchObject({ requeued: 1 });
  expect((await page.listOutboxOperations())[0]?.payload).toMatchObject({ sale, itemsToSell: [coffee] });
});

test("an order that waits for another change of it, or goes up with its store credit, isn't made again", async () => {
  await page.putLocalDbRecord("ordersPending", { ...order, id: "o1", saleId: "", layawayId: "l1" });
  const localFirst = { ...sale.localFirst, clientMutationId: "delivery" };
  await page.putLocalDbRecord("ordersPending", { ...order, id: "o2", saleId: "", localFirst });
  const delivery = { entityType: "order", operationType: "deliver", entityId: "o2" } as const;
  await page.enqueueOutboxOperation({ storeId: "centro", clientMutationId: "delivery", ...delivery });
  expect(await recover()).toEqual({ ...nothing, skipped: 2 });
  expect(await page.listOutboxOperations()).toHaveLength(1);
});

test.each([
  { reason: "sold at the counter", fields: {}, items: [coffee] },
  { reason: "paid at the door", fields: { paymentMethod: "Contra entrega" }, items: [] },
  {
    reason: "paid at the door, and taken off the shelf by its till",
    fields: { paymentMethod: "Contra entrega", inventoryDispatch: createDispatchedPolicy({ source: "sale" }) },
    items: [coffee],
  },
  { reason: "still to be sent", fields: { inventoryDispatch: { policyVersion: 1, stockApplied: false } }, items: [] },
])("an order that is $reason takes its stock now: $items", ({ fields, items }) => {
  const records = { order: { ...order, ...fields } as never };
  expect(page.buildRecoveredOutboxPayload({}, records).itemsToSell).toEqual(items);
});
