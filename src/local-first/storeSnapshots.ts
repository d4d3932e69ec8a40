/*
 * Writes, reads and marks as stale one record for each store, kept under the store's id.
 */
import { getLocalDbRecord, type LocalDbRecord, putLocalDbRecord, updateLocalDbRecord } from "./localDatabase";
import { markRecordStale, stampRecord } from "./recordStamps";

/** The device's copy of each store's own record: its name, colours and settings. */
export async function cacheStoreSnapshot(storeId: string, record: object): Promise<LocalDbRecord | null> {
  // A blank id writes nothing and gives null. Otherwise the key and the store id go in after the
  // spread, so fields of the same name in the record can't file it under another store.
  const key = storeId.trim();
  return key ? putLocalDbRecord("storeSnapshot", stampRecord<LocalDbRecord>({ ...record, key, storeId: key })) : null;
}

export function getCachedStoreSnapshot(storeId: string): Promise<LocalDbRecord | null> {
  return getLocalDbRecord("storeSnapshot", storeId.trim());
}

export async function markStoreSnapshotStale(
  storeId: string,
  reason = "manual",
): Promise<{ storeName: "storeSnapshot"; storeId: string; count: number }> {
  const marked = await updateLocalDbRecord("storeSnapshot", storeId, (stored) => markRecordStale(stored, reason));
  return { storeName: "storeSnapshot", storeId, count: marked ? 1 : 0 };
}
