import { useDeferredValue, useEffect, useMemo } from "react";
import { prepareRecordSearch } from "../../core/rules/recordSearch";
import type { ListedCustomer } from "../customerList";
import { type CustomerReader, FIRST_SHOWN, type WantedList } from "./customerReader";

/**
 * Those who match, in their order. The first ones answer at once, when the page opens and to each letter; the rest comes as
 * soon as there is time for it.
 */
export function useFoundCustomers(
  reader: CustomerReader,
  { customers, sort, history }: WantedList,
  text: string,
): readonly ListedCustomer[] {
  const wanted = useMemo(() => ({ customers, sort, history }), [customers, sort, history]);
  const settled = useDeferredValue<WantedList | null>(wanted, null);
  const sorted = useMemo(() => settled && reader.sort(settled), [reader, settled]);
  useEffect(() => (sorted ? prepareRecordSearch(reader.search, sorted) : undefined), [reader, sorted]);

  const query = text.trim();
  const settledQuery = useDeferredValue(query);
  const all = useMemo(
    () => (sorted && settledQuery ? reader.search(sorted, settledQuery) : sorted),
    [reader, sorted, settledQuery],
  );
  const isAnswered = settledQuery === query;
  return useMemo(() => {
    if (isAnswered && all) return all;
    if (query) return reader.search(sorted ?? wanted.customers, query, FIRST_SHOWN);
    return sorted ?? reader.listFirst(wanted);
  }, [reader, wanted, sorted, query, isAnswered, all]);
}
