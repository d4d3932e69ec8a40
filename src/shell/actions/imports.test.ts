/*
 * Runs the import actions against an in-memory IndexedDB and a test shop whose cloud the tests
 * read and write directly. A test saves through the actions, empties the outbox with `send`, and
 * plays another device by changing the cloud's copy by hand. It then compares what
 * `refreshImports` gives with what the cloud holds. The session and the collections are shared
 * state, so each test starts online, in store "s1", with the imports of the one before it deleted.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { listOutboxOperations } from "../../local-first/outbox";
import { runOutboxSyncExclusive } from "../../local-first/outboxRunner";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { ImportRecord } from "../../suppliers/imports/importRecord";

/**
 * The shop has to be open before the modules below are evaluated. Static imports would run ahead
 * of this line, which is why these are awaited one by one.
 */
const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { supplierOutboxHandlers } = await import("../../suppliers/sync/supplierOutboxHandlers");
const { updateImportInventoryTransfer } = await import("../../suppliers/imports/transferStore");
const { useCollections } = await import("../state/collections");
const { noteImportChange, noteSentImports } = await import("../state/importChanges");
const { useSession } = await import("../state/session");
const {
  commitImportChange,
  deleteImport,
  followImports,
  queueImportedProduct,
  queueReceipt,
  refreshImports,
  saveImport,
} = await import("./imports");

setAccountDataOwner(session.ownerUid);
const authUser = { uid: session.ownerUid, email: null, displayName: null, isAnonymous: false };

const lamp = { id: "lamp", quantity: 10, unitPriceUsd: 2, imageAsset: "data:image/png;base64,AA" };
const may = { id: "may", name: "Mayo", items: [lamp, { id: "fan", quantity: 5 }] };

/**
 * Joins the suppliers' handlers alone, so these tests send imports without the rest of the
 * application's handlers.
 */
const handlers = joinOutboxHandlers([supplierOutboxHandlers], session);
/**
 * Repeats until a round reports nothing synced, so one operation may follow another, and one that
 * stays in the queue unsent doesn't keep the loop going.
 */
async function send() {
  while ((await runOutboxSyncExclusive({ storeId: "s1", handlers })).synced > 0);
}
const readCloud = (id = "may") => cloud((store) => store.get("imports", id));
const listNames = async () => (await refreshImports()).imports.map(({ name }) => name);

beforeEach(async () => {
  useSession.setState({ authUser, activeStoreId: "s1", isOnline: true });
  // Deletes by the action and sends afterwards, so that the cloud loses them as well. Clearing the
  // device alone would let the next refresh read them back.
  for (const { id } of (await refreshImports()).imports) await deleteImport(id);
  await send();
});

test("an import that is deleted right after an edit stays deleted, here and in the cloud", async () => {
  await saveImport(may);
  await send();
  // The lamp was saved with a data URL, and the cloud's copy has an empty `imageAsset`: the photo
  // itself isn't sent.
  expect(await readCloud()).toMatchObject({
    syncMode: "cloud",
    items: [{ id: "lamp", imageAsset: "" }, { id: "fan" }],
  });
  // Needs an assertion of its own, because `toMatchObject` ignores properties that it isn't given.
  expect(await readCloud()).not.toHaveProperty("key");

  // The test sends nothing between the edit and the deletion, so the deletion has to prevail over
  // an edit made just before it.
  await saveImport({ ...may, name: "Mayo tarde" });
  await deleteImport("may");
  expect(await listNames()).toEqual([]);
  await send();
  expect(await readCloud()).toBeUndefined();
});

test("what another device deletes goes here too, but not what it can't know", async () => {
  await saveImport(may);
  await saveImport({ id: "june", name: "Junio" });
  await send();
  // July has never been sent and June has an edit that still waits, so their absence from the
  // cloud doesn't show that this device should drop them. May is unchanged since it was sent, and
  // is the one to go.
  await saveImport({ id: "july", name: "Julio" });
  await saveImport({ id: "june", name: "Junio tarde" });
  for (const id of ["may", "june"]) await cloud((store) => store.delete("imports", id));
  // Offline the list comes from the device and nothing is taken away: May, June and July are all
  // still there, although the cloud has lost two of them.
  useSession.setState({ isOnline: false });
  expect(await refreshImports()).toMatchObject({ source: "device", imports: { length: 3 } });
  useSession.setState({ isOnline: true });
  // Sorted because the order isn't what this test is about.
  expect((await listNames()).sort()).toEqual(["Julio", "Junio tarde"]);
});

