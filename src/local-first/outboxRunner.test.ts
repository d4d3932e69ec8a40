import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { OutboxOperation, OutboxOperationInput } from "./outboxTypes";
import { type OutboxHandlerTable, refuse } from "./sync/outboxHandlerTable";

async function openPage() {
  vi.resetModules();
  const modules = await Promise.all([
    import("./outbox"),
    import("./outboxStatus"),
    import("./outboxRunner"),
    import("./localDatabase"),
    import("./sync/requireEarlierChanges"),
    import("../core/backend/accountDataOwner"),
  ]);
  const [outbox, status, runner, database, order, account] = modules;
  return { ...outbox, ...status, ...runner, ...database, ...order, ...account };
}

let page: Awaited<ReturnType<typeof openPage>>;
const send = vi.fn<OutboxHandlerTable[string]>();
const names = ["sale:create", "product:update", "layaway:create", "restaurant_order:create"];
const handlers = Object.fromEntries(names.map((name) => [name, send]));

const storeId = "centro";
const minute = (count: number) => new Date(Date.UTC(2026, 2, 5, 10, count)).toISOString();

async function enqueue(id: string, input: Partial<OutboxOperationInput> = {}, createdAtLocal = minute(0)) {
  const sale = { entityType: "sale", operationType: "create", entityId: id } as const;
  const metadata = { createdAtLocal, ...input.metadata };
  await page.enqueueOutboxOperation({ storeId, clientMutationId: id, ...sale, ...input, metadata });
}

const pass = (options = {}) => page.runOutboxSyncExclusive({ storeId, handlers, ...options });
const read = (id: string) => page.getLocalDbRecord<OutboxOperation>("outbox", id);
const listSent = () => send.mock.calls.map(([{ clientMutationId }]) => clientMutationId);

