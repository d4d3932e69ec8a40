import { useDeferredValue, useMemo } from "react";
import type { NamedProfile } from "../list/orderLabels";
import type { OrderRow } from "../list/orderRow";
import type { createOrderSearch } from "../list/orderSearch";

export type OrderSearch = ReturnType<typeof createOrderSearch>;

/** More than anybody has in view. */
const FIRST_RESULTS = 60;

interface FoundOrders {
  rows: readonly OrderRow[];
  count: number;
}

/** The first ones come with each letter that is typed, and the rest as soon as there is time for them. */
export function useFoundOrders(
  search: OrderSearch,
  rows: readonly OrderRow[],
  text: string,
  profiles: readonly NamedProfile[],
): FoundOrders {
  const request = useMemo(() => ({ rows, text, profiles }), [rows, text, profiles]);
  const settled = useDeferredValue(request);
  const all = useMemo(() => search.find(settled.rows, settled.text, settled.profiles), [search, settled]);
  const first = useMemo(
    () => (request === settled ? all : search.find(request.rows, request.text, request.profiles, FIRST_RESULTS)),
    [search, request, settled, all],
  );
  return { rows: first, count: first.length < FIRST_RESULTS ? first.length : all.length };
}