test("an edit doesn't bring back what another device has deleted, and a person deletes it here too", async () => {
  await saveImport(may);
  await send();
  await cloud((store) => store.delete("imports", "may"));
  // The cloud no longer has May when this edit is sent. The edit must be refused there instead of
  // creating the import anew, while the device keeps showing what was typed.
  await saveImport({ ...may, name: "Mayo tarde" });
  await send();
  expect(await readCloud()).toBeUndefined();
  expect(await listNames()).toEqual(["Mayo tarde"]);
  // A function rather than a value, since the queue is read twice: once with the refused edit in
  // it, and once after the deletion has cleared it.
  const listRefused = async () => (await listOutboxOperations()).filter(({ status }) => status === "conflict");
  expect(await listRefused()).toMatchObject([{ lastError: "import-deleted-elsewhere" }]);

  // Deleting it here must also take the refused operation out of the queue, or the conflict would
  // outlive the import it is about.
  await deleteImport("may");
  await send();
  expect(await listNames()).toEqual([]);
  expect(await listRefused()).toEqual([]);
});

test("the newer copy holds, and a photo stays on the device that has it", async () => {
  const { updatedAt } = await saveImport(may);
  await send();
  const change = (fields: Partial<ImportRecord>) =>
    cloud((store) => store.set("imports", "may", { ...store.get("imports", "may"), ...fields }));
  // One second older than the device's copy, so the name from the cloud loses and "Mayo" stays.
  await change({ name: "Otro", updatedAt: new Date(Date.parse(updatedAt) - 1_000).toISOString() });
  expect(await listNames()).toEqual(["Mayo"]);
  // With equal times the cloud's copy wins, which gives the name "Otro". The lamp's photo is still
  // the device's own, because the cloud's copy has none to offer.
  await change({ name: "Otro", updatedAt });
  expect(await refreshImports()).toMatchObject({
    source: "cloud",
    imports: [{ name: "Otro", updatedAt, items: [{ imageAsset: lamp.imageAsset }, {}] }],
  });
});

/**
 * Far later than any time this device writes, so the cloud's copy counts as the newer one however
 * fast the test runs.
 */
const LATER = "2999-01-01T00:00:00.000Z";

// Both devices start from lamp 10, fan 5, cup 3. This one makes it lamp 12, bag 1 and drops the
// cup; the other makes it lamp 20, fan 6, cup 4, mat 2. Changes of one side alone always stay: fan
// 6, bag 1, mat 2. Where both touched an item, the newer side decides: "before" gives lamp 12 and
// no cup, "after" gives lamp 20 and cup 4. The newer side's items come first in the list.
test.each([
  { when: "before", amounts: { lamp: 12, fan: 6, bag: 1, mat: 2 } },
  { when: "after", amounts: { lamp: 20, fan: 6, cup: 4, mat: 2, bag: 1 } },
  // As it can wait on a device since an older version of the application.
  { when: "after", isOld: true, amounts: { lamp: 20, fan: 6, cup: 4, mat: 2, bag: 1 } },
])("an import that another device changed $when this one has the edits of both", async ({ when, isOld, amounts }) => {
  const list = (items: Record<string, number>) => Object.entries(items).map(([id, quantity]) => ({ id, quantity }));
  const opened = await saveImport({ id: "may", name: "Mayo", items: list({ lamp: 10, fan: 5, cup: 3 }) });
  await send();
  const edited = { ...opened, name: "Mayo y junio", items: list({ lamp: 12, fan: 5, bag: 1 }) };
  const { updatedAt: editedAt } = await saveImport(edited, opened);
  const [waiting] = await listOutboxOperations({ status: "pending" });
  // The waiting operation carries what the import was before the edit. Items that the edit changed
  // or removed are there in full, and the untouched fan only as its id.
  const { earlierImport, ...oldPayload } = waiting?.payload ?? {};
  expect(earlierImport).toMatchObject({ items: [{ id: "lamp" }, "fan", { id: "cup" }] });
  // Puts the same operation back without the earlier import, so the joining has to manage without
  // knowing what this device changed.
  if (isOld) await putLocalDbRecord("outbox", { ...waiting, payload: oldPayload });

  // A single millisecond before this device's edit is enough to make the cloud's copy the older
  // one.
  const updatedAt = when === "after" ? LATER : new Date(Date.parse(editedAt) - 1).toISOString();
  const elsewhere = { notes: "Llega el viernes", items: list({ lamp: 20, fan: 6, cup: 4, mat: 2 }), updatedAt };
  await cloud((store) => store.set("imports", "may", { ...store.get("imports", "may"), ...elsewhere }));
  await send();
  const [joined] = (await refreshImports()).imports;
  // With the earlier import known, the name counts as changed here alone and survives even a newer
  // cloud copy. Without it, nothing tells who changed the name, and the newer copy's "Mayo" holds.
  expect(joined).toMatchObject({ name: isOld ? "Mayo" : "Mayo y junio", notes: "Llega el viernes" });
  // Compares lists of pairs, so the order of the items is checked along with their quantities.
  expect(joined?.items.map(({ id, quantity }) => [id, quantity])).toEqual(Object.entries(amounts));
  // The totals must be counted again after joining: 4 products in the "before" case, 5 in the
  // "after" cases, which neither device's own total would guarantee.
  expect(joined?.totals.productsCount).toBe(Object.keys(amounts).length);
  // The device and the cloud must end with the same items and the same time, or the next refresh
  // would see a difference again.
  expect(await readCloud()).toMatchObject({ updatedAt: joined?.updatedAt, items: joined?.items });
});

