import { useEffect, useMemo, useState } from "react";
import { prepareOrderFilters } from "../list/orderFilters";
import type { NamedProfile } from "../list/orderLabels";
import { createOrderList, type StoreTransactions } from "../list/orderList";
import { createOrderSearch } from "../list/orderSearch";
import { createOrderSorting, type OrderSortMode } from "../list/orderSorting";

/** All rows of the page in their order, and their search. What it and the filters read is read before it is asked for. */
export function useOrderRows(
  { orders, sales, layaways }: StoreTransactions,
  sortMode: OrderSortMode,
  profiles: readonly NamedProfile[],
) {
  const [{ list, sort, search }] = useState(() => ({
    list: createOrderList(),
    sort: createOrderSorting(),
    search: createOrderSearch(),
  }));
  const merged = useMemo(() => list({ orders, sales, layaways }), [list, orders, sales, layaways]);
  const rows = useMemo(() => sort(merged, sortMode), [sort, merged, sortMode]);
  useEffect(() => search.prepare(rows, profiles), [search, rows, profiles]);
  useEffect(() => prepareOrderFilters(rows), [rows]);
  return { rows, search };
}
