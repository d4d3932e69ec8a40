/*
 * Runs the sync checks of products against an in-memory IndexedDB, which the import below must
 * install before the database is opened. The first test puts an operation in the outbox and moves
 * it through its statuses. The other two store products, acknowledge a cloud copy and compare what
 * is left on the device. Nothing here empties the database between tests, so each test works with
 * product and mutation ids of its own.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { markOutboxOperationFailed, setOutboxOperationStatus } from "../../local-first/outboxStatus";
import { acknowledgeSyncedInventoryRecord, assertPredecessorSynced } from "./syncedProduct";

function makeProduct(id: string, waitingChange = ""): InventoryProduct {
  // An empty waitingChange gives a product without any marks of waiting. Otherwise the mutation id
  // is the link by which the predecessor is looked up in the outbox.
  const localFirst = waitingChange ? { pendingSync: true, clientMutationId: waitingChange } : {};
  return { id, storeId: "s1", name: "Café", stock: 8, price: 100, localFirst };
}

test("an edit waits for the one before it, unless somebody has discarded that one", async () => {
  const opened = makeProduct("coffee", "edit-1");
  await enqueueOutboxOperation({
    clientMutationId: "edit-1",
    storeId: "s1",
    entityType: "product",
    entityId: "coffee",
  });
  await expect(assertPredecessorSynced(opened)).rejects.toThrow("inventory-previous-change-pending");
  // A failed operation still blocks the next edit, just as a pending or syncing one does. Only the
  // change to "discarded" below lets it through.
  await markOutboxOperationFailed("edit-1", new Error("offline"));
  await expect(assertPredecessorSynced(opened)).rejects.toThrow("inventory-previous-change-pending");
  await setOutboxOperationStatus("edit-1", "discarded");
  await assertPredecessorSynced(opened);
  // The product says that it waits, but the outbox holds no operation with that id, so there is
  // nothing to wait for.
  await assertPredecessorSynced(makeProduct("coffee", "never-queued"));
});

test("the device learns what the cloud made of an edit, and keeps what the cloud doesn't know yet", async () => {
  const ids = ["plain", "sold", "edited"];
  // "edited" already carries a later edit than "edit-2", the one that is acknowledged below.
  for (const id of ids) await putLocalDbRecord("inventory", makeProduct(id, id === "edited" ? "edit-3" : "edit-2"));
  const inventoryPlan = [{ productId: "sold" }];
  // The queued sale names "sold" in its plan, which is what makes the device keep that product's
  // stock.
  await enqueueOutboxOperation({ storeId: "s1", entityType: "sale", entityId: "sale", payload: { inventoryPlan } });

  const stockCounts = { stock: { correction: 2, countedAt: "2026-03-01T10:00:00.000Z" } };
  // "deleted" was never stored, so the update finds no record. It must return null and not create
  // one.
  for (const id of [...ids, "deleted"]) {
    const cloud = { name: "Café molido", stock: 10, stockCounts, localFirst: { pendingSync: false } };
    const synced = { ...makeProduct(id), ...cloud };
    await acknowledgeSyncedInventoryRecord(synced, "edit-2");
  }
  const read = (id: string) => getLocalDbRecord<InventoryProduct>("inventory", id);
  expect(await read("plain")).toMatchObject({ name: "Café molido", stock: 10, stockCounts });
  expect(await read("plain")).toMatchObject({ localFirst: { pendingSync: false } });
  // The device keeps its own units, which don't include the cloud's correction. So it doesn't take over the count
  // either, or a later count would be compared with it.
  expect(await read("sold")).toMatchObject({ name: "Café molido", stock: 8, stockCounts: undefined });
  // The whole record is compared, because an acknowledgement of "edit-2" may touch nothing while
  // "edit-3" waits.
  expect(await read("edited")).toEqual(makeProduct("edited", "edit-3"));
  expect(await read("deleted")).toBeNull();
});

test("a sale that is made while the device takes over the cloud's copy keeps its units", async () => {
  const tea = makeProduct("tea", "edit-4");
  await putLocalDbRecord("inventory", tea);
  // Not awaited on purpose: the call has noted its time and is still listing the queued sales when
  // the next line writes the sale.
  const takingOver = acknowledgeSyncedInventoryRecord({ ...tea, name: "Té verde", localFirst: {} }, "edit-4");
  // No queued sale names this product, so its units are kept by the time stamp alone. The extra
  // second puts the stamp clearly after the noted time, even if both calls fall in the same
  // millisecond.
  await putLocalDbRecord("inventory", { ...tea, stock: 7, updatedAtLocal: new Date(Date.now() + 1_000).toISOString() });
  expect(await takingOver).toMatchObject({ name: "Té verde", stock: 7 });
});
