/*
 * Checks how markers are built, read and compared, then how a touch brings them to a store's
 * document on a running backend and to the device's settings in a fake IndexedDB. Before each test
 * the cloud and the device hold the same two markers, so a test moves one side and asks which
 * modules count as changed. The backend, the connected owner and the one touch function serve the
 * whole run. What a touch couldn't tell outlives its call, while the reset covers just the store's
 * document and the device's markers.
 */
import "fake-indexeddb/auto";
import { doc, getDoc } from "firebase/firestore";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { isShortNews } from "../../../backend/rights/storeNews";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { type Client, connectClient } from "../../../backend/testing/connectClient";
import { withStore } from "../../../backend/testing/storeData";
import {
  buildLocalSyncMarkers,
  formatLocalSyncModuleList,
  listChangedLocalSyncModules,
  listLocalSyncCollections,
  normalizeLocalSyncMarkers,
  readLocalSyncModuleMarkers,
  saveLocalSyncModuleMarkers,
} from "./moduleMarkers";
import { createTouchLocalSyncMarkers } from "./touchLocalSyncMarkers";

let owner: Client;
// Vitest lifts this call above the imports, when neither storeDoc nor owner has a value yet. That
// works because storeDoc is named inside accountDoc, which runs once a test asks for a document.
vi.mock("../../core/backend/accountPaths", () => ({ accountDoc: (_name: string, id: string) => storeDoc(id) }));
const storeDoc = (id: string) => doc(owner.db, `artifacts/QUORVI/accounts/${owner.uid}/public/data/stores/${id}`);

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  owner = await connectClient(backend, { email: "owner@quorvi.test" });
});
afterAll(async () => {
  await owner.close();
  await backend.close();
});

const NOW = "2026-03-05T10:00:00.000Z";

test("markers name the known modules once, with the time and a short reason", () => {
  // "payments" isn't a key of the modules, and " sales " is trimmed before duplicates go, so four
  // names leave two markers. The reason is cut from 100 characters to 80.
  const markers = buildLocalSyncMarkers(["sales", "payments", " sales ", "settings"], {
    now: NOW,
    reason: "x".repeat(100),
  });
  // The version ends in a random mark, so just its beginning can be compared.
  expect(markers).toEqual({
    sales: {
      version: expect.stringContaining(`${NOW}:sales:`),
      updatedAt: NOW,
      reason: "x".repeat(80),
      schemaVersion: 1,
    },
    settings: {
      version: expect.stringContaining(`${NOW}:settings:`),
      updatedAt: NOW,
      reason: "x".repeat(80),
      schemaVersion: 1,
    },
  });
});

test("stored markers are read in every form that they were written in", () => {
  // A bare string is trimmed and serves as version and time. An object without version or
  // updatedAt falls back to its date. One with a reason alone, a number, and a name that isn't a
  // module give no marker.
  const stored = {
    sales: " v1 ",
    orders: { date: "v2" },
    inventory: { reason: "no version" },
    finances: 3,
    payments: "v",
  };
  expect(normalizeLocalSyncMarkers(stored)).toMatchObject({
    sales: { version: "v1", updatedAt: "v1" },
    orders: { version: "v2", updatedAt: "v2", schemaVersion: 1 },
  });
  // toMatchObject lets extra keys pass, so the keys are compared on their own.
  expect(Object.keys(normalizeLocalSyncMarkers(stored))).toEqual(["sales", "orders"]);
  expect(normalizeLocalSyncMarkers(undefined)).toEqual({});
});

test("a module has changed when the cloud's marker isn't the device's", () => {
  // Orders match. Sales differ, and the device has no marker for inventory, so both are listed, in
  // the order of the module table. Customers are known to the device alone, and without a marker
  // in the cloud there is nothing to catch up with.
  const cloud = { sales: "v2", orders: "v1", inventory: "v1" };
  expect(listChangedLocalSyncModules(cloud, { sales: "v1", orders: "v1", customers: "v1" })).toEqual([
    "inventory",
    "sales",
  ]);
  // Given candidates narrow the answer: inventory and sales differ from the empty map too, but
  // nobody asked for them.
  expect(listChangedLocalSyncModules(cloud, {}, ["orders", "settings"])).toEqual(["orders"]);
});

test("modules have their collections, their place on the device and their names in a sentence", () => {
  // Suppliers bring four collections and settings bring none.
  expect(listLocalSyncCollections(["suppliers", "settings"])).toHaveLength(4);
  const lists = [[], ["sales"], ["inventory", "sales"], ["inventory", "sales", "orders"]];
  expect(lists.map(formatLocalSyncModuleList)).toEqual([
    "",
    "ventas",
    "inventario y ventas",
    "inventario, ventas y pedidos",
  ]);
});

const shell = {
  getActiveStoreId: () => "s1",
  isCloudSessionReady: vi.fn(() => true),
  keepMarkers: vi.fn(),
};
const touch = createTouchLocalSyncMarkers(shell);
/**
 * Gives the markers as they are stored, without normalizing, so a test can tell a bare "v1" from a
 * marker that was written anew.
 */
