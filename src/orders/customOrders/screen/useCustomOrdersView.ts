import { type RefObject, useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import type { StoreRow } from "../../../core/rules/storeRow";
import type { CustomOrderStatus } from "../../../sales/customOrders/customOrderStatuses";
import type { ListCompleteness } from "../../../ui/EmptyList";
import type { ShowNotification } from "../../../ui/feedback/notification";
import type { CustomOrderSearch } from "./CustomOrdersHeader";
import { createCustomOrderReader } from "./customOrderEntries";
import {
  type CustomOrderSortMode,
  type CustomOrderStatusFilter,
  filterCustomOrders,
  listCustomOrderChips,
  sortCustomOrders,
} from "./customOrderFilters";
import { useCustomOrderFilter } from "./useCustomOrderFilter";

/** The state in which somebody left the page, and finds it again. */
export interface CustomOrderViewState {
  statusFilter: CustomOrderStatusFilter;
  listSortMode: CustomOrderSortMode;
  searchTerm: string;
  isSearchOpen: boolean;
  /** The scroll position in pixels. */
  scrollTop: number;
}

export interface CustomOrdersViewOptions {
  activeStoreId: string;
  profileId: string;
  orders: readonly StoreRow[];
  /** The store's own, normalised. */
  customOrderStatuses: readonly CustomOrderStatus[];
  /** YYYY-MM-DD. */
  today: string;
  ordersOnDevice: ListCompleteness;
  /** The earlier state, for somebody who comes back. */
  restoreViewState: CustomOrderViewState | null;
  showNotification: ShowNotification;
}

/** What the page shows of the store's orders, and in which order. */
export function useCustomOrdersView(options: CustomOrdersViewOptions) {
  const { orders, customOrderStatuses, today, restoreViewState: restored } = options;
  const page = useRef<HTMLDivElement>(null);
  const [reader] = useState(createCustomOrderReader);
  const [sortMode, setSortMode] = useState<CustomOrderSortMode>(restored?.listSortMode ?? "due");
  const [search, setSearch] = useState<CustomOrderSearch>({
    isOpen: restored?.isSearchOpen ?? false,
    text: restored?.searchTerm.trim() ?? "",
  });
  const entries = useMemo(
    () => sortCustomOrders(reader.read(orders, customOrderStatuses), sortMode),
    [reader, orders, customOrderStatuses, sortMode],
  );
  const chips = useMemo(() => listCustomOrderChips(customOrderStatuses, entries), [customOrderStatuses, entries]);
  const filter = useCustomOrderFilter({
    ...options,
    chips,
    isListKnown: options.ordersOnDevice === "whole",
    restored: restored?.statusFilter,
  });
  // This comes after the filters, which scroll to the chosen chip.
  useRestoredScroll(page, restored?.scrollTop);

  const { activeId, historySince } = filter;
  const listed = useMemo(
    () => filterCustomOrders(entries, activeId, { today, completedSince: historySince }),
    [entries, activeId, today, historySince],
  );
  // Letters come faster than a long list is drawn.
  const text = useDeferredValue(search.text);
  const found = useMemo(() => {
    if (!text.trim()) return listed;
    // Whoever fetches finished work is asked for their name like everybody else.
    const isAnySought = activeId === "active";
    const sought = isAnySought ? filterCustomOrders(entries, "all", { today, completedSince: 0 }) : listed;
    return reader.search(sought, text);
  }, [reader, entries, listed, activeId, today, text]);
  const readView = (): CustomOrderViewState => ({
    statusFilter: activeId,
    listSortMode: sortMode,
    searchTerm: search.text,
    isSearchOpen: search.isOpen,
    scrollTop: findScroller(page.current)?.scrollTop ?? 0,
  });
  return {
    page,
    header: { sortMode, onSort: setSortMode, search, onSearch: setSearch },
    filter,
    entries,
    found,
    readView,
  };
}

/** The page scrolls within the application's own frame. */
const findScroller = (page: HTMLElement | null) => page?.closest("main");

function useRestoredScroll(page: RefObject<HTMLElement | null>, scrollTop = 0): void {
  const [restored] = useState(scrollTop);
  useEffect(() => {
    if (restored <= 0) return;
    const frame = requestAnimationFrame(() => findScroller(page.current)?.scrollTo({ top: restored }));
    return () => cancelAnimationFrame(frame);
  }, [page, restored]);
}
