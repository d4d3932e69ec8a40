/*
 * Checks how a device's copies of shop records are stamped, marked as old, reconciled with the
 * cloud's rows, restored from the recovery history and purged. The two tables at the start call
 * statically imported functions with records made by hand. The tests after them go through `page`,
 * which joins the exports of freshly loaded modules over an empty in-memory IndexedDB. Both are
 * renewed before each test, so the order of the tests doesn't matter. Within a test it does: what
 * was cached, archived or marked earlier, and at which time, decides what a later step may
 * overwrite or remove.
 */
import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getLocalFirstRecordsFreshness } from "./recordFreshness";
import { isLocallyDirtyRecord } from "./recordStamps";

async function openPage() {
  // Without the reset, the imports below would return the modules of the test before, with
  // whatever state they hold at module level. Functions imported statically at the top aren't
  // reloaded by it.
  vi.resetModules();
  const modules = await Promise.all([
    import("./recordCache"),
    import("./cacheReconciliation"),
    import("./recoveryHistory"),
    import("./storeSnapshots"),
    import("./localSettings"),
    import("./localDatabase"),
  ]);
  const [cache, reconciliation, history, snapshots, settings, database] = modules;
  return { ...cache, ...reconciliation, ...history, ...snapshots, ...settings, ...database };
}

let page: Awaited<ReturnType<typeof openPage>>;

beforeEach(async () => {
  // The new factory holds no databases. It is set before the modules load, so that none of them
  // can meet the one of the test before.
  vi.stubGlobal("indexedDB", new IDBFactory());
  page = await openPage();
});

// Runs after a failed test too, so a faked clock can't reach the tests that need the real time.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const NOW = Date.parse("2026-03-05T10:00:00Z");
const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString();

// The limit for products includes its end: 30 minutes is still fresh, 30.1 (six seconds more) is
// stale. An empty list is neither. One marked record makes the whole list stale, although its
// newest time is just 60,000 ms old. A time that can't be parsed gives no age and counts as stale.
test.each([
  { what: "nothing", records: [], expected: { isFresh: false, isStale: false, ageMs: null } },
  { what: "as old as allowed", records: [{ updatedAtLocal: minutesAgo(30) }, {}], expected: { isFresh: true } },
  { what: "older", records: [{ cachedAtLocal: minutesAgo(30.1) }], expected: { isFresh: false, isStale: true } },
  {
    what: "young with a mark",
    records: [{ updatedAt: minutesAgo(1) }, { localForceStale: true }],
    expected: { isStale: true, forcedStale: true, ageMs: 60_000 },
  },
  {
    what: "without a time",
    records: [{ updatedAt: "soon" }],
    expected: { isStale: true, ageMs: null, newestAtIso: "" },
  },
])("products that are $what are judged so", ({ records, expected }) => {
  expect(getLocalFirstRecordsFreshness(records, "inventory", NOW)).toMatchObject(expected);
});

// Any one of these signs is enough. The status `local_only` outweighs `pendingSync: false`, and a
// `localFirst` of null has to be borne without an error.
test.each([
  { record: { localOnly: true }, isDirty: true },
  { record: { syncStatus: "syncing" }, isDirty: true },
  { record: { localFirst: { pendingSync: true } }, isDirty: true },
  { record: { localFirst: { status: "conflict" } }, isDirty: true },
  { record: { localFirst: { status: "local_only", pendingSync: false } }, isDirty: true },
  { record: { localFirst: { status: "synced", pendingSync: false } }, isDirty: false },
  { record: { localFirst: null }, isDirty: false },
])("$record holds a change for the cloud: $isDirty", ({ record, isDirty }) => {
  expect(isLocallyDirtyRecord(record)).toBe(isDirty);
});

test("records are cached under their shop, or the whole list is refused", async () => {
  // The id is trimmed to "tea". The rice names its own shop, which in the list form goes before
  // the argument, so it is stored under "norte" and is missing from the list of "centro".
  await page.cacheStoreScopedRecords("inventory", "centro", [{ id: " tea " }, { id: "rice", storeId: "norte" }]);
  const [tea, ...others] = await page.listCachedStoreScopedRecords("inventory", "centro");
  expect(tea).toMatchObject({ id: "tea", storeId: "centro", updatedAtLocal: expect.any(String) });
  expect(others).toEqual([]);
  // Each row is prepared before the first one is written, so the salt without an id also keeps the
  // valid oil out.
  const incomplete = page.cacheStoreScopedRecords("inventory", "centro", [{ id: "oil" }, { name: "salt" }]);
  await expect(incomplete).rejects.toThrow("local-first-record-id-required");
  await expect(page.cacheStoreScopedRecord("inventory", "", { id: "oil" })).rejects.toThrow(
    "local-first-store-id-required",
  );
  // An empty shop id lists the records of all shops: tea and rice, and no oil from either refused
  // call.
  expect(await page.listCachedStoreScopedRecords("inventory", "")).toHaveLength(2);
});

