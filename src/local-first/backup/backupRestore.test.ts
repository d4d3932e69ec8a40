/*
 * Runs whole backups through a simulated device: records are cached for a store, written to a
 * backup, read back as text, and merged into an emptied device or into one that already holds
 * something. The tests share `page`, the freshly loaded set of app modules, which `takeNewDevice`
 * replaces before each test and again wherever a test loses its device. A backup therefore has to
 * be taken as text before that call, since nothing else outlives it. The remaining tests cover
 * files that must be refused, previews, device-only settings, and a device that runs full halfway.
 */
import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";
import type { LocalDbRecord } from "../localDatabase";
import type { BackupSource } from "./backupSources";

/** A shop after some years: `BACKUP_PRODUCTS=20000 BACKUP_SALES=50000`. */
const PRODUCT_COUNT = Number(process.env.BACKUP_PRODUCTS ?? 400);
const SALE_COUNT = Number(process.env.BACKUP_SALES ?? 1_000);

async function openPage() {
  // Without the reset, the imports below would return the modules already loaded, along with
  // whatever they remember of the previous device. Loaded after a single reset, they also share
  // one another's state, as on a real page.
  vi.resetModules();
  const modules = await Promise.all([
    import("./backupFile"),
    import("./backupPreview"),
    import("./backupRestore"),
    import("../recordCache"),
    import("../cacheReconciliation"),
    import("../localDatabase"),
    import("../sync-center/readSyncCenter"),
  ]);
  const [backups, preview, restore, cache, reconciliation, database, syncCenter] = modules;
  return { ...backups, ...preview, ...restore, ...cache, ...reconciliation, ...database, ...syncCenter };
}

let page: Awaited<ReturnType<typeof openPage>>;

/**
 * The order matters: the empty database and storage have to be in place before the modules load,
 * so that nothing read during loading comes from the old device.
 */
async function takeNewDevice(): Promise<void> {
  vi.stubGlobal("indexedDB", new IDBFactory());
  localStorage.clear();
  page = await openPage();
}

beforeEach(takeNewDevice);

const range = <Row>(count: number, create: (number: number) => Row) =>
  Array.from({ length: count }, (_, number) => create(number));

/**
 * `cost: undefined` is there because JSON drops such a member, so a restored row lacks it. The
 * prices matter too: product 1 costs 1001, the number that the wrong-digit case below looks for.
 */
const createProduct = (number: number) => ({
  id: `p${number}`,
  name: `Café ${number}`,
  stock: number % 40,
  price: 1_000 + number,
  cost: undefined,
  variants: [{ id: "s", stock: 3 }],
});

/**
 * Sale 90 is dated 90 minutes after the epoch, 1970-01-01T01:30. With 400 products, sale 450
 * refers to p50, so each sale points to a product that exists.
 */
const createSale = (number: number) => ({
  id: `v${number}`,
  total: 2_000 + number,
  createdAt: new Date(number * 60_000).toISOString(),
  items: [{ productId: `p${number % PRODUCT_COUNT}`, name: "Café", quantity: 2, price: 1_000 }],
  localFirst: { pendingSync: false, status: "synced", operation: "create", clientMutationId: `m${number}` },
});

/**
 * Sale v0 is present three times over: as a synced sale, as a pending one, and through its
 * mutation m0 in the outbox. That lets a test see whether a restore would send it again. The debt
 * goes into localStorage, not into the database.
 */
async function fillShop(): Promise<void> {
  await page.cacheStoreScopedRecords("inventory", "s1", range(PRODUCT_COUNT, createProduct));
  await page.cacheStoreScopedRecords("sales", "s1", range(SALE_COUNT, createSale));
  await page.cacheStoreScopedRecord("imports", "s1", { id: "i1", key: "s1:i1", name: "Contenedor" });
  await page.cacheStoreScopedRecord("salesPending", "s1", { id: "v0", localFirst: { pendingSync: true } });
  await page.putLocalDbRecord("outbox", { clientMutationId: "m0", storeId: "s1", status: "pending" });
  localStorage.setItem("quorvi-finance-debts:s1", JSON.stringify([{ id: "rent", total: 900 }]));
}

/** The file as it lies on somebody's disk. */
async function backUp(): Promise<string> {
  const { id } = await page.createLocalBackup({ storeId: "s1", storeInfo: { name: "La Esquina" } });
  const record = await page.getLocalDbRecord<{ backup: Blob }>("local_backups", id);
  // A missing record gives an empty text, which the preview then refuses as `backup-file-empty`
  // instead of letting a test pass on nothing.
  return (await record?.backup.text()) ?? "";
}

/**
 * Goes through the preview as a page does, so type, version and digest are checked before the
 * merge sees anything.
 */
async function restore(text: string) {
  const { backup } = await page.previewLocalBackupText(text, "copia.json");
  return page.restoreLocalBackupMerge(backup, { targetStoreId: "s1" });
}

/**
 * The outbox is missing because it is never merged, and the debts because they don't lie in the
 * record cache.
 */
