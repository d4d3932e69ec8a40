import type { Draft, RunChange } from "../draft";
import { collectionTable } from "../firestore/documents";
import { accountTable } from "../plainDocuments";
import type { RowSearch } from "./rowsInPieces";

/** Finds the records of an account that somebody would miss. */
const listSearches = (ownerUid: string) => ({
  sales: { table: accountTable(ownerUid, "sales") },
  orders: { table: accountTable(ownerUid, "orders") },
  publicOrders: { table: collectionTable("public_catalog_orders"), wanted: { ownerUid } },
  finances: { table: accountTable(ownerUid, "finances") },
});

/**
 * The most records that are counted of each kind. Counting years of records would take longer than an answer may, and
 * costs money.
 */
const MOST_COUNTED = 10_000;
const PAGE = 400;

/** Counts an account's records. When `isPartial` is true, there can be more than `usage` says. */
export async function countUsage(change: RunChange, ownerUid: string) {
  const count = async ({ table, wanted = {} }: RowSearch): Promise<number> => {
    let [total, last, isEnd] = [0, "", false];
    while (!isEnd && total < MOST_COUNTED) {
      const page = { limit: PAGE, after: { key: last } };
      const keys = await change((draft) => draft.findPage(table, wanted, page).map(([key]) => key));
      total += keys.length;
      last = keys.at(-1) ?? "";
      isEnd = keys.length < PAGE;
    }
    return total;
  };
  const searches = listSearches(ownerUid);
  const [sales = 0, orders = 0, publicOrders = 0, finances = 0] = await Promise.all(
    [searches.sales, searches.orders, searches.publicOrders, searches.finances].map(count),
  );
  const isPartial = Math.max(sales, orders, publicOrders, finances) >= MOST_COUNTED;
  return { usage: describeUsage({ sales, orders, publicOrders, finances }), isPartial };
}

type Usage = Record<keyof ReturnType<typeof listSearches>, number>;

export const describeUsage = ({ sales, orders, publicOrders, finances }: Usage) => ({
  hasRealUsage: sales + orders + publicOrders + finances > 0,
  sales,
  orders,
  publicOrders,
  finances,
});

export const hasRealUsage = (draft: Draft, ownerUid: string): boolean =>
  Object.values<RowSearch>(listSearches(ownerUid)).some(
    ({ table, wanted = {} }) => draft.findPage(table, wanted, { limit: 1 }).length > 0,
  );