test("a copy marked as old is so until it is written again", async () => {
  await page.cacheStoreScopedRecords("inventory", "centro", [{ id: "tea" }]);
  expect(await page.markStoreScopedRecordsStale("inventory", "centro")).toMatchObject({ count: 1 });
  const stale = await page.listCachedStoreScopedRecords("inventory", "centro");
  expect(stale).toMatchObject([{ localForceStaleReason: "manual" }]);
  expect(getLocalFirstRecordsFreshness(stale, "inventory")).toMatchObject({ isStale: true });
  // The rows go back just as they were read, with the mark still on them. Writing them has to take
  // it off, or a refreshed copy would stay stale.
  await page.cacheStoreScopedRecords("inventory", "centro", stale);
  const written = await page.listCachedStoreScopedRecords("inventory", "centro");
  expect(getLocalFirstRecordsFreshness(written, "inventory")).toMatchObject({ isFresh: true });
});

test("a store's own record is marked as old like the others", async () => {
  await page.cacheStoreSnapshot("centro", { name: "La Esquina" });
  await page.cacheStoreSnapshot("norte", {});
  expect(await page.markStoreScopedRecordsStale("storeSnapshot", "centro")).toMatchObject({ count: 1 });
});

const pending = { localFirst: { status: "pending" } };

test("the cloud's rows replace the device's copy, except where it holds changes of its own", async () => {
  // Two records hold changes of their own and two don't; in each pair, the cloud knows one and
  // lacks the other.
  await page.cacheStoreScopedRecords("inventory", "centro", [
    { id: "sold", stock: 3, ...pending },
    { id: "new", ...pending },
    { id: "gone", stock: 1 },
    { id: "tea", stock: 1 },
  ]);
  const rows = [{ id: "sold", stock: 5, colour: "green" }, { id: "tea", stock: 9 }, { name: "nameless" }];
  // "new" is missing from the cloud's rows as well, but it still has to get there, so it isn't
  // reported.
  expect(await page.findCachedStoreScopedRecordsMissingFromRemote("inventory", "centro", rows)).toMatchObject([
    { id: "gone" },
  ]);
  // Of the four cached, "sold" and "tea" are written, "gone" is removed and "new" is kept. The row
  // without an id is skipped. "sold" counts as written because it takes the colour from the cloud
  // while its own stock of 3 stays.
  expect(await page.reconcileCachedStoreScopedRecords("inventory", "centro", rows)).toEqual({
    storeName: "inventory",
    storeId: "centro",
    cached: 4,
    upserted: 2,
    pruned: 1,
    preserved: 1,
  });
  const products = await page.listCachedStoreScopedRecords("inventory", "centro");
  expect(products).toMatchObject([{ id: "new" }, { id: "sold", stock: 3, colour: "green" }, { id: "tea", stock: 9 }]);
  expect(await page.listLocalRecoveryHistory("centro")).toMatchObject([
    { recordId: "gone", source: "remote-reconcile-prune", record: { stock: 1 } },
  ]);

  // Without the protection, an empty answer removes all three that are left, also the two with
  // pending changes.
  const emptied = await page.reconcileCachedStoreScopedRecords("inventory", "centro", [], {
    preserveLocalDirty: false,
  });
  expect(emptied).toMatchObject({ pruned: 3, preserved: 0 });
});

test("a sale that is made while the cloud's rows are written keeps its effect on the stock", async () => {
  const rows = Array.from({ length: 1_200 }, (_, number) => ({ id: `p${number}`, stock: 10 }));
  await page.cacheStoreScopedRecords("inventory", "centro", rows);
  // Not awaited on purpose, so that the sale falls into the running reconciliation. Stock 9 must
  // survive either order: written first, its pending mark protects it; written last, it replaces
  // the cloud's 10.
  const reconciling = page.reconcileCachedStoreScopedRecords("inventory", "centro", rows);
  await page.updateLocalDbRecord("inventory", "p1100", (product) => ({ ...product, stock: 9, ...pending }));
  await reconciling;
  expect(await page.getLocalDbRecord("inventory", "p1100")).toMatchObject({ stock: 9 });
});

