/*
 * Puts together the catalog's main page: search field, tabs, offers, and below them either the
 * category cards or the products found. Data flows one way in each render: `useGridContent` turns
 * the props and the search text into lists, `chooseGridView` decides from them which parts appear,
 * and the parts get both. The search text is the state held here, while the selected category
 * belongs to the parent and changes through its callbacks. These are wrapped by `createSteps`, so
 * that moving elsewhere clears the search first.
 */
import { memo, useMemo, useState } from "react";
import { normalizeSearchText } from "../../../core/rules/search";
import { filterPromotedItems } from "../../../pos/promotions/catalogPromotions";
import { AcceptedPaymentsStrip } from "../merchandising/AcceptedPaymentsStrip";
import { PublicPromotionProductsRail } from "../merchandising/PublicPromotionProductsRail";
import type { ProductGridProps } from "../storefrontProps";
import { CatalogSearchBar } from "./CatalogSearchBar";
import { CatalogTabs } from "./CatalogTabs";
import { CategoryBar } from "./CategoryBar";
import { CategoryOverview } from "./CategoryOverview";
import { buildCategoryCards, filterByCategory, listOwnCategories, UNCATEGORIZED } from "./categoryCards";
import { chooseGridView } from "./gridView";
import { NothingShown } from "./NothingShown";
import { OtherCategories } from "./OtherCategories";
import { type ProductCardProps, PublicProductCard } from "./ProductCard";
import { ProductCards } from "./ProductCards";
import { searchProducts, useSearchPreparation } from "./productSearch";
import { useOpenedInSight } from "./useOpenedInSight";

/** The number of cards that are visible at once, so that their photos are loaded first. */
const CARDS_IN_SIGHT = 4;
/**
 * Counts for the row of offers, which is separate from the grid below it: there the first two
 * photos get priority, and in the grid the first four.
 */
const OFFERS_IN_SIGHT = 2;

/** Shows a catalog's products, and the categories that lead to them. */
export const PublicCatalogProductGrid = memo(function PublicCatalogProductGrid(props: ProductGridProps) {
  const { items, restaurantMode = false, watermarkSettings, photoAspectRatio } = props;
  const [search, setSearch] = useState("");
  const content = useGridContent(props, search);
  // Runs when the search field gets the focus, and so before the first letter is typed.
  const prepareSearch = useSearchPreparation(items);
  // Has to come after the content, because the choice of view depends on what was found.
  const view = chooseGridView(props, content);
  // The text joins the two things that make up a place in the catalog, such as "false cafe" for
  // the products of one category. Typing changes it only if the search switches between categories
  // and products.
  const { area, opened, bringIntoSight } = useOpenedInSight(`${view.showsCategories} ${props.selectedCategoryId}`);
  // The callback runs at the click and not during rendering. Without clearing the search, the text
  // typed before would go on filtering the place that the buyer moves to.
  const steps = createSteps(props, () => {
    setSearch("");
    bringIntoSight();
  });
  // `data-has-offers` is left out rather than set to false, because React would write "false" into
  // the attribute, and the cards' `in-data-has-offers` style asks just whether it is there.
  // `showUncategorized` hides the uncategorized products only when it is exactly false, so a store
  // that doesn't set it shows them.
  return (
    <div
      ref={area}
      data-has-offers={content.hasOfferPrices || undefined}
      className="flex scroll-mt-[6rem] flex-col gap-4"
    >
      <CatalogSearchBar
        restaurantMode={restaurantMode}
        value={search}
        resultCount={content.found.length}
        onChange={setSearch}
        onFocus={prepareSearch}
      />
      {view.showsTabs && (
        <CatalogTabs
          showsCategories={view.showsCategories}
          onShowProducts={steps.showProducts}
          onShowCategories={steps.goBackToCategories}
        />
      )}
      {view.showsOffers && (
        <PublicPromotionProductsRail
          items={content.offers}
          title={props.promotionOffersTitle}
          renderItem={(item, place) => (
            <StoreCard grid={props} item={item} priority={place < OFFERS_IN_SIGHT} promotionRail />
          )}
        />
      )}
      <div ref={opened} className="flex scroll-mt-[5rem] flex-col gap-4">
        {view.showsCategories ? (
          <CategoryOverview
            restaurantMode={restaurantMode}
            watermarkSettings={watermarkSettings}
            photoAspectRatio={photoAspectRatio}
            cards={content.cards}
            uncategorizedCount={props.showUncategorized === false ? 0 : content.uncategorizedCount}
            hasHeading={!view.isList}
            onSelect={steps.selectCategory}
          />
        ) : (
          <FoundProducts grid={props} search={search} content={content} view={view} steps={steps} />
        )}
      </div>
      <AcceptedPaymentsStrip
        showAllPaymentMethods={props.showAllPaymentMethods}
        showCashOnDelivery={props.showCashOnDelivery}
      />
    </div>
  );
});

/**
 * The types are derived from the functions that make the values, so a field added there is
 * available here without a second declaration.
 */
interface FoundProductsProps {
  grid: ProductGridProps;
  search: string;
  content: ReturnType<typeof useGridContent>;
  view: ReturnType<typeof chooseGridView>;
  steps: ReturnType<typeof createSteps>;
}

