import { getLocalStoreNameForCollection, type SyncedCollection } from "../../core/backend/collectionSettings";
import { forgetDeletedRecords } from "../../local-first/forgetRecords";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalTransaction } from "../../local-first/localWork";
import { getCachedRecordKey, prepareRecord } from "../../local-first/recordCache";
import { listLocalSyncModules } from "../../local-first/sync/moduleMarkers";
import { readInTurn } from "../loading/refreshCollections";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { mergeRowsIntoState, type StoredRecord, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { removeRecordFromState } from "./record";

/**
 * Call it after writing straight to the cloud, as for a shift at the till or the answer to a request. Every page shows
 * the records at once, the device keeps them, and the store's other devices ask for them within seconds. For a known
 * record, its changed fields are enough.
 */
export function onCloudRecordsWritten(
  collection: SyncedCollection,
  changes: readonly StoredRecord[],
  reason?: string,
): void {
  const storeId = onCloudRecordsReceived(collection, changes);
  tellOtherDevices(collection, { storeId, reason });
}

/**
 * Does the same for records that a function of the cloud has written, which tells the other devices itself. Returns the
 * records' store.
 */
export function onCloudRecordsReceived(collection: SyncedCollection, changes: readonly StoredRecord[]): string {
  mergeRowsIntoState(collection, changes);
  const changedIds = new Set(changes.map(({ id }) => id));
  const shown: readonly { id: string; storeId?: string }[] = useCollections.getState()[collection];
  const records = shown.filter(({ id }) => changedIds.has(id));
  // Another store may have been opened since they were written.
  const storeId = records[0]?.storeId || getActiveStoreId(useSession.getState());
  const name = getLocalStoreNameForCollection(collection);
  const merge = async (transaction: LocalTransaction, record: (typeof records)[number]) => {
    // A list that somebody hasn't opened, or left with their account, knows the changed fields alone.
    const held = await transaction.get(name, getCachedRecordKey(name, record));
    return transaction.put(name, prepareRecord(name, record.storeId || storeId, { ...held, ...record }));
  };
  keep(writeLocalDb([name], (transaction) => Promise.all(records.map((record) => merge(transaction, record)))));
  return storeId;
}

export function onCloudRecordDeleted(collection: SyncedCollection, id: string, reason?: string): void {
  const shown: readonly { id: string; storeId?: string }[] = useCollections.getState()[collection];
  // Another store may have been opened since it was deleted.
  const storeId = shown.find((record) => record.id === id)?.storeId || getActiveStoreId(useSession.getState());
  removeRecordFromState(collection, id, { storeId });
  keep(forgetDeletedRecords(storeId, [{ collectionName: collection, id }]));
  tellOtherDevices(collection, { storeId, reason });
}

/** The cloud has put units back on the shelf of this store, and the device doesn't know how many. */
export function onCloudStockReturned(storeId: string): void {
  tellOtherDevices("inventory", { storeId, reason: "authorized-deletion" });
  void readInTurn("inventory", storeId);
}

/** The cloud has it: a device without room for its copy reads it again at the next start. */
function keep(writing: Promise<unknown>): void {
  writing.catch((error) => console.warn("La copia del dispositivo no se actualizó:", error));
}

function tellOtherDevices(
  collection: SyncedCollection,
  { storeId, reason = `${collection}-written` }: { storeId?: string; reason?: string },
): void {
  void touchLocalSyncMarkers(listLocalSyncModules([collection]), { storeId, reason });
}
