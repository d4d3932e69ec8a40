import {
  type CollectionReference,
  doc,
  documentId,
  getCountFromServer,
  getDocFromServer,
  getDocsFromServer,
  limit,
  orderBy,
  type Query,
  type QueryDocumentSnapshot,
  query,
  startAfter,
  where,
} from "firebase/firestore";
import { passOverForeign } from "../core/backend/cloudErrors";
import { listDocumentIds } from "../core/rules/cloudValues";
import { mapWithConcurrency } from "../core/runtime/mapWithConcurrency";
import type { LocalDbRecord } from "./localDatabase";

const FIRESTORE_SYNC_PAGE_SIZE = 250;
const FIRESTORE_SYNC_SAFETY_PAGE_LIMIT = 10_000;
/** Read again each time: a document can arrive a little later than the time that it carries. */
const FIRESTORE_INCREMENTAL_OVERLAP_MS = 120_000;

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
    // Only the server's answer will do: offline, the SDK would answer from its memory, and what isn't in there would
    // count as deleted.
    const { docs } = await getDocsFromServer(buildQuery(result.lastDocument, size));
    const rows = docs.map((row): LocalDbRecord => ({ ...row.data(), id: row.id }));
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
  return readFirestorePages({ buildQuery: continueAfterCursor(ofStore), ...pages });
}

/** What has changed since a time, oldest first. */
export async function readStoreCollectionIncremental({
  collectionRef,
  storeId,
  updatedSince,
  ...pages
}: StoreReads & { updatedSince: string }): Promise<PagedReadResult> {
  const since = Date.parse(updatedSince);
  if (!(since > 0)) throw new Error("firestore-incremental-cursor-required");
  const changed = query(
    collectionRef,
    where("storeId", "==", storeId),
    where("updatedAt", ">=", new Date(since).toISOString()),
    orderBy("updatedAt"),
    orderBy(documentId()),
  );
  return readFirestorePages({ buildQuery: continueAfterCursor(changed), ...pages });
}

export function continueAfterCursor(rows: Query): PageReads["buildQuery"] {
  return (cursor, size) => (cursor ? query(rows, startAfter(cursor), limit(size)) : query(rows, limit(size)));
}

/** Where the next reading of changes starts. A clock that is ahead can't move it beyond the time of asking. */
export function getIncrementalCursor(rows: readonly LocalDbRecord[], askedAt: string): string {
  const asked = Date.parse(askedAt);
  const newest = rows.reduce((latest, { updatedAt }) => Math.max(latest, Date.parse(String(updatedAt)) || 0), 0);
  return new Date(Math.min(newest || asked, asked) - FIRESTORE_INCREMENTAL_OVERLAP_MS).toISOString();
}

/** Tells of deletions, which no reading of changes sees. Costs next to nothing. */
export async function countStoreDocuments(collectionRef: CollectionReference, storeId: string): Promise<number> {
  const answer = await getCountFromServer(query(collectionRef, where("storeId", "==", storeId)));
  return answer.data().count;
}

const READS_AT_ONCE = 20;

/**
 * How many of these records the store has in the cloud. Each is asked for by itself: staff's devices are refused a
 * question about several records as soon as one of them doesn't exist.
 */
export async function countKnownDocuments(
  collectionRef: CollectionReference,
  storeId: string,
  ids: readonly string[],
): Promise<number> {
  const isKnown = async (id: string) => {
    const document = await getDocFromServer(doc(collectionRef, id)).catch(passOverForeign);
    return document?.get("storeId") === storeId;
  };
  const answers = await mapWithConcurrency(listDocumentIds(ids), isKnown, READS_AT_ONCE);
  return answers.filter(Boolean).length;
}

/** A store's newest documents, to be followed live. */
export function buildStoreRecentQuery({
  collectionRef,
  storeId,
  rowLimit,
}: Pick<StoreReads, "collectionRef" | "storeId"> & { rowLimit: number }): Query {
  const newestFirst = query(collectionRef, where("storeId", "==", storeId), orderBy("updatedAt", "desc"));
  return query(newestFirst, limit(Math.min(250, Math.max(10, rowLimit))));
}
