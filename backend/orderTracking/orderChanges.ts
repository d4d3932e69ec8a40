import { asInCloud } from "../asInCloud";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { SESSION_COLLECTION } from "../catalogCheckout/checkoutSessions";
import type { Database } from "../database";
import type { Draft, RowChange } from "../draft";
import { tableCollection } from "../firestore/documents";
import { accountDataPath, PlainDocuments } from "../plainDocuments";

interface OrderFollower {
  /** While it is empty, nobody wants to hear of any order. */
  table: string;
  follow(draft: Draft, change: RowChange): void;
  /** What didn't happen when it goes wrong. */
  problem: string;
}

/** Hears of each step of an order, whoever takes it: the store's devices write their orders without a function. */
export function followOrderChanges(database: Database, { table, follow, problem }: OrderFollower): void {
  database.subscribe((changes) => {
    const [anybody] = database.rows(table);
    if (!anybody) return;
    for (const change of changes.filter(concernsOrder)) {
      database.change(asInCloud((draft) => follow(draft, change))).catch((error) => console.warn(`${problem}:`, error));
    }
  });
}

function concernsOrder({ table }: RowChange): boolean {
  const collection = tableCollection(table) ?? "";
  return [BUYER_ORDER_COLLECTION, SESSION_COLLECTION].includes(collection) || collection.endsWith("/orders");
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
