import type { Draft, RowReader } from "../draft";
import { deleteDocument, readDocument, writeDocument } from "../firestore/documents";
import { encodeFields } from "../firestore/values";
import type { StorePlace } from "../storePlace";

/** Returns whether a store is gone. A note beside the account's records says so. */
export function isStoreDeleted(reader: RowReader, place: StorePlace): boolean {
  return readDocument(reader, deletedStorePath(place)) !== undefined;
}

export function noteStoreDeleted(draft: Draft, place: StorePlace): void {
  writeDocument(draft, deletedStorePath(place), encodeFields({ deletedAt: draft.now }));
}

/** Opens a deleted store again, once it is restored with all its data. */
export function liftStoreDeletion(draft: Draft, place: StorePlace): void {
  deleteDocument(draft, deletedStorePath(place));
}

/**
 * Returns the deleted store whose note is at this path. Each note is asked for by its id: a search, which is judged under
 * `ANY_ID`, finds none.
 */
export function readDeletedStorePath(path: string): StorePlace | undefined {
  const [, ownerUid, storeId] = DELETED_STORE_PATH.exec(path) ?? [];
  return ownerUid && storeId ? { ownerUid, storeId } : undefined;
}

const DELETED_STORE_PATH = /^artifacts\/QUORVI\/accounts\/([^/]+)\/deletedStores\/(?!\.$)([^/]+)$/s;

function deletedStorePath({ ownerUid, storeId }: StorePlace): string {
  return `artifacts/QUORVI/accounts/${ownerUid}/deletedStores/${storeId}`;
}