test("an import that was open while another device's edit came keeps that edit when it is saved", async () => {
  const opened = await saveImport(may);
  await send();
  const elsewhere = { name: "Mayo y junio", items: [...opened.items, { id: "cup" }], updatedAt: LATER };
  await cloud((store) => store.set("imports", "may", { ...store.get("imports", "may"), ...elsewhere }));
  await refreshImports();
  // The second argument is what the form was opened with. Compared with it only `notes` has
  // changed, so the name and the cup that came in meanwhile stay, though the saved object has
  // neither.
  const saved = await saveImport({ ...opened, notes: "Llega el viernes" }, opened);
  expect(saved).toMatchObject({ name: "Mayo y junio", items: [{}, {}, { id: "cup" }], notes: "Llega el viernes" });
});

test("goods that two devices enter apart from each other are in the inventory for both", async () => {
  const saved = await saveImport(may);
  await send();
  const change = { storeId: "s1", importId: "may", receiptId: "own", status: "applied" };
  const damagedUnits = [{ receiptId: "own", itemId: "lamp", quantity: 1 }];
  // The transfer is updated inside the transaction that `commitImportChange` gives, and the
  // changed record is handed back to it.
  await commitImportChange(saved, async (transaction) => ({
    importRecord: await updateImportInventoryTransfer(transaction, {
      ...change,
      importedItemIds: ["lamp"],
      damagedUnits,
    }),
  }));
  const damagedElsewhere = [{ receiptId: "other", itemId: "fan", quantity: 2 }];
  const others = {
    status: "applied",
    importedItemIds: ["fan"],
    damagedUnits: damagedElsewhere,
    updatedAt: "2999-01-01T00:00:00.000Z",
  };
  const other = { name: "De otra caja", updatedAt: "2999-01-01T00:00:00.000Z", inventoryTransfer: others };
  await cloud((store) => store.set("imports", "may", { ...store.get("imports", "may"), ...other }));
  await send();
  // Both devices' goods are kept, the cloud's first: fan with its 2 damaged units, then lamp with
  // 1. The cloud's time is the later one, so a plain "newer wins" would have lost the lamp.
  const inventoryTransfer = { importedItemIds: ["fan", "lamp"], damagedUnits: [...damagedElsewhere, ...damagedUnits] };
  const joined = { name: "De otra caja", inventoryTransfer };
  expect(await readCloud()).toMatchObject(joined);
  expect((await refreshImports()).imports).toMatchObject([joined]);

  // Taking the lamp out again must also take its damaged unit, and must leave alone what the other
  // device entered. Joining with the cloud's copy must not bring the lamp back.
  await commitImportChange(saved, async (transaction) => ({
    importRecord: await updateImportInventoryTransfer(transaction, { ...change, removeImportedItemIds: ["lamp"] }),
  }));
  await send();
  expect(await readCloud()).toMatchObject({
    inventoryTransfer: { importedItemIds: ["fan"], damagedUnits: damagedElsewhere },
  });
});

