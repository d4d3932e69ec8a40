/*
 * Checks backups from the stored record to the finished file: what is redacted, whether sizes and
 * hashes hold, how cloud and device rows are merged, and which backups are kept. The tests run
 * against an in-memory IndexedDB, and each one gets a new database and freshly loaded modules, so
 * nothing cached or stored by one test reaches the next.
 */
import "fake-indexeddb/auto";
import { createHash } from "node:crypto";
import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";

async function openPage() {
  // Makes the imports below load the modules anew, so that state held in a module doesn't outlive
  // its test.
  vi.resetModules();
  const modules = await Promise.all([import("./backupFile"), import("../recordCache"), import("../localDatabase")]);
  const [backups, cache, database] = modules;
  return { ...backups, ...cache, ...database, ...(await import("./canonicalJson")) };
}

let page: Awaited<ReturnType<typeof openPage>>;

beforeEach(async () => {
  // The new database has to be in place before the modules load and start to use it.
  vi.stubGlobal("indexedDB", new IDBFactory());
  localStorage.clear();
  page = await openPage();
  // Vitest runs a function returned from beforeEach after the test. This one undoes the faked date
  // of the last test.
  return () => vi.useRealTimers();
});

const SECRETS = ["4321", "w-token", "i-key", "pbkdf2-hash", "APP_USR-12-ab"];

test("no credential gets into the file, which tells where there was one", async () => {
  // Covers two cases: a token inside a free text, where only the token is replaced, and a field
  // that is a credential as a whole and is left out.
  await page.cacheStoreScopedRecord("customers", "s1", {
    id: "rosa",
    note: "Pagó con APP_USR-12-ab ayer",
    authorization: "Bearer w-token",
  });
  // The pin occurs once as a text and once as a number, since both forms must go.
  const backup = await page.buildLocalBackup({
    storeInfo: { id: "s1", whatsappAccessToken: "w-token", tokenStatus: "ok", invoiceApiKey: "i-key" },
    profiles: [{ id: "ana", pin: "4321", pinHash: "pbkdf2-hash", passwordUpdatedAt: "2026" }],
    migrationData: { collections: { profiles: [{ id: "eva", storeId: "s1", pin: 4321 }] } },
  });
  const text = JSON.stringify(backup);
  for (const secret of SECRETS) expect(text).not.toContain(secret);
  expect(backup.localData.customers).toMatchObject([{ note: "Pagó con [mp-token-redacted] ayer" }]);
  expect(backup.storeInfo).toMatchObject({ tokenStatus: "ok" });
  // The cloud's profile and the one from the request end up in one list. A field such as
  // passwordUpdatedAt stays, because it tells only when a password changed.
  expect(backup.migration.data.profiles).toEqual([
    { id: "eva", storeId: "s1" },
    { id: "ana", passwordUpdatedAt: "2026" },
  ]);
  // The paths name each removed field but not its value. The store's keys appear twice because no
  // snapshot is cached here, so storeInfo also serves as the snapshot. The customer's note isn't
  // listed, as the field itself was kept.
  expect(backup.migration.manifest.excludedSecurityFields).toEqual([
    "backup.cloudCollections.profiles[0].pin",
    "backup.localData.customers[0].authorization",
    "backup.profiles[0].pin",
    "backup.profiles[0].pinHash",
    "backup.storeInfo.invoiceApiKey",
    "backup.storeInfo.whatsappAccessToken",
    "backup.storeSnapshot.invoiceApiKey",
    "backup.storeSnapshot.whatsappAccessToken",
  ]);
});

test("whoever receives the file can tell that it is whole", async () => {
  const photo = "data:image/png;base64,AAAA";
  // An undefined cost vanishes in JSON and a Date becomes a text. The hashes must match what a
  // reader parses from the file, not the objects in memory.
  const products = [
    { id: "tea", name: "Té", cost: undefined, soldAt: new Date(0), image: photo },
    { id: "bun", name: "Almojábana", image: "https://quorvi.test/bun.png", website: "https://quorvi.test" },
  ];
  await page.cacheStoreScopedRecords("inventory", "s1", products);
  const coverage = [{ source: "account:inventory", collection: "inventory", status: "complete" as const }];
  const backup = await page.buildLocalBackup({ storeId: "s1", migrationData: { coverage } });

  // The stated size is that of the document without the sizeBytes field, so the field is taken out
  // before measuring.
  const { sizeBytes, ...saved } = JSON.parse(JSON.stringify(backup));
  const { manifest, ...core } = saved.migration;
  // Computed with Node's own SHA-256, independent of the code that wrote the manifest.
  const hash = (value: unknown) => createHash("sha256").update(page.stringifyCanonicalJson(value)).digest("hex");
  expect(manifest.integrity.payloadSha256).toBe(hash(core));
  expect(manifest.collections.inventory).toEqual({
    records: 2,
    sizeBytes: Buffer.byteLength(JSON.stringify(core.data.collections.inventory)),
    sha256: hash(core.data.collections.inventory),
  });
  expect(sizeBytes).toBe(Buffer.byteLength(JSON.stringify(saved)));
  expect(manifest).toMatchObject({ status: "complete", totals: { records: 3, assets: 2 } });
  // The website is an address too, but nothing in its path speaks of media, so there are two
  // assets and not three.
  expect(manifest.assets).toMatchObject([
    { path: "collections.inventory[0].image", strategy: "reference" },
    { path: "collections.inventory[1].image", strategy: "embedded", contentType: "image/png", sizeBytes: 26 },
  ]);
  expect(saved.metadata).toMatchObject({ scope: "global", source: "local-indexeddb" });
});