/** Shows the products with what they have in common: the category, or the text that the buyer searched for. */
function FoundProducts({ grid, search, content: { query, found, cards }, view, steps }: FoundProductsProps) {
  const { items, selectedCategoryId, restaurantMode = false, watermarkSettings, photoAspectRatio } = grid;
  // Undefined if no card has the selected id. The bar then falls back to "Categoria", after the
  // uncategorized products have been given their own name.
  const selectedCard = cards.find(({ id }) => id === selectedCategoryId);
  // The key gives each category a list of its own, so nothing the list remembers is carried over
  // from the last one. A search keeps the key and so updates the same list. The message for no
  // results stands above a list that is then empty.
  return (
    <>
      {view.showsAllProductsBar && (
        <CategoryBar
          name={restaurantMode ? "Todo el menú" : "Todos los productos"}
          action="Ver Categorias"
          onAction={steps.openCategories}
        />
      )}
      {query && <p className="text-muted">Resultados para "{search.trim()}"</p>}
      {view.showsCategoryBar && (
        <CategoryBar
          name={selectedCategoryId === UNCATEGORIZED ? "Sin categoria" : (selectedCard?.name ?? "Categoria")}
          action="Volver a categorias"
          onAction={steps.goBackToCategories}
        />
      )}
      {found.length === 0 && <NothingShown hasProducts={items.length > 0} restaurantMode={restaurantMode} />}
      <ProductCards
        key={selectedCategoryId}
        products={found}
        isList={view.isList}
        isStretched={photoAspectRatio === "3:4"}
      >
        {(item, place) => (
          <StoreCard grid={grid} item={item} priority={place < CARDS_IN_SIGHT} layout={view.isList ? "list" : "grid"} />
        )}
      </ProductCards>
      <OtherCategories
        restaurantMode={restaurantMode}
        watermarkSettings={watermarkSettings}
        photoAspectRatio={photoAspectRatio}
        cards={view.otherCategories}
        onSelect={steps.selectCategory}
        onShowAll={steps.goBackToCategories}
      />
    </>
  );
}

/**
 * Holds what can differ from card to card; the rest comes from `grid`.
 */
interface StoreCardProps extends Pick<ProductCardProps, "item" | "priority" | "promotionRail" | "layout"> {
  grid: ProductGridProps;
}

/** Draws a card with the settings that all cards of the store share. */
function StoreCard({ grid, item, ...card }: StoreCardProps) {
  // The callbacks are passed on as they are. A new arrow function around them would differ in each
  // render and make the memoized card draw again for every letter typed.
  return (
    <PublicProductCard
      {...card}
      item={item}
      productUrl={grid.getProductUrl(item)}
      photoAspectRatio={grid.photoAspectRatio}
      restaurantMode={grid.restaurantMode}
      watermarkSettings={grid.watermarkSettings}
      onOpen={grid.onOpenProduct}
      onAdd={grid.onAddProduct}
    />
  );
}

/** Makes the steps to other parts of the catalog. Each of them ends the search. */
function createSteps(grid: ProductGridProps, leaveSearch: () => void) {
  // Returns a handler and runs nothing yet. When it is called, the search ends before the parent
  // is told to move on.
  const leaveFor = (moveOn: () => void) => () => {
    leaveSearch();
    moveOn();
  };
  // `selectCategory` needs the id from its caller, so it builds its handler and calls it at once,
  // while the others are ready-made handlers. Going back depends on where the buyer is: with a
  // category selected it leaves that category, otherwise it opens the categories.
  return {
    selectCategory: (categoryId: string) => leaveFor(() => grid.onSelectCategory(categoryId))(),
    showProducts: leaveFor(grid.onShowProducts),
    openCategories: leaveFor(grid.onOpenCategories),
    goBackToCategories: leaveFor(grid.selectedCategoryId ? grid.onBackToCategories : grid.onOpenCategories),
  };
}

/**
 * Prepares the content of the grid. There may be thousands of products, so whatever doesn't depend on the search is
 * calculated once, and not for each letter.
 */
function useGridContent(props: ProductGridProps, search: string) {
  const { items, categories: given, selectedCategoryId, restaurantMode } = props;
  // Strings are compared by value, so two inputs that normalize to the same text reuse the earlier
  // result.
  const query = normalizeSearchText(search);
  // Memoized for the sake of the steps below, which depend on this array. If it were made anew in
  // each render, they would be calculated again for each letter.
  const categories = useMemo(() => listOwnCategories(given), [given]);
  const overview = useMemo(
    () => buildCategoryCards(items, categories, restaurantMode),
    [items, categories, restaurantMode],
  );
  // Taken from all items and not from the selected category.
  const offers = useMemo(() => filterPromotedItems(items), [items]);
  /** True also for a restaurant's offers for certain hours, even while none of them applies. */
  const hasOfferPrices = useMemo(
    () => offers.length > 0 || items.some(({ restaurantMenu }) => restaurantMenu?.schedulePrices?.length),
    [items, offers],
  );
  // The category is applied before the search, so a search inside a category stays within it.
  const selected = useMemo(
    () => filterByCategory(items, selectedCategoryId, categories),
    [items, selectedCategoryId, categories],
  );
  // The one step here that depends on the search text and goes through the products.
  const found = useMemo(() => searchProducts(selected, query), [selected, query]);
  return {
    query,
    found,
    offers,
    hasOfferPrices,
    ...overview,
    hasCategories: categories.length > 0,
    hasOffers: offers.length > 0,
  };
}
