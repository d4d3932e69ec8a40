import {
  getLocalStoreNameForCollection,
  type SyncedCollection,
  syncedCollections,
} from "../../core/backend/collectionSettings";
import type { LocalDbRecord } from "../../local-first/localDatabase";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import {
  mergeRowsIntoState,
  replaceStoreRows,
  type StoredRecord,
  showDeviceRows,
  useCollections,
} from "../state/collections";
import { leaveOut } from "../state/oldOrders";
import { getAccountEpoch } from "../state/resetAccount";

/** The lists that hold, or soon will, all that the device has of one store. From then on each change is shown by itself. */
let opened = "";
const loading = new Map<SyncedCollection, Promise<void>>();
const shown = new Set<string>();

const getScope = (storeId: string) => `${getAccountEpoch()}:${storeId}`;

/** Whether a list holds what the device has of a store. It changes together with the list. */
export const isDeviceListShown = (name: SyncedCollection, storeId: string) => shown.has(`${getScope(storeId)}:${name}`);

export async function showDeviceList(name: SyncedCollection, storeId: string): Promise<void> {
  const scope = getScope(storeId);
  if (scope !== opened) loading.clear();
  opened = scope;
  const isLoading = loading.get(name) ?? readDeviceList(name, storeId);
  loading.set(name, isLoading);
  // Without the device's copy, the cloud's has to do. The next page tries again.
  await isLoading.catch(() => loading.delete(name));
}

/**
 * Reads a list from the device. Records that change in memory meanwhile are newer, so a sale made then keeps its
 * effect.
 */
async function readDeviceList(name: SyncedCollection, storeId: string): Promise<void> {
  const epoch = getAccountEpoch();
  const before: readonly object[] = useCollections.getState()[name];
  const rows = await listCachedRecordsInTurns<StoredRecord>(getLocalStoreNameForCollection(name), storeId, (row) =>
    leaveOut(name, row) ? undefined : row,
  );
  if (epoch !== getAccountEpoch()) return;
  const held = useCollections.getState()[name] as StoredRecord[];
  const known = held === before ? undefined : new Set(before);
  const changed = known ? held.filter((row) => row.storeId === storeId && !known.has(row)) : [];
  shown.add(`${getScope(storeId)}:${name}`);
  replaceStoreRows(name, storeId, rows as never[]);
  mergeRowsIntoState(name, changed as never[]);
}

/** Shows records that came back to the device, from a backup or from its history, in the list that has them. */
export function showReturnedRecords(storeName: LocalStoreName, records: readonly LocalDbRecord[]): void {
  const name = syncedCollections.find((collection) => getLocalStoreNameForCollection(collection) === storeName);
  if (name) showDeviceRows(name, records);
}