const RESTORED_SOURCES = ["inventory", "sales", "salesPending", "imports"] as const satisfies BackupSource[];

const readShop = () => Promise.all(RESTORED_SOURCES.map((source) => page.listCachedStoreScopedRecords(source, "s1")));

/** Without the marks of a restored copy. */
const dropMarks = ({ restoredFromBackupId: _, restoredAtLocal: __, localFirst: ___, ...row }: LocalDbRecord) =>
  JSON.parse(JSON.stringify(row));

test("a shop that lost its device has each record back, once, and sends none of them", {
  timeout: 600_000,
}, async () => {
  await fillShop();
  const before = await readShop();
  const text = await backUp();
  await takeNewDevice();

  const { restored, skipped } = await restore(text);
  const after = await readShop();
  for (const [place, rows] of before.entries()) expect(after[place]?.map(dropMarks)).toEqual(rows.map(dropMarks));
  expect(restored).toMatchObject({ inventory: PRODUCT_COUNT, sales: SALE_COUNT, imports: 1, finance_debts: 1 });
  expect(skipped).toMatchObject({ outbox: 1, invalid: {} });
  // The comparison above has shown that v0 is back in `salesPending`. Even so, the sync center
  // must not list it as waiting.
  const { outboxOperations, salesPending } = await page.readSyncCenterSources("s1");
  expect([...outboxOperations, ...salesPending]).toEqual([]);

  const again = await restore(text);
  expect(Object.values(again.restored).every((count) => count === 0)).toBe(true);
  expect(again.skipped.existing).toMatchObject({ inventory: PRODUCT_COUNT, sales: SALE_COUNT, finance_debts: 1 });
  // Equal including the marks: a record that is found isn't written again, so it keeps the token
  // and time of the first merge.
  expect(await readShop()).toEqual(after);
  expect(JSON.parse(localStorage.getItem("quorvi-finance-debts:s1") ?? "")).toHaveLength(1);
});

// The 700 sales are written in several transactions. Once more than 600 puts are counted, the next
// sale fails and its unfinished transaction is undone, which leaves 500 stored. The second merge
// adds the other 200 and reports the 500 as well, because the first one threw before it could call
// `onRestored`.
test("what came before the device was full is shown with the rest, once another merge brings that", async () => {
  await page.cacheStoreScopedRecords("sales", "s1", range(700, createSale));
  const backup = JSON.parse(await backUp());
  await takeNewDevice();
  const shown: LocalDbRecord[] = [];
  const merge = () =>
    page.restoreLocalBackupMerge(backup, { stores: ["sales"], onRestored: (_, sales) => shown.push(...sales) });
  // Kept before the spy replaces it, and called with `this`, since the real `put` works only on
  // its own object store.
  const { put } = IDBObjectStore.prototype;
  const filling = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (this: IDBObjectStore, ...row) {
    if (this.name === "sales" && filling.mock.calls.length > 600) throw new DOMException("", "QuotaExceededError");
    return put.apply(this, row);
  });
  await expect(merge()).rejects.toThrow();
  filling.mockRestore();
  expect((await merge()).restored).toEqual({ sales: 200 });
  expect(new Set(shown.map(({ id }) => id)).size).toBe(700);
});

test("what the cloud has takes the place of a restored copy; what it lost stays, and so does a later change", async () => {
  await page.cacheStoreScopedRecords("inventory", "s1", range(3, createProduct));
  const text = await backUp();
  await takeNewDevice();
  await restore(text);
  // A change made to a restored copy: it still carries the `restored` mark, but is now pending,
  // and that has to protect it from the cloud's row.
  const changed = { id: "p2", stock: 1, localFirst: { restored: true, status: "pending", pendingSync: true } };
  await page.cacheStoreScopedRecord("inventory", "s1", changed);

  const cloudRows = ["p0", "p2"].map((id) => ({ id, stock: 77 }));
  await page.reconcileCachedStoreScopedRecords("inventory", "s1", cloudRows);
  const products = await page.listCachedStoreScopedRecords("inventory", "s1");
  // p0 takes the cloud's 77. p1, which the cloud doesn't have, stays with its original stock of 1,
  // and p2 keeps the pending 1 instead of 77.
  expect(products.map(({ id, stock }) => [id, stock])).toEqual(Object.entries({ p0: 77, p1: 1, p2: 1 }));
});

/**
 * Replaces top-level members only. `localData` and its digest stay as they were, so the file isn't
 * refused as damaged, and a member set to undefined disappears from the text.
 */
const changeBackup = (text: string, change: object) => JSON.stringify({ ...JSON.parse(text), ...change });

