/*
 * Draws a product list with its heading, controls, filters, cards and paging. The state of search,
 * category, filters, sorting and page comes from useProductCollection; the component derives
 * titles, chips and facets from it and hands the setters down to the children. The sidebar, the
 * drawer and the chips read the facets through one remembered function, so they share a single
 * count. Whether the drawer is open is kept here, because useStartInSight also needs it: scrolling
 * to the start of the list waits until the filters no longer cover it.
 */
import { type ComponentProps, use, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useSearchPreparation } from "../../../catalog/storefront/products/productSearch";
import { useIsRoomyScreen } from "../../../ui/useIsWideScreen";
import { MOST_AT_ONCE } from "../../productCollection/arrangeCollection";
import { getProductCollectionAnchor } from "../../productCollection/collectionAddress";
import { buildProductCollectionFacets } from "../../productCollection/collectionFacets";
import { describeButton } from "../sections/grounds";
import { PremiumEmptyState } from "../sections/PremiumEmptyState";
import { SectionHeading } from "../sections/StoreSection";
import type { ProductCollectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { buildCollectionCategoryOptions } from "./categoryOptions";
import { listFilterChips } from "./collectionChips";
import { describeEmptyCollection, formatCollectionCountLabel } from "./collectionWording";
import { PageNumbers } from "./PageNumbers";
import { PremiumProductCollectionControls } from "./PremiumProductCollectionControls";
import { PremiumProductFilterPanel } from "./PremiumProductFilterPanel";
import { ShelfCards } from "./ShelfCards";
import { useProductCollection } from "./useProductCollection";

/** A list of products that buyers can search, filter and sort, as far as the owner allows it. */
export function PremiumProductCollection(props: ProductCollectionProps) {
  const { items, settings, isUntitled, categories, restaurantMode, storefrontStyle, urlStateNamespace } = props;
  const { watermarkSettings, getProductUrl, onOpenProduct, onAddProduct } = props;
  const shelf = { restaurantMode, storefrontStyle, watermarkSettings, getProductUrl, onOpenProduct, onAddProduct };
  const theme = use(StoreLook);
  const collection = useProductCollection(props);
  // The cards get shown.items, while shown.total feeds the label under the title. In "load-more"
  // mode the button disappears once MOST_AT_ONCE products are listed, even if shown.hasMore is
  // still true.
  const { categoryId, clearAll, foundCount, shown, term, viewMode } = collection;
  const prepareSearch = useSearchPreparation(items);
  // The section uses this id only when the props bring none, but the marker at the start of the
  // list takes its id from the anchor in either case.
  const anchor = getProductCollectionAnchor({ namespace: urlStateNamespace, suffix: useId() });

  const options = useMemo(() => buildCollectionCategoryOptions(categories, items), [categories, items]);
  // Stays empty when no category is chosen. An id that matches none of the options still gets a
  // name, "Categoría", so that a chosen category does not look like the full list.
  const categoryName = categoryId && (options.find(({ id }) => id === categoryId)?.name ?? "Categoría");
  // A new function, and with it a new count, is made only when the products or the category
  // change. Ticking a brand or typing a price keeps the counts as they are.
  const readFacets = useMemo(
    () => remember(() => buildProductCollectionFacets(items, { categoryId })),
    [items, categoryId],
  );
  // Needs || rather than ??, because categoryName is an empty string without a category and must
  // then give way to the general title.
  const usualTitle = categoryName || (restaurantMode ? "Menú completo" : "Todos los productos");
  const chips = listFilterChips(collection, { categoryName, readFacets });
  // A function instead of a finished element, since creating the element calls readFacets and
  // would count the products even while no filters are in sight.
  const renderFilters = () => (
    <PremiumProductFilterPanel
      settings={settings}
      facets={readFacets()}
      categories={options}
      selectedCategoryId={categoryId}
      onSelectCategory={collection.setCategoryId}
      filters={collection.filters}
      onFiltersChange={collection.setFilters}
      onClearAll={clearAll}
      restaurantMode={restaurantMode}
    />
  );
  /** With a single product there is nothing to search or filter. */
  const hasChoice = items.length > 1;
  // Read on its own line because a hook has to run on every render; inside the && chain below it
  // would be skipped for some lists.
  const isRoomy = useIsRoomyScreen();
  const hasFiltersBeside = hasChoice && isRoomy && settings.filtersEnabled && settings.filterLayout === "sidebar";
  const [isFiltering, setIsFiltering] = useState(false);
  // The returned ref belongs on the empty marker above the cards, whose position stands for the
  // beginning of the list.
  const start = useStartInSight(collection.resultId, isFiltering);
  return (
    <section
      id={props.id ?? anchor.id}
      data-premium-product-grid-style={storefrontStyle}
      data-premium-product-collection="professional"
      data-premium-product-collection-namespace={anchor.namespace}
      className={theme.sectionPaddingClassName}
    >
      <div className={`mx-auto flex flex-col gap-4 px-4 ${theme.sectionWidthClassName}`}>
        <SectionHeading
          eyebrow={restaurantMode ? "Menú" : props.isFeatured ? "Destacados" : "Catálogo"}
          title={isUntitled ? "" : settings.title || usualTitle}
          text={formatCollectionCountLabel(shown.total, restaurantMode)}
          className="mb-0!"
        />
        {hasChoice && (
          <PremiumProductCollectionControls
            collection={collection}
            settings={settings}
            chips={chips}
            restaurantMode={restaurantMode}
            hasFiltersBeside={hasFiltersBeside}
            isFiltering={isFiltering}
            renderFilters={renderFilters}
            onFilter={setIsFiltering}
            onPrepareSearch={prepareSearch}
          />
        )}
        <p role="status" className="text-small empty:hidden">
          {term && `${foundCount} resultado(s) para "${term}"`}
        </p>
        <div className="relative flex items-start gap-6">
          <span ref={start} id={`${anchor.id}-start`} className="absolute top-0" />
          {hasFiltersBeside && (
            <aside
              aria-label="Filtros de productos"
              className="sticky top-20 max-h-[calc(100dvh-6rem)] w-60 shrink-0 overflow-y-auto rounded-(--premium-radius) border border-gray-200 bg-white p-3"
            >
              {renderFilters()}
            </aside>
          )}
          <div className="flex min-w-0 flex-1 flex-col gap-6">
            {shown.items.length === 0 && (
              <PremiumEmptyState {...(items.length > 0 && describeEmptyCollection(restaurantMode))} />
            )}
            {shown.items.length === 0 && chips.length > 0 && <ListButton onClick={clearAll}>Ver todo</ListButton>}
            <ShelfCards
              shelf={shelf}
              items={shown.items}
              layout={viewMode}
              cardStyle={settings.cardStyle}
              columns={props.columns}
            />
            {settings.paginationMode === "load-more" && shown.hasMore && shown.items.length < MOST_AT_ONCE && (
              <ListButton onClick={collection.showMore}>Mostrar más</ListButton>
            )}
            {settings.paginationMode === "pages" && shown.pageCount > 1 && (
              <PageNumbers page={shown.page} pageCount={shown.pageCount} onChange={collection.showPage} />
            )}
          </div>
        </div>
      </div>
    </section>
  );
}

/**
 * The caller's props are spread first, so type, className and style set here win over any that are
 * passed in.
 */
function ListButton(button: ComponentProps<"button">) {
  const { className, style } = describeButton(use(StoreLook));
  return (
    <button
      {...button}
      type="button"
      className={`min-h-12 self-center px-8 font-semibold ${className}`}
      style={style}
    />
  );
}

/**
 * Scrolls to the beginning of the list when a buyer who is far down in it changes the search or the filters. Whoever types
 * in the list keeps their field in sight. Lists that share their search stay where they are while the buyer is busy in
 * another one.
 */
function useStartInSight(resultId: string, isCovered: boolean) {
  const start = useRef<HTMLSpanElement>(null);
  // The result that was last dealt with. It begins as the current one, so nothing scrolls when the
  // list first appears, and as a ref it changes without another render.
  const shownId = useRef(resultId);
  // Runs before the browser paints, so the buyer does not first see the new products at the old
  // scroll position.
  useLayoutEffect(() => {
    // While covered, the new id is not recorded, so the change stays pending. If results go from A
    // to B to C with the drawer open, closing it leads to one scroll; if they end at A again, to
    // none.
    if (isCovered || shownId.current === resultId) return;
    // Recorded before the check for another busy list. Otherwise this list would still scroll
    // later, on the next run of the effect, for a change made elsewhere.
    shownId.current = resultId;
    const { activeElement } = document;
    // Null when the focus is outside all lists, for example on the page's body. This list then
    // scrolls as if it were the busy one.
    const busyList = activeElement?.closest("[data-premium-product-collection]");
    if (busyList && !busyList.contains(start.current)) return;
    // The lists above have become shorter or longer with the same search.
    const field = busyList && activeElement?.matches("[type=search]") ? activeElement : null;
    // In a window 800 pixels high, a start at 500 is past the middle at 400 and is left alone,
    // while one at -1200 has been scrolled past and is brought back. A focused search field skips
    // this test.
    const isBelow = !field && (start.current?.getBoundingClientRect().top ?? 0) > window.innerHeight / 2;
    // With "nearest" the page does not move if the target is already in view, and "instant"
    // overrules smooth scrolling set in the styles.
    if (!isBelow) (field ?? start.current)?.scrollIntoView({ behavior: "instant", block: "nearest" });
  }, [resultId, isCovered]);
  return start;
}

/**
 * Runs the work once, and only when its result is needed: counting thousands of products takes a phone a moment, and
 * only matters when the filters are opened.
 */
function remember<Result>(work: () => Result): () => Result {
  let result: Result | undefined;
  return () => {
    // The work counts as done only when it returned something other than null or undefined; with
    // either of those it would run again on the next call.
    result ??= work();
    return result;
  };
}
