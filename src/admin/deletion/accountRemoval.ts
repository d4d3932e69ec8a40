import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerDoc } from "../../core/backend/accountPaths";
import { DELETIONS_AT_ONCE, deleteNow } from "../../core/backend/writeNow";
import {
  type CollectionRef,
  dedupeCollectionRefs,
  type StoreCollection,
  storeDataCollections,
} from "../../core/rules/storeCollections";
import { toText } from "../../core/rules/text";
import { listStoredKeys, removeStored, type StorageArea } from "../../core/runtime/deviceStorage";
import { clearLocalBootState } from "../../local-first/localBootState";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import { forgetStoreOnDevice } from "./forgetStore";

/** These collections remain when a store is emptied: the store itself, its people and their chats. */
const KEPT: readonly StoreCollection[] = ["stores", "users", "profiles", "support_chats", "internal_chats"];
export const storeFormatCollections = storeDataCollections.filter((name) => !KEPT.includes(name));

export const storeFormatLocalStores: LocalStoreName[] = [
  "inventory",
  "customers",
  "sales",
  "finances",
  "discount_requests",
  "orders",
  "ordersPending",
  "salesPending",
  "carts",
  "shifts",
  "authorization_logs",
  "layaways",
  "suppliers",
  "supplier_purchases",
  "supplier_payables",
  "supplier_payments",
  "local_summaries",
  "outbox",
  "syncLogs",
];

/**
 * Deletes the records and returns how many there were. They are deleted in groups, each of them completely or not at
 * all. After a failure the remaining groups aren't tried, but the function can be called again. `onDeleted` is called
 * after each group.
 */
export async function deleteCollectionRefs(
  refs: CollectionRef[],
  onDeleted: (refs: CollectionRef[]) => void = () => {},
): Promise<number> {
  const ownerUid = getAccountDataOwner();
  const distinct = dedupeCollectionRefs(refs);
  for (let start = 0; start < distinct.length; start += DELETIONS_AT_ONCE) {
    const group = distinct.slice(start, start + DELETIONS_AT_ONCE);
    await deleteNow(...group.map(({ collectionName, id }) => ownerDoc(ownerUid, collectionName, id)));
    onDeleted(group);
  }
  return distinct.length;
}

/** Returns the ids of stores, which can be given as records or as ids. */
export function getStoreIdList(stores: readonly (string | { id?: unknown; storeId?: unknown } | null | undefined)[]) {
  const ids = stores.map((store) => toText(typeof store === "string" ? store : store?.id || store?.storeId).trim());
  return [...new Set(ids)].filter(Boolean);
}

/** Deletes everything about a deleted account from this device. A failure in one part doesn't stop the others. */
export async function clearAccountLocalData(uid: string, storeIds: readonly string[]): Promise<{ removed: number }> {
  const purges = storeIds.map((storeId) => forgetStoreOnDevice(storeId));
  await Promise.allSettled([clearLocalBootState(uid), ...purges]);
  return removeAccountLocalKeys(uid, storeIds);
}

/** Removes the stored keys that contain the id of the account or of one of its stores. */
function removeAccountLocalKeys(uid: string, storeIds: readonly string[]): { removed: number } {
  const owners = [uid, ...storeIds].filter(Boolean);
  const listKeys = (area: StorageArea) => listStoredKeys(area).filter((key) => owners.some((id) => key.includes(id)));
  // Each window keeps its own copy of the sale that is being prepared.
  for (const key of listKeys("sessionStorage")) removeStored(key, "sessionStorage");
  const keys = listKeys("localStorage");
  for (const key of keys) removeStored(key);
  return { removed: keys.length };
}