test("what the device wrote after it asked the cloud is newer than the answer", async () => {
  // Just `Date` is faked. The in-memory database needs real timers to finish its transactions, and
  // would hang if they stood still.
  vi.useFakeTimers({ toFake: ["Date"], now: NOW });
  await page.cacheStoreScopedRecords("inventory", "centro", [{ id: "tea", stock: 10 }, { id: "gone" }]);
  vi.setSystemTime(NOW + 1_000);
  const askedAt = new Date().toISOString();
  vi.setSystemTime(NOW + 2_000);
  // Sold, and the cloud knows it already: nothing marks these as changes that still have to get there.
  await page.cacheStoreScopedRecords("inventory", "centro", [{ id: "tea", stock: 9 }, { id: "new" }]);
  const rows = [{ id: "tea", stock: 10 }];
  // The question was asked at one second. "tea" and "new" were written at two, so the answer can't
  // know of them: the stock stays 9 and "new" isn't removed. "gone" dates from before the question
  // and is.
  expect(await page.reconcileCachedStoreScopedRecords("inventory", "centro", rows, { askedAt })).toMatchObject({
    pruned: 1,
    preserved: 1,
  });
  const products = await page.listCachedStoreScopedRecords("inventory", "centro");
  expect(products).toMatchObject([{ id: "new" }, { id: "tea", stock: 9 }]);
});

test("what a clock wrote that ran ahead takes the cloud's news once the clock is right", async () => {
  // The copy gets a stamp 365 days ahead. If it simply counted as later than `askedAt`, it would
  // refuse the cloud's rows for a year.
  vi.useFakeTimers({ toFake: ["Date"], now: NOW + 365 * 86_400_000 });
  await page.cacheStoreScopedRecord("inventory", "centro", { id: "tea", stock: 10 });
  vi.setSystemTime(NOW);
  const askedAt = new Date().toISOString();
  await page.reconcileCachedStoreScopedRecords("inventory", "centro", [{ id: "tea", stock: 3 }], { askedAt });
  expect(await page.getLocalDbRecord("inventory", "tea")).toMatchObject({ stock: 3 });
});

test("a record that is on the device again stays as it is when its older self is restored", async () => {
  const removed = { storeId: "centro", localStoreName: "inventory" as const, records: [{ id: "tea", stock: 10 }] };
  const [entry] = await page.archiveLocalRecoveryRecords(removed);
  // Archiving has put nothing into the inventory, so this is the record's first copy there.
  // Restoring must return this one, with its stock of 9, and not the archived 10.
  await page.cacheStoreScopedRecord("inventory", "centro", { id: "tea", stock: 9, ...pending });
  const { record } = await page.restoreLocalRecoveryHistoryEntry(entry?.id ?? "");
  expect(record).toMatchObject({ stock: 9, ...pending });
  expect(await page.getLocalDbRecord("inventory", "tea")).toEqual(record);

  // The same without a pending mark: a plain copy on the device also goes before the archived one.
  const [older] = await page.archiveLocalRecoveryRecords({ ...removed, records: [{ id: "bun", stock: 10 }] });
  await page.cacheStoreScopedRecord("inventory", "centro", { id: "bun", stock: 3 });
  await page.restoreLocalRecoveryHistoryEntry(older?.id ?? "");
  expect(await page.getLocalDbRecord("inventory", "bun")).toMatchObject({ stock: 3 });
});

test("a record that was brought back stays when the cloud doesn't have it, and gives way when it does", async () => {
  const removed = { storeId: "centro", localStoreName: "inventory" as const, records: [{ id: "tea", stock: 10 }] };
  const [entry] = await page.archiveLocalRecoveryRecords(removed);
  await page.restoreLocalRecoveryHistoryEntry(entry?.id ?? "");
  // An empty answer would prune an ordinary copy. One that was brought back stays, or restoring it
  // would be undone by the next reconciliation.
  await page.reconcileCachedStoreScopedRecords("inventory", "centro", []);
  expect(await page.getLocalDbRecord("inventory", "tea")).toMatchObject({ stock: 10 });
  await page.reconcileCachedStoreScopedRecords("inventory", "centro", [{ id: "tea", stock: 3 }]);
  expect(await page.getLocalDbRecord("inventory", "tea")).toMatchObject({ stock: 3 });
});

test("what a store has deleted on purpose goes also where it was brought back, and isn't offered again", async () => {
  const removed = { storeId: "centro", localStoreName: "sales" as const, records: [{ id: "old" }] };
  const [entry] = await page.archiveLocalRecoveryRecords(removed);
  await page.restoreLocalRecoveryHistoryEntry(entry?.id ?? "");
  // `isOutdated` declares the record deleted on purpose, which outweighs the protection of a
  // restored one. The empty history afterwards shows that this removal isn't archived anew.
  await page.reconcileCachedStoreScopedRecords("sales", "centro", [], { isOutdated: () => true });
  expect(await page.getLocalDbRecord("sales", "old")).toBeNull();
  expect(await page.listLocalRecoveryHistory("centro")).toEqual([]);
});