// `toThrow` looks for a part of the message: "JSON" stands for the parser's own error, the other
// codes are thrown by the preview. The wrong digit leaves valid JSON behind, so only the digest
// can reveal it.
test.each([
  { file: "an empty one", damage: () => " ", code: "backup-file-empty" },
  { file: "one that was cut off", damage: (text: string) => text.slice(0, -200), code: "JSON" },
  { file: "one with a wrong digit", damage: (text: string) => text.replaceAll("1001", "7001"), code: "backup-damaged" },
  { file: "a photo", damage: () => "\u0089PNG", code: "JSON" },
  { file: "another program's", damage: () => '{"products":[]}', code: "backup-invalid-type" },
  {
    file: "one of a later Quorvi",
    damage: (text: string) => changeBackup(text, { schemaVersion: 3 }),
    code: "backup-unsupported-version",
  },
])("of $file nothing is restored", async ({ damage, code }) => {
  await page.cacheStoreScopedRecords("inventory", "s1", range(3, createProduct));
  await expect(page.previewLocalBackupText(damage(await backUp()))).rejects.toThrow(code);
});

test("a preview tells what the file holds, and what won't come back", async () => {
  await fillShop();
  const text = await backUp();
  const preview = await page.previewLocalBackupText(text, " copia.json ");
  expect(preview).toMatchObject({
    storeName: "La Esquina",
    fileName: "copia.json",
    migrationStatus: "local-or-partial",
  });
  expect(preview.counts).toMatchObject({ inventory: PRODUCT_COUNT, sales: SALE_COUNT });
  // Three of five warnings apply: there is an outbox, images are references, and the migration
  // status isn't "complete". The older file below adds the other two, for its version 1 and its
  // missing migration.
  expect(preview.warnings.map((warning) => warning.slice(0, 18))).toEqual([
    ...["El backup contiene", "Las imagenes se re", "El paquete GRELIX "],
  ]);
  const older = changeBackup(text, { schemaVersion: 1, migration: undefined });
  expect((await page.previewLocalBackupText(older)).warnings).toHaveLength(5);
  await expect(page.readLocalBackupFile(null)).rejects.toThrow("backup-file-required");
  // A size is enough: 300 MiB is above the limit of 256 MiB, and the file is refused before its
  // text is asked for.
  const tooLarge = { size: 300 * 1024 * 1024 } as File;
  await expect(page.readLocalBackupFile(tooLarge)).rejects.toThrow("backup-file-too-large");
});

test("a store's own record goes to the store that is open, and imports are known by their key", async () => {
  const localData = {
    // Without their PINs, the profiles in it would open to anybody.
    appMeta: [{ key: "boot:s1", authUid: "s1", profiles: [{ id: "ana", name: "Ana" }] }],
    storeSnapshot: [{ key: "s1", id: "s1", name: "La Esquina" }],
    imports: [{ id: "other", key: "s2:i1" }, { name: "without a name" }],
    settings: [
      { key: "collection-sync:s1:sales:v1", value: { baselineComplete: true } },
      // Would delete the sale in the cloud.
      { key: "pending-deletion:owner:sales:s1-v1", value: { ownerUid: "owner", id: "s1-v1", dueAt: 0 } },
      // Would take the place of what the list of debts says here.
      { key: "kept-debt:s1:rent", value: { storeId: "s1", id: "rent", debt: null, version: 99 } },
    ],
  };
  // Names no store, neither at the top nor in `storeInfo`, so the merge has to refuse it until the
  // caller says where the records go.
  const backup = { reportType: "quorvi_local_backup", schemaVersion: 2, localData };
  await expect(page.restoreLocalBackupMerge(backup)).rejects.toThrow("restore-store-id-required");
  await page.cacheStoreScopedRecord("imports", "s2", { id: "i1", key: "s2:i1" });
  const { restored, skipped } = await page.restoreLocalBackupMerge(backup, { targetStoreId: "s2" });
  expect(restored).toMatchObject({ storeSnapshot: 1, imports: 0, settings: 0 });
  // The import "other" counts as existing because its key s2:i1 is taken, although its id differs
  // from i1. The one without id and key is invalid, and so are the four notes that concern one
  // device.
  expect(skipped).toMatchObject({ existing: { imports: 1 }, invalid: { appMeta: 1, imports: 1, settings: 3 } });
  // The key is now that of the open store, while the id stays as the file has it.
  expect(await page.listLocalDbRecords("storeSnapshot")).toMatchObject([{ key: "s2", id: "s1", name: "La Esquina" }]);
});

test("debts for which the device has no room are named, and come with the next merge", async () => {
  localStorage.setItem("quorvi-finance-debts:s1", JSON.stringify([{ id: "rent", total: 900 }]));
  const text = await backUp();
  await takeNewDevice();
  // Set up only after the backup and the new device, which need a working storage. The merge must
  // not fail over this: it reports one unsaved debt. As nothing was stored, the next merge doesn't
  // take "rent" for a known debt.
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("No room", "QuotaExceededError");
  });
  expect(await restore(text)).toMatchObject({ restored: { finance_debts: 0 }, unsavedDebts: 1 });
  full.mockRestore();
  expect(await restore(text)).toMatchObject({ restored: { finance_debts: 1 }, unsavedDebts: 0 });
});
