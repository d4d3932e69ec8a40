import { memo, type RefObject, useMemo, useRef, useState } from "react";
import { normalizeSearchText } from "../../../core/rules/search";
import { filterPromotedItems } from "../../../pos/promotions/catalogPromotions";
import { AcceptedPaymentsStrip } from "../merchandising/AcceptedPaymentsStrip";
import { PublicPromotionProductsRail } from "../merchandising/PublicPromotionProductsRail";
import type { ProductGridProps, StorefrontProduct } from "../storefrontProps";
import { CatalogSearchBar } from "./CatalogSearchBar";
import { CatalogTabs } from "./CatalogTabs";
import { CategoryBar } from "./CategoryBar";
import { CategoryOverview } from "./CategoryOverview";
import { buildCategoryCards, filterByCategory, listOwnCategories, UNCATEGORIZED } from "./categoryCards";
import { chooseGridView } from "./gridView";
import { NothingShown } from "./NothingShown";
import { OtherCategories } from "./OtherCategories";
import { PublicProductCard } from "./ProductCard";
import { ProductCards } from "./ProductCards";
import { searchProducts, useSearchPreparation } from "./productSearch";

/** Photos of these are in sight as soon as the page is there. */
const CARDS_IN_SIGHT = 4;
const OFFERS_IN_SIGHT = 2;

/** A catalog's products, and the categories that lead to them. */
export const PublicCatalogProductGrid = memo(function PublicCatalogProductGrid(props: ProductGridProps) {
  const { items, selectedCategoryId, restaurantMode = false, watermarkSettings, photoAspectRatio } = props;
  const [search, setSearch] = useState("");
  const { query, found, categories, cards, uncategorizedCount, offers } = useGridContent(props, search);
  const prepareSearch = useSearchPreparation(items);
  const view = chooseGridView(props, {
    ...{ query, cards },
    hasCategories: categories.length > 0,
    hasOffers: offers.length > 0,
  });

  const top = useRef<HTMLDivElement>(null);
  const leaveSearch = (moveOn: () => void) => {
    setSearch("");
    returnToTop(top);
    moveOn();
  };
  const selectCategory = (categoryId: string) => leaveSearch(() => props.onSelectCategory(categoryId));
  const openCategories = () => leaveSearch(props.onOpenCategories);
  const goBackToCategories = () => leaveSearch(selectedCategoryId ? props.onBackToCategories : props.onOpenCategories);

  const look = { restaurantMode, watermarkSettings, photoAspectRatio };
  const drawCard = (item: StorefrontProduct, isInSight: boolean, variant: object) => (
    <PublicProductCard
      {...look}
      {...variant}
      item={item}
      productUrl={props.getProductUrl(item)}
      priority={isInSight}
      onOpen={props.onOpenProduct}
      onAdd={props.onAddProduct}
    />
  );
  const selectedName =
    selectedCategoryId === UNCATEGORIZED
      ? "Sin categoria"
      : (cards.find(({ id }) => id === selectedCategoryId)?.name ?? "Categoria");

  return (
    <div ref={top} data-has-offers={offers.length > 0 || undefined} className="flex scroll-mt-24 flex-col gap-4">
      <CatalogSearchBar
        restaurantMode={restaurantMode}
        value={search}
        resultCount={found.length}
        onChange={setSearch}
        onFocus={prepareSearch}
      />
      {view.showsTabs && (
        <CatalogTabs
          showsCategories={view.showsCategories}
          onShowProducts={() => leaveSearch(props.onShowProducts)}
          onShowCategories={goBackToCategories}
        />
      )}
      {view.showsOffers && (
        <PublicPromotionProductsRail
          items={offers}
          title={props.promotionOffersTitle}
          renderItem={(item, place) => drawCard(item, place < OFFERS_IN_SIGHT, { promotionRail: true })}
        />
      )}
      {view.showsCategories ? (
        <CategoryOverview
          {...look}
          cards={cards}
          uncategorizedCount={props.showUncategorized === false ? 0 : uncategorizedCount}
          hasHeading={!view.isList}
          onSelect={selectCategory}
        />
      ) : (
        <>
          {view.showsAllProductsBar && (
            <CategoryBar
              name={restaurantMode ? "Todo el menú" : "Todos los productos"}
              action="Ver Categorias"
              onAction={openCategories}
            />
          )}
          {query && <p className="text-muted">Resultados para "{search.trim()}"</p>}
          {view.showsCategoryBar && (
            <CategoryBar name={selectedName} action="Volver a categorias" onAction={goBackToCategories} />
          )}
          {found.length === 0 && <NothingShown hasProducts={items.length > 0} restaurantMode={restaurantMode} />}
          <ProductCards
            key={selectedCategoryId}
            products={found}
            isList={view.isList}
            isStretched={photoAspectRatio === "3:4"}
          >
            {(item, place) => drawCard(item, place < CARDS_IN_SIGHT, { layout: view.isList ? "list" : "grid" })}
          </ProductCards>
          <OtherCategories
            {...look}
            cards={view.otherCategories}
            onSelect={selectCategory}
            onShowAll={goBackToCategories}
          />
        </>
      )}
      <AcceptedPaymentsStrip
        showAllPaymentMethods={props.showAllPaymentMethods}
        showCashOnDelivery={props.showCashOnDelivery}
      />
    </div>
  );
});

/** Of thousands of products: what doesn't depend on the search is worked out once, and not for each letter. */
function useGridContent(props: ProductGridProps, search: string) {
  const { items, categories: given, selectedCategoryId, restaurantMode } = props;
  const query = normalizeSearchText(search);
  const categories = useMemo(() => listOwnCategories(given), [given]);
  const overview = useMemo(
    () => buildCategoryCards(items, categories, restaurantMode),
    [items, categories, restaurantMode],
  );
  const offers = useMemo(() => filterPromotedItems(items), [items]);
  const selected = useMemo(
    () => filterByCategory(items, selectedCategoryId, categories),
    [items, selectedCategoryId, categories],
  );
  const found = useMemo(() => searchProducts(selected, query), [selected, query]);
  return { query, found, categories, offers, ...overview };
}

/** What a buyer opens at the end of a long list begins at its own top. */
function returnToTop(area: RefObject<HTMLElement | null>): void {
  const isAbove = (area.current?.getBoundingClientRect().top ?? 0) < 0;
  if (isAbove) area.current?.scrollIntoView({ behavior: "instant" });
}
