import { useDeferredValue, useEffect, useMemo, useState } from "react";
import { useIsSeen } from "../../ui/useIsSeen";
import { prepareOrderFilters } from "../list/orderFilters";
import type { NamedProfile } from "../list/orderLabels";
import type { StoreTransactions } from "../list/orderList";
import type { OrderReader } from "../list/orderReader";
import type { OrderSortMode } from "../list/orderSorting";

/**
 * All rows of the page in their order. No sale waits for the store: the page opens with its orders, and years of sales
 * follow when it is to be seen. Each change waits until there is time for it. What the search and the filters read is read
 * before they ask.
 */
export function useOrderRows(
  reader: OrderReader,
  { orders, sales, layaways }: StoreTransactions,
  sortMode: OrderSortMode,
  profiles: readonly NamedProfile[],
) {
  const [salesBefore] = useState(reader.getListedSales);
  const isSeen = useIsSeen();
  const listedSales = isSeen ? sales : salesBefore;
  const current = useMemo(
    () => ({ orders, sales: listedSales, layaways, sortMode }),
    [orders, listedSales, layaways, sortMode],
  );
  const shown = useDeferredValue(current);
  const rows = useMemo(() => reader.readRows(shown, shown.sortMode), [reader, shown]);
  const isComplete = isSeen && shown === current;
  useEffect(
    () => (isComplete ? reader.search.prepare(rows, profiles) : undefined),
    [reader, rows, profiles, isComplete],
  );
  useEffect(() => (isComplete ? prepareOrderFilters(rows) : undefined), [rows, isComplete]);
  return { rows, isComplete };
}
