import { syncedCollections } from "../../core/backend/collectionSettings";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { type CollectionRef, type StoreCollection, storeDataCollections } from "../../core/rules/storeCollections";
import { groupIds } from "../../local-first/forgetRecords";
import { type Collections, dropRows, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** Single records, in memory: for what goes at once and may come back. */
interface Row {
  id?: string;
  storeId?: string;
}

/** A record that doesn't name its store belongs to the open one. */
const storeOf = (record: Row) => record.storeId || getActiveStoreId(useSession.getState());

function changeRows(name: StoreCollection, change: (rows: Row[]) => Row[]): void {
  useCollections.setState((collections) => ({ [name]: change(collections[name]) }) as Partial<Collections>);
}

/** Removes a record from memory. If two stores use the same id, only the record's own store loses it. */
export function removeRecordFromState(name: StoreCollection, id: string, record: Row = {}): void {
  const isShared = syncedCollections.some((synced) => synced === name);
  const storeId = storeOf(record);
  const isElsewhere = (row: Row) => isShared && Boolean(row.storeId && storeId) && row.storeId !== storeId;
  changeRows(name, (rows) => rows.filter((row) => row.id !== id || isElsewhere(row)));
}

export function addRecordToStateIfMissing(name: StoreCollection, id: string, record: Row): void {
  const storeId = storeOf(record);
  const isSame = (row: Row) => row.id === id && (!row.storeId || row.storeId === storeId);
  changeRows(name, (rows) => (rows.some(isSame) ? rows : [...rows, { ...record, id, storeId }]));
}

/**
 * Changes a store's own record where the list has it: the account may have changed since somebody asked. By its new time the
 * device knows that there is something to keep for the next start.
 */
export function updateStoreInState(storeId: string, change: (store: StoreRecord) => StoreRecord): void {
  const updatedAt = new Date().toISOString();
  useCollections.setState(({ stores }) => ({
    stores: stores.map((store) => (store.id === storeId ? change({ ...store, updatedAt }) : store)),
  }));
}

/** Removes records that neither the cloud nor the device has any more. Some collections have no list in memory. */
export function dropDeletedRecords(storeId: string, refs: readonly CollectionRef[]): void {
  const lists = useCollections.getState();
  for (const [name, ids] of groupIds(refs)) if (name in lists) dropRows(name as StoreCollection, storeId, ids);
}

/** Takes all that a store has in these lists out of them. */
export function emptyStoreInState(storeId: string, names: readonly StoreCollection[]): void {
  const isElsewhere = (row: Row) => storeOf(row) !== storeId;
  useCollections.setState((collections) =>
    Object.fromEntries(names.map((name) => [name, (collections[name] as Row[]).filter(isElsewhere)])),
  );
}

/** Removes everything of a deleted store. The account's people stay, also those who worked there. */
export function removeStoreFromState(storeId: string): void {
  emptyStoreInState(
    storeId,
    storeDataCollections.filter((name) => name !== "stores" && name !== "users"),
  );
  useCollections.setState(({ stores }) => ({ stores: stores.filter(({ id }) => id !== storeId) }));
}