test("the history keeps a store's newest 120 removals, and gives them back", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: NOW });
  const remove = (storeId: string, ids: string[]) =>
    page.archiveLocalRecoveryRecords({ storeId, localStoreName: "customers", records: ids.map((id) => ({ id })) });
  // The other shop's entry is the oldest of all, and must still be there at the end: the limit
  // counts for each shop by itself.
  await remove("norte", ["first"]);
  await remove("centro", ["José Peña"]);
  vi.setSystemTime(NOW + 1_000);
  // With the one before, these 119 make exactly 120, so nothing is dropped yet. The later time
  // puts them ahead of "José Peña", which is therefore last in the list.
  const ids = Array.from({ length: 119 }, (_, number) => `c${number}`);
  const [entry] = await remove("centro", ids);
  expect(entry?.id).toMatch(/^centro:customers:c0:\d+:[a-z0-9]{6}$/);
  const oldest = (await page.listLocalRecoveryHistory("centro", { limit: 500 })).at(-1);
  expect(oldest?.id).toMatch(/^centro:customers:Jose-Pena:/);

  vi.setSystemTime(NOW + 2_000);
  // The 121st entry pushes out the oldest. A list without a limit shows 80, so the test asks for
  // 500 to see all 120 that are kept.
  await remove("centro", ["one more"]);
  expect(await page.listLocalRecoveryHistory("centro")).toHaveLength(80);
  const all = await page.listLocalRecoveryHistory("centro", { limit: 500 });
  expect([all.length, all.some(({ id }) => id === oldest?.id)]).toEqual([120, false]);
  expect(await page.listLocalRecoveryHistory("norte")).toHaveLength(1);

  const { record } = await page.restoreLocalRecoveryHistoryEntry(all[0]?.id ?? "");
  expect(await page.listCachedStoreScopedRecords("customers", "centro")).toEqual([record]);
  // The mark as old lets the restored record be recognised as something to refresh, however
  // recently it was written.
  expect(record).toMatchObject({ id: "one more", localForceStale: true });
  expect((await page.listLocalRecoveryHistory("centro", { includeRestored: true }))[0]?.restoredAtLocal).not.toBe("");
  expect((await page.listLocalRecoveryHistory("centro"))[0]?.recordId).not.toBe("one more");
  await expect(page.restoreLocalRecoveryHistoryEntry("unknown")).rejects.toThrow("recovery-entry-not-found");
  // Written straight into the history, past the archiving. An entry that names `outbox` is refused
  // with the same error as an unknown id.
  const forged = { id: "forged", localStoreName: "outbox", record: { clientMutationId: "m1", status: "pending" } };
  await page.cacheStoreScopedRecord("recovery_history", "centro", forged);
  await expect(page.restoreLocalRecoveryHistoryEntry("forged")).rejects.toThrow("recovery-entry-not-found");
});

test("a purged shop leaves nothing but what belongs to the device and to other shops", async () => {
  await page.cacheStoreScopedRecords("sales", "centro", [{ id: "s1" }, { id: "s2" }]);
  await page.cacheStoreScopedRecords("sales", "norte", [{ id: "s3" }]);
  await page.putLocalDbRecord("outbox", { clientMutationId: "sale-1", storeId: "centro" });
  await page.cacheStoreSnapshot("centro", { name: "La Esquina" });
  // Belongs to the device although it names a shop, so the purge must leave it. The value 0 makes
  // sure that a falsy setting isn't taken for a missing one.
  await page.cacheLocalSetting(" zoom ", 0, { storeId: "centro" });

  const sales = await page.purgeCachedStoreScopedRecords("centro", {
    storeNames: ["sales"],
    includeStoreSnapshot: false,
  });
  expect(sales).toEqual({ storeId: "centro", deleted: 2, stores: [{ storeName: "sales", count: 2 }] });
  // The sales are already gone, and collections with a count of 0 aren't listed. That leaves one
  // outbox entry and the shop's own record.
  expect(await page.purgeCachedStoreScopedRecords("centro")).toMatchObject({
    deleted: 2,
    stores: [{ storeName: "outbox" }, { storeName: "storeSnapshot" }],
  });
  // A blank id ends the purge before anything is deleted, so the sale of "norte" is still there.
  expect(await page.purgeCachedStoreScopedRecords(" ")).toMatchObject({ deleted: 0 });
  expect(await page.listLocalDbRecords("sales")).toHaveLength(1);
  expect(await page.getCachedLocalSetting("zoom")).toBe(0);
  expect(await page.getCachedLocalSetting("colour")).toBeUndefined();
});
