import { getLocalStoreNameForCollection, type SyncedCollection } from "../../core/backend/collectionSettings";
import { forgetDeletedRecords } from "../../local-first/forgetRecords";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalTransaction } from "../../local-first/localWork";
import { getCachedRecordKey, prepareRecord } from "../../local-first/recordCache";
import { listLocalSyncModules } from "../../local-first/sync/moduleMarkers";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { mergeRowsIntoState, type StoredRecord, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { removeRecordFromState } from "./record";

/**
 * For what somebody has written straight to the cloud, such as a turn of the till or the answer to a request: every page
 * shows it at once, the device keeps it, and the store's other devices ask for it within seconds. Of a record that is known
 * here its changed fields are enough.
 */
export function onCloudRecordsWritten(
  collection: SyncedCollection,
  changes: readonly StoredRecord[],
  reason?: string,
): void {
  const storeId = onCloudRecordsReceived(collection, changes);
  tellOtherDevices(collection, { storeId, reason });
}

/** The same for what a function of the cloud has written: it tells the other devices itself. Gives the records' store. */
export function onCloudRecordsReceived(collection: SyncedCollection, changes: readonly StoredRecord[]): string {
  mergeRowsIntoState(collection, changes);
  const changedIds = new Set(changes.map(({ id }) => id));
  const shown: readonly { id: string; storeId?: string }[] = useCollections.getState()[collection];
  const records = shown.filter(({ id }) => changedIds.has(id));
  // Another store can have been opened since it was written.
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
  removeRecordFromState(collection, id);
  keep(forgetDeletedRecords(getActiveStoreId(useSession.getState()), [{ collectionName: collection, id }]));
  tellOtherDevices(collection, { reason });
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
