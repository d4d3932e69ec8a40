import { type CollectionReference, documentId, limit, orderBy, type Query, query, where } from "firebase/firestore";
import type { Fields } from "../core/rules/cloudValues";
import { OPEN_BUYER_ORDER_STATUSES } from "../core/rules/orderState";
import type { LocalDbRecord } from "./localDatabase";
import { continueAfterCursor, readFirestorePages } from "./pagedReads";

/** What buyers send lies in collections that all accounts share, with the owner and the store that it is for. */
interface PublicInbox {
  collectionRef: CollectionReference;
  ownerUid: string;
  storeId: string;
}

/** The orders from the catalog that somebody still has to take care of, newest first. */
export function readPendingPublicCatalogOrders(inbox: PublicInbox): Promise<LocalDbRecord[]> {
  return readAll(query(listNewestFirst(inbox), where("status", "in", OPEN_BUYER_ORDER_STATUSES)));
}

const UPDATE_REQUEST = "customer_update_request";

export const isCustomerUpdateRequest = ({ status }: Fields): boolean => status === UPDATE_REQUEST;

/** The buyers who ask the store to change what it knows of them, newest first. */
export function readPendingCustomerUpdateRequests(inbox: PublicInbox): Promise<LocalDbRecord[]> {
  return readAll(query(listNewestFirst(inbox), where("status", "==", UPDATE_REQUEST)));
}

/** So many of the newest are followed live. */
export const PUBLIC_INBOX_LIVE_ROWS = 80;

/** The newest of all, whatever became of them. */
export function buildPublicInboxRecentQuery(inbox: PublicInbox): Query {
  return query(listNewestFirst(inbox), limit(PUBLIC_INBOX_LIVE_ROWS));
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
