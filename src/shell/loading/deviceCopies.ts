import { getLocalStoreNameForCollection, type SyncedCollection } from "../../core/backend/collectionSettings";
import { trackLocalFirstCacheRead } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { isFirestoreDebugEnabled } from "../../core/diagnostics/firestoreDebug/metrics";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { getLocalFirstCacheTtlMs } from "../../local-first/recordFreshness";
import { type StoredRecord, useCollections } from "../state/collections";
import { countLeftOut } from "../state/oldOrders";
import { getStoreRecords } from "../state/storeRecords";

/**
 * Whether the device has once read all of it, and whether the cloud was asked not long ago. What other devices changed since,
 * they tell.
 */
export async function readCopyAge(name: SyncedCollection, storeId: string) {
  const state = await readCollectionSyncState(storeId, name);
  const ageMs = Date.now() - Date.parse(state?.savedAt ?? "");
  const ttlMs = getLocalFirstCacheTtlMs(getLocalStoreNameForCollection(name));
  const isWhole = state?.baselineComplete === true;
  return { ageMs: ageMs || null, ttlMs, isWhole, isFresh: isWhole && ageMs >= 0 && ageMs < ttlMs };
}

export const listHeldRows = ({ name, storeId }: { name: SyncedCollection; storeId: string }) =>
  getStoreRecords(useCollections.getState()[name] as StoredRecord[], storeId);

/** How many records of a store the device has, those included that stay out of memory. */
export const countHeldRows = (list: { name: SyncedCollection; storeId: string }): number =>
  listHeldRows(list).length + countLeftOut(list.name, list.storeId);

/** Counts for support how much of a page came from the device itself. */
export async function countCopyRead(name: SyncedCollection, storeId: string): Promise<void> {
  if (!isFirestoreDebugEnabled()) return;
  const { isFresh, ...age } = await readCopyAge(name, storeId);
  const count = countHeldRows({ name, storeId });
  const result = isFresh ? "hit" : count ? "stale" : "miss";
  const storeName = getLocalStoreNameForCollection(name);
  trackLocalFirstCacheRead({ module: name, storeName, storeId, result, count, ...age });
}
