import {
  type CollectionReference,
  documentId,
  getDocs,
  limit,
  orderBy,
  type Query,
  type QueryDocumentSnapshot,
  query,
  startAfter,
  where,
} from "firebase/firestore";
import type { LocalDbRecord } from "./localDatabase";

export const FIRESTORE_SYNC_PAGE_SIZE = 250;
export const FIRESTORE_SYNC_SAFETY_PAGE_LIMIT = 10_000;

type Cursor = QueryDocumentSnapshot | undefined;

interface Counts {
  pageCount: number;
  readCount: number;
}

interface PageReads {
  buildQuery: (cursor: Cursor, pageSize: number) => Query;
  /** Takes each page as it comes; the result then holds no rows. */
  onPage?: (rows: LocalDbRecord[], counts: Counts) => unknown;
  pageSize?: number;
  safetyPageLimit?: number;
}

interface PagedReadResult extends Counts {
  rows: LocalDbRecord[];
  lastDocument: Cursor;
}

/** Reads a query page by page, and either to its end or not at all. */
export async function readFirestorePages({
  buildQuery,
  onPage,
  pageSize = FIRESTORE_SYNC_PAGE_SIZE,
  safetyPageLimit = FIRESTORE_SYNC_SAFETY_PAGE_LIMIT,
}: PageReads): Promise<PagedReadResult> {
  const size = Math.min(500, Math.max(25, pageSize));
  const result: PagedReadResult = { rows: [], pageCount: 0, readCount: 0, lastDocument: undefined };
  while (result.pageCount < safetyPageLimit) {
    const { docs } = await getDocs(buildQuery(result.lastDocument, size));
    const rows = docs.map((row): LocalDbRecord => ({ id: row.id, ...row.data() }));
    result.pageCount++;
    result.readCount += rows.length;
    if (!onPage) result.rows.push(...rows);
    else if (rows.length) await onPage(rows, { pageCount: result.pageCount, readCount: result.readCount });

    const last = docs.at(-1);
    if (docs.length < size) return { ...result, lastDocument: last ?? result.lastDocument };
    if (!last || last.id === result.lastDocument?.id) throw new Error("firestore-pagination-cursor-stalled");
    result.lastDocument = last;
  }
  throw new Error(`firestore-pagination-safety-limit:${safetyPageLimit}`);
}

interface StoreReads extends Pick<PageReads, "onPage" | "pageSize"> {
  collectionRef: CollectionReference;
  storeId: string;
}

/** Every document that one store has in a collection. */
export function readStoreCollectionBaseline({
  collectionRef,
  storeId,
  ...pages
}: StoreReads): Promise<PagedReadResult> {
  const ofStore = query(collectionRef, where("storeId", "==", storeId), orderBy(documentId()));
  const buildQuery = (cursor: Cursor, size: number) =>
    cursor ? query(ofStore, startAfter(cursor), limit(size)) : query(ofStore, limit(size));
  return readFirestorePages({ buildQuery, ...pages });
}
