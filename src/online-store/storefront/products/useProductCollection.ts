import { useDeferredValue, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { takeHistoryStep } from "../../../ui/backLayer/historySteps";
import { paginateProductCollection, sortProductCollection } from "../../productCollection/arrangeCollection";
import {
  pickPendingCollectionValue,
  readProductCollectionUrlState,
  writeProductCollectionUrlState,
} from "../../productCollection/collectionAddress";
import { noProductCollectionFilters } from "../../productCollection/collectionFilters";
import { filterProductCollection } from "../../productCollection/matchCollection";
import type { ProductCollectionProps } from "../storefrontProps";

export type ProductCollection = ReturnType<typeof useProductCollection>;

/** Holds what a buyer has set in a list of products: the search, the category, the filters, the order and the page. */
export function useProductCollection({ items, settings, urlStateNamespace, ...page }: ProductCollectionProps) {
  const { syncUrl, pageSize, paginationMode, limit } = settings;
  const [asked] = useState(() =>
    readProductCollectionUrlState(syncUrl ? location.search : "", { namespace: urlStateNamespace }),
  );
  const [searchTerm, setSearchTerm] = useSharedValue(page.searchTerm, page.onSearchTermChange, asked.searchTerm);
  const tellCategory = (id: string) => (id ? page.onSelectCategory?.(id) : page.onClearCategory?.());
  // The page only controls the store's own categories, and not those that products name.
  const ruledCategoryId = page.categories.length > 0 ? page.selectedCategoryId : undefined;
  const [categoryId, setCategoryId] = useSharedValue(ruledCategoryId, tellCategory, asked.categoryId);
  const [filters, setFilters] = useState(asked.filters);
  const [sortOrder, setSortOrder] = useState(asked.sortOrder || settings.defaultSort);
  const [chosenView, setViewMode] = useState(asked.viewMode || settings.layout);
  const viewMode = settings.viewToggleEnabled ? chosenView : settings.layout;

  // The typed letters are shown at once. The results are computed later, so that they never delay the next letter.
  const term = useDeferredValue(searchTerm.trim());
  const found = useMemo(
    () => filterProductCollection(items, { searchTerm: term, categoryId, filters }),
    [items, term, categoryId, filters],
  );
  const order = settings.sortEnabled ? sortOrder : "featured";
  const ordered = useMemo(() => sortProductCollection(found, order), [found, order]);

  /** A new search or filter begins at the first page. */
  const question = JSON.stringify([term, categoryId, filters, sortOrder, pageSize]);
  const [place, setPlace] = useState({ question, page: asked.page, visibleCount: pageSize });
  const { page: pageAsked, visibleCount } = place.question === question ? place : { page: 1, visibleCount: pageSize };
  const shown = useMemo(
    () => paginateProductCollection(ordered, { mode: paginationMode, page: pageAsked, pageSize, visibleCount, limit }),
    [ordered, paginationMode, pageAsked, pageSize, visibleCount, limit],
  );

  useKeptAddress(syncUrl && items.length > 0, (query) =>
    writeProductCollectionUrlState(
      query,
      { searchTerm: term, sortOrder, viewMode, categoryId, page: shown.page, filters },
      { namespace: urlStateNamespace, defaultSort: settings.defaultSort, layout: settings.layout },
    ),
  );

  return {
    searchTerm,
    setSearchTerm,
    /** The search that the results belong to, which may lag behind what is typed. */
    term,
    categoryId,
    /** Clears the filters, since another category has other ones. */
    setCategoryId(id: string) {
      if (id) setFilters(noProductCollectionFilters);
      setCategoryId(id);
    },
    filters,
    setFilters,
    clearAll() {
      setFilters(noProductCollectionFilters);
      setSearchTerm("");
      if (categoryId) setCategoryId("");
    },
    sortOrder,
    setSortOrder,
    viewMode,
    setViewMode,
    foundCount: found.length,
    /** Changes with each search and page. */
    resultId: `${question} ${shown.page}`,
    shown,
    showPage: (page: number) => setPlace({ question, page, visibleCount }),
    showMore: () => setPlace({ question, page: 1, visibleCount: visibleCount + pageSize }),
  };
}

/**
 * Holds a value that the page controls if it passes one, and the list otherwise. The value from the address is passed
 * to the page once.
 */
function useSharedValue(ruled: string | undefined, tell: ((value: string) => void) | undefined, asked: string) {
  const [own, setOwn] = useState(asked);
  const isTold = useRef(false);
  const pending = pickPendingCollectionValue(ruled, own);
  const handOver = useEffectEvent(() => {
    if (ruled === undefined || isTold.current) return;
    isTold.current = true;
    if (pending) tell?.(pending);
    setOwn("");
  });
  useEffect(() => handOver(), []);
  const change = (value: string) => {
    if (ruled === undefined) setOwn(value);
    tell?.(value);
  };
  return [ruled === undefined ? own : pending || ruled, change] as const;
}

/** Browsers refuse to change the address with each letter. */
const REST_MS = 300;

/**
 * Keeps the address up to date, so that the list can be shared as a link in its present state. This adds no step to the
 * browser's history.
 */
function useKeptAddress(isKept: boolean, write: (query: string) => string): void {
  const keep = useEffectEvent(() => {
    const query = write(location.search);
    if (query !== location.search) history.replaceState(history.state, "", location.pathname + query + location.hash);
  });
  useEffect(() => {
    if (!isKept) return;
    const timer = setTimeout(() => takeHistoryStep(() => keep()), REST_MS);
    return () => clearTimeout(timer);
  });
}
