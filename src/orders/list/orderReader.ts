import type { Fields } from "../../core/rules/cloudValues";
import type { SlicedWork } from "../../core/runtime/slices";
import { getOperationalDate } from "../../sales/records/orderDates";
import type { NamedProfile } from "../../sales/records/orderLabels";
import { createOrderFilterChoices, NO_CHOICES, type OrderFilterChoices } from "./orderFilters";
import { createOrderList, mergeAtOnce, type StoreTransactions } from "./orderList";
import type { OrderRow } from "./orderRow";
import { createOrderSearch } from "./orderSearch";
import { createOrderSorting, type OrderSortMode, sortOrders } from "./orderSorting";

/** What the page wants to show. */
interface OrdersRequest {
  shop: StoreTransactions;
  sortMode: OrderSortMode;
  profiles: readonly NamedProfile[];
}

export interface ReadOrders {
  /** One row for each transaction, sorted. */
  rows: readonly OrderRow[];
  /** Missing while only the newest sales are loaded. */
  request?: OrdersRequest;
}

/** Orders of which all is known that the search and the filters ask. */
interface SearchableOrders extends ReadOrders {
  choices: OrderFilterChoices;
}

/**
 * Works out the list from a store's transactions. Keep it between two visits of the page: then only what changed
 * meanwhile is read, where years of sales would take a cheap phone seconds.
 */
export function createOrderReader() {
  const [merge, sort] = [createOrderList(), createOrderSorting()];
  const [search, listChoices] = [createOrderSearch(), createOrderFilterChoices()];
  let last: SearchableOrders | undefined;
  return {
    search,
    /** What the page opens with: what was read last, or else the store's orders and its newest sales. */
    open({ shop, sortMode }: OrdersRequest): SearchableOrders {
      if (last) return last;
      const rows = mergeAtOnce({ ...shop, sales: listNewestSales(shop.sales) });
      return { rows: sortOrders(rows, sortMode), choices: NO_CHOICES };
    },
    *read(request: OrdersRequest): SlicedWork<ReadOrders> {
      return { rows: yield* sort(yield* merge(request.shop), request.sortMode), request };
    },
    *prepareSearch({ rows, request }: Required<ReadOrders>): SlicedWork<SearchableOrders> {
      yield* search.read(rows, request.profiles);
      last = { rows, request, choices: yield* listChoices(rows) };
      return last;
    },
  };
}

export type OrderReader = ReturnType<typeof createOrderReader>;

const WEEK_MS = 7 * 24 * 60 * 60 * 1_000;

function listNewestSales(sales: StoreTransactions["sales"]): StoreTransactions["sales"] {
  const weekAgo = new Date(Date.now() - WEEK_MS).toISOString();
  return sales.filter((sale: Fields) => getOperationalDate(sale) > weekAgo);
}
