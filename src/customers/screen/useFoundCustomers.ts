import { useDeferredValue, useEffect, useMemo } from "react";
import { workInSlices } from "../../core/runtime/slices";
import { useIsSeen } from "../../ui/useIsSeen";
import type { ListedCustomer } from "../customerList";
import type { CustomerReader, WantedList } from "./customerReader";

/**
 * The matching customers in their order. When the page opens, the first ones appear at once and the rest when there is
 * time. Typing never waits for the list.
 */
export function useFoundCustomers(
  reader: CustomerReader,
  { customers, sort, history }: WantedList,
  typed: string,
): readonly ListedCustomer[] {
  const wanted = useMemo(() => ({ customers, sort, history }), [customers, sort, history]);
  const isSeen = useIsSeen();
  const text = useDeferredValue(typed.trim());
  // Another page can ask for a name as this one opens, and it may be anywhere in the list.
  const settled = useDeferredValue(isSeen ? wanted : null) ?? (text ? wanted : null);
  const sorted = useMemo(
    () => (settled ? reader.sort(settled) : reader.listFirst(wanted)),
    // The first ones are replaced before anything else can change.
    [reader, settled, wanted],
  );
  useEffect(() => (settled ? workInSlices(reader.search.read(sorted)) : undefined), [reader, settled, sorted]);
  return useMemo(() => (text ? reader.search(sorted, text) : sorted), [reader, sorted, text]);
}
