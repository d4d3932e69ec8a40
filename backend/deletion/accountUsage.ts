import type { Draft, RunChange } from "../draft";
import { collectionTable } from "../firestore/documents";
import { accountTable } from "./belongings";
import { goThroughRows, type RowSearch } from "./rowsInPieces";

/** What an account has that somebody would miss. */
const listSearches = (ownerUid: string) => ({
  sales: { table: accountTable(ownerUid, "sales") },
  orders: { table: accountTable(ownerUid, "orders") },
  publicOrders: { table: collectionTable("public_catalog_orders"), wanted: { ownerUid } },
  finances: { table: accountTable(ownerUid, "finances") },
});

export async function countUsage(change: RunChange, ownerUid: string) {
  const count = async (search: RowSearch) => (await goThroughRows(change, search, () => true)).length;
  const searches = listSearches(ownerUid);
  const [sales = 0, orders = 0, publicOrders = 0, finances = 0] = await Promise.all(
    [searches.sales, searches.orders, searches.publicOrders, searches.finances].map(count),
  );
  return describeUsage({ sales, orders, publicOrders, finances });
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
