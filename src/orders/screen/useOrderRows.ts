import { startTransition, useEffect, useMemo, useState } from "react";
import { workInSlices } from "../../core/runtime/slices";
import type { NamedProfile } from "../../sales/records/orderLabels";
import type { StoreTransactions } from "../list/orderList";
import type { OrderReader, ReadOrders } from "../list/orderReader";
import type { OrderSortMode } from "../list/orderSorting";

/**
 * All rows of the page, sorted. The page opens with what the reader has at once. Years of sales are read while nobody
 * waits for the page, as is each change, and what a search needs comes last.
 */
export function useOrderRows(
  reader: OrderReader,
  { orders, sales, layaways }: StoreTransactions,
  sortMode: OrderSortMode,
  profiles: readonly NamedProfile[],
) {
  const current = useMemo(
    () => ({ shop: { orders, sales, layaways }, sortMode, profiles }),
    [orders, sales, layaways, sortMode, profiles],
  );
  const [opened] = useState(() => reader.open(current));
  const [read, setRead] = useState<ReadOrders>(opened);
  const [searchable, setSearchable] = useState(opened);
  const [request, setRequest] = useState(current);
  // Changes that arrive meanwhile are read afterwards: otherwise a busy shop would never see the end.
  if (read.request === request && request !== current) setRequest(current);
  useEffect(
    () => workInSlices(reader.read(request), (result) => startTransition(() => setRead(result))),
    [reader, request],
  );
  useEffect(() => {
    const { rows, request } = read;
    if (!request) return undefined;
    const work = reader.prepareSearch({ rows, request });
    return workInSlices(work, (result) => startTransition(() => setSearchable(result)));
  }, [reader, read]);
  /** Whether so many are missing that the list doesn't say what the store has sold. */
  const lacksSales = ({ request }: ReadOrders) =>
    !request || sales.length - request.shop.sales.length > MAX_SALES_AT_ONCE;
  return { read, searchable, lacksSales, isComplete: read.request === current };
}

/** A few come in at any time, and are there before anybody misses them. */
const MAX_SALES_AT_ONCE = 20;
