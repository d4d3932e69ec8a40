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

/** What goes when a store is emptied. The store itself, its people and their chats stay. */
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
 * How many records went. They go in groups, each of them whole or not at all. Once one fails no others follow; those that
 * went stay gone, so it can be asked again. `onDeleted` hears of each group.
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

/** The ids of stores, given as records or as the ids themselves. */
export function getStoreIdList(stores: readonly (string | { id?: unknown; storeId?: unknown } | null | undefined)[]) {
  const ids = stores.map((store) => toText(typeof store === "string" ? store : store?.id || store?.storeId).trim());
  return [...new Set(ids)].filter(Boolean);
}

/** Makes this device forget an account that is gone. What can't be deleted now doesn't keep the rest. */
export async function clearAccountLocalData(uid: string, storeIds: readonly string[]): Promise<{ removed: number }> {
  const purges = storeIds.map((storeId) => forgetStoreOnDevice(storeId));
  await Promise.allSettled([clearLocalBootState(uid), ...purges]);
  return removeAccountLocalKeys(uid, storeIds);
}

/** All that is kept for the account on this device, or for one of its stores, names it in its key. */
function removeAccountLocalKeys(uid: string, storeIds: readonly string[]): { removed: number } {
  const owners = [uid, ...storeIds].filter(Boolean);
  const listKeys = (area: StorageArea) => listStoredKeys(area).filter((key) => owners.some((id) => key.includes(id)));
  // This window has a copy of its own of the sale in the making.
  for (const key of listKeys("sessionStorage")) removeStored(key, "sessionStorage");
  const keys = listKeys("localStorage");
  for (const key of keys) removeStored(key);
  return { removed: keys.length };
}
