import { getLocalStoreNameForCollection, type SyncedCollection } from "../../core/backend/collectionSettings";
import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import { mergeRowsIntoState, replaceStoreRows, type StoredRecord, useCollections } from "../state/collections";
import { getAccountEpoch } from "../state/resetAccount";

/** The lists that hold, or soon will, all that the device has of one store. From then on each change is shown by itself. */
let opened = "";
const loading = new Map<SyncedCollection, Promise<void>>();

export async function showDeviceList(name: SyncedCollection, storeId: string): Promise<void> {
  const scope = `${getAccountEpoch()}:${storeId}`;
  if (scope !== opened) loading.clear();
  opened = scope;
  const isLoading = loading.get(name) ?? readDeviceList(name, storeId);
  loading.set(name, isLoading);
  // Without the device's copy the cloud's has to do. The next page asks again.
  await isLoading.catch(() => loading.delete(name));
}

/** What changes in memory while the device is read is newer: a sale made meanwhile keeps its effect. */
async function readDeviceList(name: SyncedCollection, storeId: string): Promise<void> {
  const epoch = getAccountEpoch();
  const before: readonly object[] = useCollections.getState()[name];
  const rows = await listCachedRecordsInTurns<StoredRecord>(getLocalStoreNameForCollection(name), storeId);
  if (epoch !== getAccountEpoch()) return;
  const held = useCollections.getState()[name] as StoredRecord[];
  const known = held === before ? undefined : new Set(before);
  const changed = known ? held.filter((row) => row.storeId === storeId && !known.has(row)) : [];
  replaceStoreRows(name, storeId, rows as never[]);
  mergeRowsIntoState(name, changed as never[]);
}