test("the cloud's row counts, unless this device still has to tell it of a change", async () => {
  // Four cases: tea has no pending change, bun has one, new is unknown to the cloud, and jam was
  // restored from a backup.
  await page.cacheStoreScopedRecords("inventory", "s1", [
    { id: "tea", stock: 1 },
    { id: "bun", stock: 1, localFirst: { status: "pending" } },
    { id: "new", stock: 1 },
    // From an earlier backup.
    { id: "jam", stock: 1, localFirst: { status: "local_only", restored: true } },
  ]);
  await page.cacheStoreScopedRecord("salesPending", "s1", { id: "sale", total: 5 });
  // The cloud states a stock of 9 throughout, so a 1 in the result can only come from the device.
  const inventory = ["tea", "bun", "jam"].map((id) => ({ id, storeId: "s1", stock: 9, name: id }));
  const { migration, metadata } = await page.buildLocalBackup({
    storeId: "s1",
    migrationData: { collections: { inventory: [...inventory, { id: "far", storeId: "s2" }], sales: [] } },
  });
  const { collections } = migration.data;
  // Bun keeps the device's stock of 1 but gains the cloud's name, so the two rows are merged and
  // not swapped. The row that only the device has comes last, and the one of store s2 is dropped.
  expect(collections.inventory?.map(({ id, stock, name }) => [id, stock, name])).toEqual([
    ...[["tea", 9, "tea"] as unknown[], ["bun", 1, "bun"], ["jam", 9, "jam"]],
    ["new", 1, undefined],
  ]);
  expect(collections.sales).toMatchObject([{ id: "sale" }]);
  expect(metadata.source).toBe("local-indexeddb-and-cloud-snapshot");
  expect(migration.manifest.status).toBe("local-or-partial");
});

test("a backup of a part of the store says so", async () => {
  // "passwords" is no source and is ignored. The others come back in the order of the source list,
  // not of the request.
  const backup = await page.buildLocalBackup({ storeId: "s1", stores: ["customers", "inventory", "passwords"] });
  expect(backup.metadata).toMatchObject({ scope: "partial", stores: ["inventory", "customers"] });
  expect(backup.counts).toEqual({ inventory: 0, customers: 0 });
  await expect(page.buildLocalBackup({})).rejects.toThrow("backup-store-id-required");
});

test("a store keeps its last seven automatic backups, half an hour apart, and all that people made", async () => {
  // Only Date is faked: the timers stay real, so that asynchronous database work can still finish.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2026-03-07T10:20:30.456Z") });
  expect(await page.shouldCreateAutoBackup("s1")).toBe(true);
  const manual = await page.createLocalBackup({ storeId: "s1", stores: ["customers"] });
  expect(manual.id).toBe("s1-manual-2026-03-07T10-20-30-456Z");
  // Eight automatic backups, a minute apart, are one more than is kept. The manual one is older
  // than all of them and must still survive.
  for (let count = 0; count < 8; count++) {
    vi.setSystemTime(Date.now() + 60_000);
    await page.createLocalBackup({ storeId: "s1", stores: ["customers"], type: "auto" });
  }
  const status = await page.getLocalBackupStatus("s1");
  expect(status.backups.map(({ type }) => type)).toEqual([...Array(7).fill("auto"), "manual"]);
  expect(status).toMatchObject({ lastManualBackupAt: manual.generatedAt, lastBackupSize: expect.any(Number) });
  const [kept] = await page.listLocalDbRecords<{ backup: Blob }>("local_backups", ({ backup }) => backup.size > 0);
  expect(JSON.parse((await kept?.backup.text()) ?? "")).toMatchObject({ reportType: "quorvi_local_backup" });

  const last = Date.parse(status.lastAutoBackupAt);
  vi.setSystemTime(last + 29 * 60_000);
  // After 29 minutes it is too early; at exactly 30 the next backup is due.
  expect(await page.shouldCreateAutoBackup("s1")).toBe(false);
  vi.setSystemTime(last + 30 * 60_000);
  expect(await page.shouldCreateAutoBackup("s1")).toBe(true);
});
