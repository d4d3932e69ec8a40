import type { StoreRow } from "../../pos/sale/posShell";
import { createOrderFilterOptions } from "./orderFilters";
import { createOrderList, type StoreTransactions } from "./orderList";
import type { OrderRow } from "./orderRow";
import { createOrderSearch } from "./orderSearch";
import { createOrderSorting, type OrderSortMode } from "./orderSorting";

/**
 * All that is worked out of a store's transactions. Whoever keeps it between two visits of the page reads only what changed
 * meanwhile: of years of sales all takes a cheap phone seconds.
 */
export function createOrderReader() {
  const [list, sort] = [createOrderList(), createOrderSorting()];
  let listedSales: readonly StoreRow[] = [];
  return {
    search: createOrderSearch(),
    listFilterOptions: createOrderFilterOptions(),
    /** Those in the rows that were read last. */
    getListedSales: () => listedSales,
    readRows(shop: StoreTransactions, sortMode: OrderSortMode): readonly OrderRow[] {
      listedSales = shop.sales;
      return sort(list(shop), sortMode);
    },
  };
}

export type OrderReader = ReturnType<typeof createOrderReader>;
