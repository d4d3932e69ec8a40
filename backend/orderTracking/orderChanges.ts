import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { SESSION_COLLECTION } from "../catalogCheckout/checkoutSessions";
import type { Draft, RowChange } from "../draft";
import { collectionTable, tableCollection } from "../firestore/documents";
import { accountTables, type FollowedChange, type Follower } from "../followWrites";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { PUSH_LIFE_MS } from "../pushes";
import { readRowField } from "../rowFields";

const ORDER_TABLES = [
  collectionTable(BUYER_ORDER_COLLECTION),
  collectionTable(SESSION_COLLECTION),
  accountTables("orders"),
];

/** Hears of each step of an order, whoever takes it: the store's devices write their orders without a function. */
export const followOrders = (problem: string, follow: (draft: Draft, change: FollowedChange) => void): Follower[] =>
  ORDER_TABLES.map((table) => ({
    table,
    problem,
    follow: (change, followed) => (isBuyers(followed) ? change((draft) => follow(draft, followed)) : undefined),
  }));

/** Most orders of a store come from its till or its tables: nobody follows them. */
function isBuyers({ table, before, after }: FollowedChange): boolean {
  const order = after ?? before;
  if (!order || !tableCollection(table)?.endsWith("/orders")) return true;
  return BUYERS_MARKS.some((name) => readRowField(table, order, name));
}

/** Which a store's order has from that of its buyer. */
const BUYERS_MARKS = ["catalogOrderId", "buyerOrderNumber"];

/** A store that was deleted comes back with all its orders, and those who hear of them late find it open again. */
export function isReturned({ table, before, after }: RowChange): boolean {
  const createdAt = !before && after && readRowField(table, after, "createdAt");
  return Date.parse(String(createdAt)) < Date.now() - PUSH_LIFE_MS;
}

/** What the store works with has the id of the buyer's order, unless a till has made it of that one. */
export function listBuyersOrderIds(draft: Draft, { table, key }: RowChange): string[] {
  if (tableCollection(table) === BUYER_ORDER_COLLECTION) return [key];
  const charged = new PlainDocuments(draft, "").find(BUYER_ORDER_COLLECTION, { quorviOrderId: key });
  return [...new Set([key, ...charged.map(([id]) => id)])];
}

/** As functions read orders, where no function was called. */
export const openOrders = (draft: Draft) => ({
  rootDocuments: new PlainDocuments(draft, ""),
  accountDocuments: (ownerUid: string) => new PlainDocuments(draft, accountDataPath(ownerUid)),
});
