import { decodeFields } from "../src/core/backend/documentValues";
import { BUYER_ORDER_COLLECTION } from "./catalogCheckout/catalogOrders";
import { isStoreDeleted } from "./deletion/deletedStores";
import type { Draft, RowChange } from "./draft";
import { collectionTable, type StoredDocument } from "./firestore/documents";
import type { PlainRecord } from "./firestore/values";
import type { Follower } from "./followWrites";
import { isReturned } from "./orderTracking/orderChanges";
import { readText } from "./plainData";
import { PlainDocuments } from "./plainDocuments";
import { notifyStaff } from "./teamNotices";

const INBOX_PAGE = "/?open=pos&panel=catalog-inbox";
const ORDERS_PAGE = "/?open=orders";

/** The notice for a new entry, by the entry's status. Those whose buyer is still paying have none. */
const NOTICES = new Map([
  ["pending", { eventType: "order_created", sourceModule: "orders", route: INBOX_PAGE }],
  ["paid", { eventType: "order_created", sourceModule: "orders", route: ORDERS_PAGE }],
  ["in kitchen", { eventType: "order_created", sourceModule: "orders", route: ORDERS_PAGE }],
  [
    "form_pending",
    { eventType: "public_customer_form_received", sourceModule: "public_customer_form", route: INBOX_PAGE },
  ],
]);

/** Notifies a store at once of what buyers send, whichever function received it. */
export const buyerFollower: Follower = {
  table: collectionTable(BUYER_ORDER_COLLECTION),
  problem: "A store wasn't told of its buyer",
  follow: (change, followed) => (isArrival(followed) ? change((draft) => tellStore(draft, followed.key)) : undefined),
};

/**
 * Returns whether a change is news for the store. A form that its buyer sends again keeps its id, but gets a new time.
 * An order that is paid at a gateway only arrives when the money does, however late.
 */
function isArrival(change: RowChange): boolean {
  const { before, after } = change;
  if (!after || isReturned(change)) return false;
  const [old, current] = [before, after].map((row) => decodeFields((row as StoredDocument | undefined)?.fields ?? {}));
  const state = findState(current ?? {});
  const hasArrived = (state === "paid" || state === "in kitchen") && findState(old ?? {}) !== state;
  return hasArrived || old?.createdAt !== current?.createdAt;
}

/** Returns an entry's status, or "in kitchen" for a restaurant's order, which has left the inbox. */
function findState(entry: PlainRecord): string {
  const status = readText(entry, "status");
  return entry.restaurantMode === true && status === "processed" ? "in kitchen" : status;
}

function tellStore(draft: Draft, id: string): void {
  const entry = new PlainDocuments(draft, "").get(BUYER_ORDER_COLLECTION, id) ?? {};
  const notice = NOTICES.get(findState(entry));
  const [ownerUid, storeId] = [readText(entry, "ownerUid"), readText(entry, "storeId")];
  if (!notice || !ownerUid || !storeId) return;
  // A restored store gets its old entries back while it still counts as deleted. They are no news.
  if (isStoreDeleted(draft, { ownerUid, storeId })) return;
  const listeners = entry.restaurantMode === true ? "restaurantOperation" : "orders";
  notifyStaff(draft, { ownerUid, storeId }, { ...notice, listeners, id, createdAt: readText(entry, "createdAt") });
}