test("a page shows what the device has, and follows what other devices change, or have joined with its own", async () => {
  let shown: string[] | undefined;
  const stop = followImports((imports) => {
    shown = imports.map(({ name }) => name);
  });
  // The first showing comes after a read of the device, so `shown` is undefined until then and has
  // to be polled.
  await expect.poll(() => shown).toEqual([]);
  await cloud((store) => store.set("imports", "june", { id: "june", storeId: "s1", name: "Junio" }));
  // Writing to the cloud directly tells the page nothing. This note is what makes it read the
  // cloud again.
  noteImportChange();
  await expect.poll(() => shown).toEqual(["Junio"]);
  const [june] = (await refreshImports()).imports;
  await saveImport({ ...june, name: "Junio tarde" });
  // The new name is on the device already, and this note makes the page show it.
  noteSentImports();
  await expect.poll(() => shown).toEqual(["Junio tarde"]);
  stop();
});

test("a product that was completed by hand, and what its import notes of it, are kept together or not at all", async () => {
  const importRecord = await saveImport(may);
  const items = [{ itemId: "lamp", receivedQuantity: 10 }];
  const { receipt } = await queueReceipt(importRecord, { items });
  const context = { importId: "may", importCode: "", receiptId: receipt.id };
  // Each call has its own product id, so a failed save can be told from the next one in the
  // inventory.
  const save = (id: string, importItemId = "lamp") => {
    const product = { id, storeId: "s1", name: "Lámpara", stock: 9 };
    const change = { mode: "create", product, createdAt: product.id, lotIdPrefix: "" } as const;
    return queueImportedProduct(change, { ...context, importItemId, quantity: 10, queueIndex: 0, queueSize: 1 });
  };
  const readTransfer = async () => (await refreshImports()).imports[0]?.inventoryTransfer;

  // Kept so that the mock can pass other stores' writes on to the real method, with the right
  // `this`.
  const put = IDBObjectStore.prototype.put;
  // Fails only writes to `import_receipts`, as a full device would. A product stored without its
  // receipt would show up as "p1" in the inventory.
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (this: IDBObjectStore, record) {
    if (this.name === "import_receipts") throw new DOMException("full", "QuotaExceededError");
    return put.call(this, record);
  });
  await expect(save("p1")).rejects.toThrow("full");
  full.mockRestore();
  expect(await getLocalDbRecord("inventory", "p1")).toBeNull();
  // After the failure the lamp must still be pending, so that it can be completed again.
  expect(await readTransfer()).toMatchObject({ importedItemIds: [], pendingItemIds: ["lamp"] });

  expect(await save("p2")).toMatchObject({ queued: true, product: { id: "p2", stock: 9 } });
  expect(await getLocalDbRecord("inventory", "p2")).toMatchObject({ name: "Lámpara" });
  expect(await readTransfer()).toMatchObject({ importedItemIds: ["lamp"], inventoryProductIds: ["p2"] });
  // One save leaves work of both kinds waiting: the product and the import that notes it.
  const waiting = await listOutboxOperations({ status: "pending", storeId: "s1" });
  expect(waiting.map(({ entityType }) => entityType)).toEqual(expect.arrayContaining(["product", "import"]));

  // The inventory already holds goods for the fan of this import, from another receipt. Saving
  // "p3" would count them twice, so it is rejected and nothing of it is stored.
  const elsewhere = { importId: "may", importItemId: "fan", receiptId: "other", quantity: 5 };
  useCollections.setState({ inventory: [{ id: "old", storeId: "s1", name: "Viejo", importSources: [elsewhere] }] });
  await expect(save("p3", "fan")).rejects.toThrow("imported-goods-arrived");
  expect(await getLocalDbRecord("inventory", "p3")).toBeNull();
});