const readCloudMarkers = async () => (await getDoc(storeDoc("s1"))).get("localSync.modules");

beforeEach(async () => {
  await withStore(backend, owner.uid, (account) => {
    account.set("stores", "s1", { name: "La Esquina", localSync: { modules: { orders: "v1", sales: "v1" } } });
  });
  await saveLocalSyncModuleMarkers("s1", { orders: "v1", sales: "v1" });
});

test("a change is told in the store's document, where the other markers stay", async () => {
  const markers = await touch(["sales", "finances"], { reason: "outbox-pos" });
  const cloud = await readCloudMarkers();
  // The bare "v1" of orders comes back as a whole marker with the default reason and schema
  // version, yet its version stays, so no device reads orders again.
  expect(cloud).toEqual({ ...markers, orders: { version: "v1", updatedAt: "v1", reason: "", schemaVersion: 1 } });
  // The device had caught up with the old sales marker, so it may take over the new one and
  // needn't read its own change.
  expect(listChangedLocalSyncModules(cloud, await readLocalSyncModuleMarkers("s1"))).toEqual([]);
});

test("whatever else somebody wrote there goes with the next change: otherwise the cloud would take none from the staff", async () => {
  const [long, other] = ["x".repeat(1_000), { version: "v1", updatedAt: "v1", by: "somebody" }];
  await withStore(backend, owner.uid, (account) => {
    account.set("stores", "s1", {
      localSync: { note: long, modules: { anything: "v1", orders: long, finances: other } },
    });
  });
  await touch(["sales"]);
  const news = (await getDoc(storeDoc("s1"))).get("localSync");
  // The unknown module is gone, while orders and finances keep their place. Their keys say nothing
  // of length or extra fields, so the backend's own rule judges those next.
  expect(Object.keys(news.modules).sort()).toEqual(["finances", "orders", "sales"]);
  expect(isShortNews(news)).toBe(true);
});

test("what another device changed just before is still to be read", async () => {
  await withStore(backend, owner.uid, (account) => {
    account.set("stores", "s1", { localSync: { modules: { orders: "v2", sales: "v2" } } });
  });
  const markers = await touch(["sales", "finances"]);
  // The cloud's sales were at "v2" and the device's at "v1". Keeping the new sales marker here
  // would hide that unread change, so the device takes over finances alone.
  expect(shell.keepMarkers).toHaveBeenLastCalledWith("s1", { finances: markers?.finances });
  const changed = listChangedLocalSyncModules(await readCloudMarkers(), await readLocalSyncModuleMarkers("s1"));
  expect(changed).toEqual(["sales", "orders"]);
});

test("so is what it changed between two changes that this device tells of in the same moment", async () => {
  // Only the date stands still. Timers keep running, so the exchange with the backend can go on.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(NOW) });
  await touch(["sales"]);
  await withStore(backend, owner.uid, (account) => account.update("stores", "s1", { "localSync.modules.sales": "v2" }));
  // Both touches carry the same time and module, so the random mark alone tells their versions
  // apart. The device keeps the first, since the cloud was at "v2" before the second. With equal
  // versions that "v2" would go unread.
  await touch(["sales"]);
  vi.useRealTimers();
  const changed = listChangedLocalSyncModules(await readCloudMarkers(), await readLocalSyncModuleMarkers("s1"));
  expect(changed).toEqual(["sales"]);
});

test("what couldn't be told is told the next time, and only then", async () => {
  shell.isCloudSessionReady.mockReturnValueOnce(false);
  await touch(["customers"]);
  expect(Object.keys((await touch(["sales"])) ?? {}).sort()).toEqual(["customers", "sales"]);
  // An empty list still sends what is waiting, so null shows that the call before left nothing
  // behind.
  expect(await touch([])).toBeNull();
});

test("what another account's cloud doesn't know is told once the store's own account is open again", async () => {
  expect(await touch(["sales"], { storeId: "theirs" })).toBeNull();
  await withStore(backend, owner.uid, (account) => account.set("stores", "theirs", { name: "El Faro" }));
  // The call names no module: sales come from the touch that found no such store.
  expect(await touch([], { storeId: "theirs" })).toHaveProperty("sales");
});

test("nothing is told of unknown modules, without a session, or of a store that was deleted", async () => {
  expect(await touch(["payments"])).toBeNull();
  shell.isCloudSessionReady.mockReturnValueOnce(false);
  expect(await touch(["sales"])).toBeNull();
  expect(await touch(["sales"], { storeId: "deleted" })).toBeNull();
  // A touch must not create the document, or a deleted store would come back with nothing but
  // markers.
  expect((await getDoc(storeDoc("deleted"))).exists()).toBe(false);
  // Still the bare strings: even rewriting them as whole markers would show here.
  expect(await readCloudMarkers()).toEqual({ orders: "v1", sales: "v1" });
});