beforeEach(async () => {
  vi.stubGlobal("indexedDB", new IDBFactory());
  page = await openPage();
  send.mockReset().mockResolvedValue({});
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("a pass sends the oldest of what waits, and the next one the rest", async () => {
  const ids = Array.from({ length: 25 }, (_, index) => `sale-${String(index).padStart(2, "0")}`);
  // The two newest were made first, and one had been taken by a pass that was cut short.
  for (const id of ids.toReversed()) await enqueue(id, {}, minute(Number(id.slice(-2)) >> 1));
  await page.setOutboxOperationStatus("sale-07", "syncing");
  await enqueue("refused", { metadata: { status: "conflict" } });
  await enqueue("elsewhere", { storeId: "norte" });

  expect(await pass()).toEqual({ synced: 20, failed: 0, conflicts: 0, skipped: 0 });
  expect(listSent()).toEqual(ids.slice(0, 20));
  expect(await pass({ maxOperations: 2 })).toMatchObject({ synced: 2 });
  expect(await pass({ maxOperations: 0 })).toMatchObject({ synced: 3 });
  expect(listSent()).toEqual(ids);
  expect(await page.listLocalDbRecords("syncLogs")).toHaveLength(3);
});

test("what somebody did for one owner never goes to another one, whose store has the same id", async () => {
  await enqueue("of an earlier version");
  page.setAccountDataOwner("ana");
  await enqueue("for Ana");
  page.setAccountDataOwner("eva");
  await enqueue("for Eva");
  await pass();
  expect(listSent()).toEqual(["for Eva", "of an earlier version"]);
  page.setAccountDataOwner("ana");
  await pass();
  expect(listSent().at(-1)).toBe("for Ana");
});

test("nothing is sent or noted without a network", async () => {
  await enqueue("sale-1");
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  expect(await pass()).toEqual({ synced: 0, failed: 0, conflicts: 0, skipped: 0, reason: "offline" });
  expect(send).not.toHaveBeenCalled();
  expect(await page.listLocalDbRecords("syncLogs")).toEqual([]);
});

test("what became of a change is noted", async () => {
  for (const id of ["arrives", "refused", "fails"]) await enqueue(id);
  await enqueue("unknown", { entityType: "category" });
  await enqueue("given up", { entityType: "product", operationType: "update" });
  send.mockImplementation(async ({ clientMutationId: id }) => {
    if (id === "arrives") await page.setOutboxOperationStatus("given up", "discarded");
    if (id === "fails") throw new Error("unavailable");
    return id === "refused" ? refuse("duplicate-remote-id", { saleId: id }) : {};
  });

  expect(await pass()).toEqual({ synced: 1, failed: 1, conflicts: 1, skipped: 2 });
  expect(await read("arrives")).toMatchObject({ status: "synced", remoteResult: null });
  expect(await read("refused")).toMatchObject({
    status: "conflict",
    lastError: "duplicate-remote-id",
    providerResult: { saleId: "refused" },
  });
  expect(await read("unknown")).toMatchObject({
    status: "conflict",
    lastError: "sync-handler-not-available",
    requiresManualReview: true,
  });
  await pass();
  expect(await read("fails")).toMatchObject({ status: "failed", retryCount: 2, lastError: "unavailable" });
});

test("changes that keep failing don't hold up the newer ones behind them", async () => {
  for (const id of ["broken-1", "broken-2"]) await enqueue(id, {}, minute(0));
  for (const id of ["sale-1", "sale-2"]) await enqueue(id, {}, minute(1));
  send.mockImplementation(async ({ clientMutationId }) => {
    if (clientMutationId.startsWith("broken")) throw new Error("invalid");
    return {};
  });
  expect(await pass({ maxOperations: 2 })).toMatchObject({ failed: 2 });
  expect(await pass({ maxOperations: 2 })).toMatchObject({ synced: 2 });
});

test("photos go up after everything else, and a sale that comes meanwhile doesn't wait for them", async () => {
  const photograph = (id: string, mode: string) => {
    const product = { id, image: "data:image/jpeg;base64,AAAA" };
    const payload = { kind: "inventory-product-sync", mode, product };
    return { entityType: "product", operationType: "update", entityId: id, payload } as const;
  };
  const sell = (productId: string) => ({ payload: { inventoryPlan: [{ productId }] } });
  const order = (productId: string) => ({ callablePayload: { items: [{ productId }] } });
  await enqueue("new tea", photograph("tea", "create"), minute(0));
  await enqueue("coffee's photo", photograph("coffee", "edit"), minute(1));
  await enqueue("tea sold", sell("tea"), minute(2));
  await enqueue("tea for a table", { entityType: "restaurant_order", payload: order("tea") }, minute(2));
  await enqueue("coffee sold", sell("coffee"), minute(3));
  let arrive = (_: object) => {};
  const upload = new Promise<object>((resolve) => {
    arrive = resolve;
  });
  send.mockImplementation(async ({ clientMutationId: id }) => (id === "new tea" ? upload : {}));
  const running = pass();
  await expect.poll(listSent).toEqual(["coffee sold", "new tea"]);
  await enqueue("coffee sold again", sell("coffee"), minute(4));
  await expect.poll(listSent).toContain("coffee sold again");
  arrive({});
  expect(await running).toMatchObject({ synced: 6, failed: 0 });
  expect(listSent().slice(2)).toEqual(["coffee sold again", "coffee's photo", "tea for a table", "tea sold"]);
});

test("a change whose handler never answers fails, and the next one is sent", async () => {
  await enqueue("hangs");
  await enqueue("sale-1", {}, minute(1));
  send.mockReturnValueOnce(new Promise(() => {}));
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const running = pass();
  await expect.poll(() => send).toHaveBeenCalled();
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  expect(await running).toMatchObject({ failed: 1, synced: 1 });
});

test("during a pass others get its outcome, and the retry of one product's change follows it", async () => {
  await enqueue("sale-1");
  const record = { id: "coffee", storeId };
  const payload = { kind: "inventory-product-sync", mode: "edit", product: record, baseline: record, patch: {} };
  const edit = { entityType: "product", operationType: "update", entityId: "coffee", payload } as const;
  await enqueue("edit", { ...edit, metadata: { status: "conflict" } });
  await enqueue("incomplete", { ...edit, payload: {}, metadata: { status: "conflict" } });

  const [first, second, retry] = await Promise.all([pass(), pass(), pass({ inventoryRetryMutationId: "edit" })]);
  expect(second).toBe(first);
  expect([first, retry]).toMatchObject([{ synced: 1 }, { synced: 1 }]);
  expect(listSent()).toEqual(["sale-1", "edit"]);
  expect(await page.listLocalDbRecords("syncLogs")).toHaveLength(2);
  expect(await pass({ inventoryRetryMutationId: "incomplete" })).toMatchObject({ synced: 0 });
});

test.each([
  { madeBefore: true, isSentAgain: true },
  { madeBefore: false, isSentAgain: false },
])(
  "a sale refused for lack of stock is sent again once the stock has arrived: $isSentAgain",
  async ({ madeBefore, isSentAgain }) => {
    await enqueue("sale-1", {}, minute(5));
    send.mockResolvedValueOnce(refuse("stock-insufficient", { conflicts: [{ productId: "coffee" }] }));
    await pass();
    const edit = { entityType: "product", operationType: "update", entityId: "coffee" } as const;
    const payload = { kind: "inventory-product-sync" };
    await enqueue("tea edit", { ...edit, entityId: "tea", payload }, minute(1));
    expect(await pass()).toMatchObject({ synced: 1 });

    await enqueue("coffee edit", { ...edit, payload }, minute(madeBefore ? 1 : 9));
    expect(await pass()).toMatchObject({ synced: isSentAgain ? 2 : 1 });
    expect((await read("sale-1"))?.status).toBe(isSentAgain ? "synced" : "conflict");
  },
);

test("a payment waits for its store credit, until that has arrived or was discarded", async () => {
  const credit = { entityType: "layaway", entityId: "credit" } as const;
  await enqueue("creation", { ...credit, payload: { order: { id: "order" } } }, minute(1));
  await enqueue("named");
  await enqueue("payment", { ...credit, operationType: "payment", dependencies: ["named"] }, minute(2));
  await enqueue("delivery", { entityType: "order", entityId: "order", operationType: "deliver" }, minute(3));
  await enqueue("another's payment", { ...credit, entityId: "other", operationType: "payment" }, minute(4));
  const require = async (id: string) => page.requireEarlierChanges((await read(id)) as OutboxOperation);

  await expect(require("delivery")).rejects.toThrow("earlier-change-pending");
  await require("another's payment");
  await require("creation");
  await page.markOutboxOperationConflict("creation", "refused");
  await expect(require("payment")).rejects.toThrow("earlier-change-pending");
  await page.setOutboxOperationStatus("creation", "discarded");
  await expect(require("payment")).rejects.toThrow("earlier-change-pending");
  await page.markOutboxOperationSynced("named");
  await require("payment");
});
