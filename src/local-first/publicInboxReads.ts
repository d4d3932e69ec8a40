import { type CollectionReference, documentId, limit, orderBy, type Query, query, where } from "firebase/firestore";
import type { LocalDbRecord } from "./localDatabase";
import { continueAfterCursor, readFirestorePages } from "./pagedReads";

/** What buyers send lies in collections that all accounts share, with the owner and the store that it is for. */
interface PublicInbox {
  collectionRef: CollectionReference;
  ownerUid: string;
  storeId: string;
}

const OPEN_ORDER_STATUSES = ["pending", "loaded", "form_pending"];

/** The orders from the catalog that somebody still has to take care of, newest first. */
export function readPendingPublicCatalogOrders(inbox: PublicInbox): Promise<LocalDbRecord[]> {
  return readAll(query(listNewestFirst(inbox), where("status", "in", OPEN_ORDER_STATUSES)));
}

/** The buyers who ask the store to change what it knows of them, newest first. */
export function readPendingCustomerUpdateRequests(inbox: PublicInbox): Promise<LocalDbRecord[]> {
  return readAll(query(listNewestFirst(inbox), where("status", "==", "customer_update_request")));
}

const LIVE_ROWS = 80;

/** The newest of all, to be followed live. */
export function buildPublicInboxRecentQuery(inbox: PublicInbox): Query {
  return query(listNewestFirst(inbox), limit(LIVE_ROWS));
}

function listNewestFirst({ collectionRef, ownerUid, storeId }: PublicInbox): Query {
  const ofStore = query(collectionRef, where("ownerUid", "==", ownerUid), where("storeId", "==", storeId));
  return query(ofStore, orderBy("updatedAt", "desc"), orderBy(documentId(), "desc"));
}

const PAGE_SIZE = 100;

async function readAll(rows: Query): Promise<LocalDbRecord[]> {
  const read = await readFirestorePages({ pageSize: PAGE_SIZE, buildQuery: continueAfterCursor(rows) });
  return read.rows;
}
