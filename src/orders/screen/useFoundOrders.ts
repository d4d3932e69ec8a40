import { useDeferredValue, useMemo } from "react";
import type { OrderReader } from "../list/orderReader";
import type { OrderRow } from "../list/orderRow";
import type { OrderQuery } from "../list/orderSearch";

/** More than anybody has in view. */
const FIRST_RESULTS = 60;

interface FoundOrders {
  rows: readonly OrderRow[];
  count: number;
}

const NOTHING: { rows: readonly OrderRow[]; query: OrderQuery } = { rows: [], query: { text: "", profiles: [] } };

/**
 * Finds orders while somebody types: the first ones are shown at once, and the rest as soon as there is time. A change
 * of the rows waits for that too, since whoever reads far below sees more than the first ones.
 */
export function useFoundOrders({ search }: OrderReader, rows: readonly OrderRow[], query: OrderQuery): FoundOrders {
  const request = useMemo(() => ({ rows, query }), [rows, query]);
  const settled = useDeferredValue(request, NOTHING);
  const all = useMemo(() => search.find(settled.rows, settled.query), [search, settled]);
  const isAnswered = settled.query.text === query.text && settled.query.filters === query.filters;
  const first = useMemo(
    () => (isAnswered ? all : search.find(rows, query, FIRST_RESULTS)),
    [search, rows, query, isAnswered, all],
  );
  // Until all are found, the former count stays.
  return { rows: first, count: first.length < FIRST_RESULTS ? first.length : Math.max(first.length, all.length) };
}
