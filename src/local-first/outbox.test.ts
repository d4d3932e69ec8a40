import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { OutboxOperation, OutboxOperationInput } from "./outboxTypes";
import { isLocallyDirtyRecord } from "./recordStamps";

const sale: OutboxOperationInput = {
  clientMutationId: "sale-1",
  storeId: " centro ",
  profileId: "ana",
  entityType: "sale",
  operationType: "create",
  payload: { id: "s1", sale: { id: "s1", total: 17_500 }, itemsToSell: [{ id: "coffee" }] },
};

async function openPage() {
  vi.resetModules();
  const [outbox, queue, status, discarding, database] = await Promise.all([
    import("./outbox"),
    import("./outboxQueue"),
    import("./outboxStatus"),
    import("./discardOperation"),
    import("./localDatabase"),
  ]);
  return { ...outbox, ...queue, ...status, ...discarding, ...database };
}

let page: Awaited<ReturnType<typeof openPage>>;
const changes = vi.fn();

beforeEach(async () => {
  vi.stubGlobal("indexedDB", new IDBFactory());
  page = await openPage();
  window.addEventListener(page.LOCAL_FIRST_UPDATED_EVENT, changes);
});

afterEach(() => {
  window.removeEventListener(page.LOCAL_FIRST_UPDATED_EVENT, changes);
  changes.mockReset();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test("an operation has an id and a key of its own, and needs a store", () => {
  const { clientMutationId, ...operation } = page.createOutboxOperation({ storeId: "centro", payload: { total: 1 } });
  expect(clientMutationId).toMatch(/^order-[a-z0-9]+-[a-z0-9]{8}$/);
  expect(operation).toMatchObject({ status: "pending", idempotencyKey: `centro:order:upsert:${clientMutationId}` });
  expect(page.createOutboxOperation(sale)).toMatchObject({ entityId: "s1", idempotencyKey: "centro:sale:create:s1" });
  const recovered = { createdAtLocal: "2026-03-05T10:00:00.000Z", recoveryVersion: 1 };
  expect(page.createOutboxOperation({ ...sale, metadata: recovered })).toMatchObject(recovered);
  expect(() => page.createOutboxOperation({ storeId: " " })).toThrow("local-first-store-id-required");
});

test("a change is queued once, in one commit with the records that it changes", async () => {
  const writes = (total: number) => [{ storeName: "sales" as const, record: { id: "s1", total } }];
  const attempts = await Promise.all([
    page.enqueueOutboxOperation(sale, writes(1)),
    page.enqueueOutboxOperation(sale, writes(2)),
    page.enqueueOutboxOperation({ ...sale, clientMutationId: "another id, same sale" }, writes(3)),
  ]);
  expect(attempts.map(({ deduplicated }) => deduplicated)).toEqual([false, true, true]);
  expect(new Set(attempts.map(({ operation }) => operation.clientMutationId))).toEqual(new Set(["sale-1"]));
  expect(await page.getLocalDbRecord("sales", "s1")).toEqual({ id: "s1", total: 1 });
  expect(changes).toHaveBeenCalledTimes(1);

  const broken = page.enqueueOutboxOperation({ ...sale, clientMutationId: "sale-2", entityId: "s2" }, [
    { storeName: "sales", record: { total: 5 } },
  ]);
  await expect(broken).rejects.toThrow("local-first-record-missing-key:sales:id");
  expect(await page.listOutboxOperations()).toHaveLength(1);
});

test.each([
  { operationType: "upsert", isSentTwice: true },
  { operationType: "payment", isSentTwice: true },
  { operationType: "create", isSentTwice: false },
  { operationType: "cancel", isSentTwice: false },
] as const)(
  "a second $operationType of the same record is sent: $isSentTwice",
  async ({ operationType, isSentTwice }) => {
    const change = { storeId: "centro", entityType: "layaway", entityId: "l1", operationType } as const;
    await page.enqueueOutboxOperation(change);
    expect((await page.enqueueOutboxOperation(change)).deduplicated).toBe(!isSentTwice);
  },
);

test("a failure is counted and said without secrets, and a success clears it", async () => {
  await page.enqueueOutboxOperation(sale);
  const error = Object.assign(new Error("Bearer eyJh.b+c/d== refused, token=abc123 expired"), {
    syncDiagnostics: { code: "ING-03" },
  });
  await page.markOutboxOperationFailed("sale-1", error);
  expect(await page.markOutboxOperationFailed("sale-1", error)).toMatchObject({
    status: "failed",
    retryCount: 2,
    lastError: "bearer [redacted] refused, token=[redacted] expired",
    providerResult: { syncDiagnostics: { code: "ING-03" } },
  });
  expect(await page.markOutboxOperationConflict("sale-1", "x".repeat(300))).toMatchObject({
    status: "conflict",
    lastError: "x".repeat(220),
  });
  const synced = await page.markOutboxOperationSynced("sale-1", { remoteResult: { saleId: "s1" }, status: "pending" });
  expect(synced).toMatchObject({ status: "synced", retryCount: 2, lastError: "", remoteResult: { saleId: "s1" } });
  expect(await page.markOutboxOperationFailed("unknown", "")).toBeNull();
});

test("changes of one moment go up in the order in which they were made", async () => {
  vi.spyOn(Date, "now").mockReturnValue(Date.parse("2026-03-05T10:00:00Z"));
  const ids = ["payment", "its-removal", "another"];
  for (const clientMutationId of ids) {
    await page.enqueueOutboxOperation({ storeId: "centro", entityType: "layaway", clientMutationId });
  }
  expect(await page.listUnsentIds("centro")).toEqual(ids);
});

test("changes go up in the order in which they were made, also where a power cut has set the clock back", async () => {
  const clock = vi.spyOn(Date, "now");
  const change = (clientMutationId: string) =>
    page.enqueueOutboxOperation({ storeId: "centro", entityType: "layaway", clientMutationId });
  const start = async (time: string) => {
    clock.mockReturnValue(Date.parse(time));
    page = await openPage();
  };
  await start("2026-03-05T10:00:00Z");
  await change("payment");
  const disk = { ...localStorage };
  await change("another");
  // The browser hadn't written its small storage yet.
  for (const [key, value] of Object.entries(disk)) localStorage.setItem(key, value);
  await start("2020-01-01T00:00:00Z");
  await change("removal");
  // Somebody sets it by hand, two days late.
  clock.mockReturnValue(Date.parse("2026-03-03T10:00:00Z"));
  await change("payment of today");
  expect(await page.listUnsentIds("centro")).toEqual(["payment", "another", "removal", "payment of today"]);
});

test("what waits is listed by store, whatever became of it so far", async () => {
  const statuses = ["pending", "syncing", "failed", "conflict", "synced", "discarded"] as const;
  for (const status of statuses) {
    await page.enqueueOutboxOperation({
      ...sale,
      clientMutationId: status,
      idempotencyKey: status,
      metadata: { status },
    });
  }
  await page.enqueueOutboxOperation({ ...sale, storeId: "norte", clientMutationId: "norte" });
  expect(await page.listQueuedChanges("centro")).toHaveLength(4);
  expect(await page.listQueuedChanges("")).toHaveLength(5);
  expect(await page.listOutboxOperations({ storeId: "norte" })).toHaveLength(1);
});

const NOW = Date.parse("2026-03-05T10:00:00Z");
const refused = {
  storeId: "centro",
  profileId: "ana",
  status: "conflict",
  createdAtLocal: "2026-03-05T09:30:00.000Z",
} as OutboxOperation;

test.each([
  { reason: "refused half an hour ago", operation: refused, may: true },
  { reason: "nobody's", operation: { ...refused, profileId: "" }, may: true },
  { reason: "younger", operation: { ...refused, createdAtLocal: "2026-03-05T09:30:01.000Z" }, may: false },
  { reason: "still on its way", operation: { ...refused, status: "pending" as const }, may: false },
  { reason: "another store's", operation: { ...refused, storeId: "norte" }, may: false },
  { reason: "another profile's", operation: { ...refused, profileId: "luis" }, may: false },
  { reason: "without a time", operation: { ...refused, createdAtLocal: "" }, may: false },
])("an operation that is $reason may be discarded: $may", ({ operation, may }) => {
  expect(page.canDiscardOutboxOperation(operation, { storeId: "centro", profileId: "ana", now: NOW })).toBe(may);
});

test("a discarded operation keeps only what it was about, for good, and frees its key", async () => {
  await page.enqueueOutboxOperation({ ...sale, metadata: { status: "failed" } });
  const later = { storeId: "centro", profileId: "ana", now: Date.now() + 31 * 60_000 };
  expect(await page.discardOutboxOperation("sale-1", { ...later, profileId: "luis" })).toBe(false);
  expect(await page.discardOutboxOperation("sale-1", later)).toBe(true);
  expect(await page.markOutboxOperationSynced("sale-1")).toBeNull();
  const [discarded] = await page.listOutboxOperations({ status: "discarded" });
  expect(discarded?.payload).toEqual({ sale: { id: "s1" } });
  expect((await page.enqueueOutboxOperation(sale)).deduplicated).toBe(true);
  expect((await page.enqueueOutboxOperation({ ...sale, clientMutationId: "sale-2" })).deduplicated).toBe(false);
});

test.each([
  { what: "sold", moved: { inventoryPlan: [{ productId: "coffee" }] } },
  { what: "bought", moved: { inventoryPatches: [{ id: "coffee" }] } },
])(
  "what a discarded change did to the records, and what it $what, gives way to the cloud's copies",
  async ({ moved }) => {
    const readings = await import("./collectionSyncState");
    const read = { baselineComplete: true, lastFullSyncAt: new Date().toISOString() };
    for (const name of ["sales", "inventory", "customers"])
      await readings.saveCollectionSyncState("centro", name, read);
    const localFirst = { pendingSync: true, status: "conflict", clientMutationId: "sale-1" };
    await page.enqueueOutboxOperation(
      {
        ...sale,
        payload: { ...sale.payload, ...moved },
        metadata: { status: "conflict" },
      },
      [
        { storeName: "sales", record: { id: "s1", localFirst } },
        { storeName: "salesPending", record: { id: "s1", localFirst } },
        { storeName: "shifts", record: { id: "s1", localFirst } },
        {
          storeName: "inventory",
          record: { id: "coffee", localFirst: { ...localFirst, clientMutationId: "later edit" } },
        },
      ],
    );
    await page.discardOutboxOperation("sale-1", { storeId: "centro", profileId: "ana", now: Date.now() + 31 * 60_000 });
    for (const name of ["sales", "shifts"] as const) {
      expect(isLocallyDirtyRecord((await page.getLocalDbRecord(name, "s1")) ?? {})).toBe(false);
    }
    expect(await page.getLocalDbRecord("salesPending", "s1")).toBeNull();
    expect(isLocallyDirtyRecord((await page.getLocalDbRecord("inventory", "coffee")) ?? {})).toBe(true);
    const needsAll = async (name: string) =>
      readings.needsFullCollectionResync(await readings.readCollectionSyncState("centro", name));
    expect(await Promise.all(["sales", "inventory", "customers"].map(needsAll))).toEqual([true, true, false]);
  },
);

test("an operation is deleted only as it was when that was decided", async () => {
  const { operation } = await page.enqueueOutboxOperation(sale);
  await page.markOutboxOperationFailed("sale-1", "no");
  expect(await page.deleteOutboxOperation("sale-1", operation)).toBe(false);
  const [current] = await page.listOutboxOperations();
  expect(await page.deleteOutboxOperation("sale-1", current)).toBe(true);
  expect(await page.listOutboxOperations()).toEqual([]);
});
