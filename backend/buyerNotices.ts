import { decodeFields } from "../src/core/backend/documentValues";
import { isStoreDeleted } from "./accessRules";
import { BUYER_ORDER_COLLECTION } from "./catalogCheckout/catalogOrders";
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

/** What a new entry is told as, by its status. Nothing is told of those whose buyer is still paying. */
const NOTICES = new Map([
  ["pending", { eventType: "order_created", sourceModule: "orders", route: INBOX_PAGE }],
  ["paid", { eventType: "order_created", sourceModule: "orders", route: ORDERS_PAGE }],
  ["in kitchen", { eventType: "order_created", sourceModule: "orders", route: ORDERS_PAGE }],
  [
    "form_pending",
    { eventType: "public_customer_form_received", sourceModule: "public_customer_form", route: INBOX_PAGE },
  ],
]);

/** A store hears at once of what buyers send, whichever function takes it. */
export const buyerFollower: Follower = {
  table: collectionTable(BUYER_ORDER_COLLECTION),
  problem: "A store wasn't told of its buyer",
  follow: (change, followed) => (isArrival(followed) ? change((draft) => tellStore(draft, followed.key)) : undefined),
};

/** A form that its buyer sends again keeps its id. An order at a gateway arrives with its money, however late. */
function isArrival(change: RowChange): boolean {
  const { before, after } = change;
  if (!after || isReturned(change)) return false;
  const [old, current] = [before, after].map((row) => decodeFields((row as StoredDocument | undefined)?.fields ?? {}));
  const state = findState(current ?? {});
  const hasArrived = (state === "paid" || state === "in kitchen") && findState(old ?? {}) !== state;
  return hasArrived || old?.createdAt !== current?.createdAt;
}

/** A restaurant's order is no entry of the inbox any more. */
function findState(entry: PlainRecord): string {
  const status = readText(entry, "status");
  return entry.restaurantMode === true && status === "processed" ? "in kitchen" : status;
}

function tellStore(draft: Draft, id: string): void {
  const entry = new PlainDocuments(draft, "").get(BUYER_ORDER_COLLECTION, id) ?? {};
  const notice = NOTICES.get(findState(entry));
  const [ownerUid, storeId] = [readText(entry, "ownerUid"), readText(entry, "storeId")];
  if (!notice || !ownerUid || !storeId) return;
  // What comes back with a deleted store is no news.
  if (isStoreDeleted(draft, { ownerUid, storeId })) return;
  const listeners = entry.restaurantMode === true ? "restaurantOperation" : "orders";
  notifyStaff(draft, { ownerUid, storeId }, { ...notice, listeners, id, createdAt: readText(entry, "createdAt") });
}
