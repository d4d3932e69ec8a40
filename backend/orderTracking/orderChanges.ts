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

/**
 * Creates followers that hear of each step of a buyer's order, whoever takes it. They are needed because the store's
 * devices write their orders without a function.
 */
export const followOrders = (problem: string, follow: (draft: Draft, change: FollowedChange) => void): Follower[] =>
  ORDER_TABLES.map((table) => ({
    table,
    problem,
    follow: (change, followed) => (isBuyers(followed) ? change((draft) => follow(draft, followed)) : undefined),
  }));

/**
 * Returns true for orders that come from a buyer. Most orders of a store come from its till or its tables, and nobody
 * follows those.
 */
function isBuyers({ table, before, after }: FollowedChange): boolean {
  const order = after ?? before;
  if (!order || !tableCollection(table)?.endsWith("/orders")) return true;
  return BUYERS_MARKS.some((name) => readRowField(table, order, name));
}

/** The fields that a store's order has from its buyer's order. */
const BUYERS_MARKS = ["catalogOrderId", "buyerOrderNumber"];

/**
 * Returns true for an older order that is back because its deleted store was restored. For recent ones notices are sent
 * again: whoever gets them late finds the store open again.
 */
export function isReturned({ table, before, after }: RowChange): boolean {
  const createdAt = !before && after && readRowField(table, after, "createdAt");
  return Date.parse(String(createdAt)) < Date.now() - PUSH_LIFE_MS;
}

/**
 * Lists the ids of the buyers' orders that a change is about. The store's order has the same id, unless a till has made
 * it from the buyer's order.
 */
export function listBuyersOrderIds(draft: Draft, { table, key }: RowChange): string[] {
  if (tableCollection(table) === BUYER_ORDER_COLLECTION) return [key];
  const charged = new PlainDocuments(draft, "").find(BUYER_ORDER_COLLECTION, { quorviOrderId: key });
  return [...new Set([key, ...charged.map(([id]) => id)])];
}

/** Gives access to orders in the same way as a function call, where no function was called. */
export const openOrders = (draft: Draft) => ({
  rootDocuments: new PlainDocuments(draft, ""),
  accountDocuments: (ownerUid: string) => new PlainDocuments(draft, accountDataPath(ownerUid)),
});
