/*
 * Draws the sections that sell: the full catalogue, a shelf of chosen products, and the sections
 * that the owner builds freely, which can hold product lists. Each list narrows the store's
 * products by a source, normalises its settings, and hands both to a list component along with the
 * shelf. Each list also passes its own URL namespace, built from an id or a fixed word. Free lists
 * replace StoreLook for what they contain, so that colours can follow the list's own background.
 */
import { memo, use, useCallback, useMemo } from "react";
import { PublicPromotionProductsRail } from "../../../catalog/storefront/merchandising/PublicPromotionProductsRail";
import type { RailHeadingProps } from "../../../catalog/storefront/merchandising/RailHeading";
import { normalizeHexColor } from "../../../core/rules/colours";
import { filterPromotedItems } from "../../../pos/promotions/catalogPromotions";
import { completePremiumHref } from "../../../store-design/navigation";
import { normalizeProductCollectionSettings } from "../../../store-design/productCollection/collectionSettings";
import type { PremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import type { ProductCollectionPlace } from "../layout/layoutDrawing";
import { PremiumBuilderLayoutRenderer } from "../layout/PremiumBuilderLayoutRenderer";
import { PremiumFeaturedProducts } from "../products/PremiumFeaturedProducts";
import { PremiumProductCard } from "../products/PremiumProductCard";
import { PremiumProductCollection } from "../products/PremiumProductCollection";
import { writeOn } from "../sections/grounds";
import { SectionHeading } from "../sections/StoreSection";
import { sectionLooks } from "../sections/sectionLooks";
import type { SectionProps, SectionSurroundings, Shop } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { selectPremiumCollectionProducts } from "../viewData/shownProducts";

interface ListProps extends Omit<SectionProps, "settings">, Pick<Shop, "products" | "shelf"> {
  settings?: PremiumSectionSettings<"catalog" | "featuredProducts">;
}

/** Shows all of the store's products. */
export function CatalogSection({ search, promotionOffersTitle, mainListId, ...section }: ListProps & Shop) {
  const { id, settings, store, products, shelf } = section;
  const list = useProductList(section, "catalog");
  const { categories, selectedCategoryId, onSelectCategory, onClearCategory } = store;
  // Offers stand above the list only while the visitor sees the whole catalogue. Choosing a
  // category or entering a search term removes them.
  const isWhole = selectedCategoryId === "" && search.searchTerm === "";
  return (
    <>
      {isWhole && <Offers products={products} shelf={shelf} title={promotionOffersTitle} />}
      <PremiumProductCollection
        {...shelf}
        {...list}
        categories={categories}
        selectedCategoryId={selectedCategoryId}
        onSelectCategory={onSelectCategory}
        onClearCategory={onClearCategory}
        {...search}
        id={id === mainListId ? "premium-products" : `premium-products-${id}`}
        urlStateNamespace={`productos-${settings ? id : "catalogo"}`}
      />
    </>
  );
}

/** Shows a shelf of chosen products. */
export const FeaturedSection = memo(function FeaturedSection(section: ListProps) {
  // The namespace uses the last 13 characters of the id: "featuredProducts" gives "turedProducts"
  // and "featuredProducts-2" gives "redProducts-2". Ids that differ only before those characters
  // would share a namespace.
  return (
    <PremiumFeaturedProducts
      {...section.shelf}
      {...useProductList(section, "featured")}
      urlStateNamespace={`destacados-${section.id.slice(-DISTINCT_ID_CHARACTERS)}`}
    />
  );
});

/**
 * How many characters of a section's id are used in the address. They are taken from the end, where "featuredProducts"
 * and "featuredProducts-2" differ.
 */
const DISTINCT_ID_CHARACTERS = 13;

/**
 * Used when a section has no settings: the catalogue then asks for all products, and the shelf for
 * the featured ones.
 */
const USUAL_SOURCES = {
  catalog: { source: "all" as const, categoryId: "", productIds: [] },
  featured: { source: "featured" as const, categoryId: "", productIds: [] },
};

/** Returns the products of a section, and the settings of their list. */
function useProductList({ settings, store, products, shelf }: ListProps, sectionType: "catalog" | "featured") {
  const { storefrontStyle } = shelf;
  // Taken out of shelf and store so that the memo below depends on these values alone, and a new
  // shelf or store object doesn't by itself cause a new selection.
  const { featuredProductIds } = store.config.sections;
  return useMemo(() => {
    // Only these five fields go on to normalising; the source is read from the full settings. An
    // empty title sets isUntitled, whereas a missing one doesn't.
    const { title, limit, layout, cardStyle, collectionConfig } = settings ?? {};
    const own = { title, limit, layout, cardStyle, collectionConfig };
    return {
      items: selectPremiumCollectionProducts(products, settings ?? USUAL_SOURCES[sectionType], featuredProductIds),
      settings: normalizeProductCollectionSettings({ sectionType, storefrontStyle, ...own }),
      isUntitled: title === "",
    };
  }, [products, settings, sectionType, storefrontStyle, featuredProductIds]);
}

interface OffersProps extends Pick<Shop, "products" | "shelf"> {
  title: string;
}

/**
 * Shows the promoted products in a rail. The first two cards, with index 0 and 1, get priority.
 */
function Offers({ products, shelf, title }: OffersProps) {
  const { storefrontStyle, sectionPaddingClassName, sectionWidthClassName } = use(StoreLook);
  const offers = useMemo(() => filterPromotedItems(products), [products]);
  const { isCentred } = sectionLooks[storefrontStyle];
  return (
    <PublicPromotionProductsRail
      items={offers}
      title={title}
      className={`mx-auto px-4 pb-0! ${sectionPaddingClassName} ${sectionWidthClassName} ${isCentred ? "[&>ul]:justify-center-safe" : ""}`}
      Heading={OffersHeading}
      renderItem={(item, index) => <PremiumProductCard {...shelf} item={item} priority={index < 2} />}
    />
  );
}

/**
 * Declared outside Offers to keep one identity, since a component created during rendering would
 * be mounted anew each time. The id sits on a wrapper because SectionHeading isn't given it.
 */
const OffersHeading = ({ id, ...texts }: RailHeadingProps) => (
  <div id={id}>
    <SectionHeading eyebrow={texts.eyebrow} title={texts.title} className="mb-0!" />
  </div>
);

interface FreeProps extends Omit<SectionProps, "settings">, Pick<Shop, "products" | "shelf"> {
  settings?: PremiumSectionSettings<"layout">;
}

/** Shows a section that the owner has built freely, including its lists of products. */
export const FreeSection = memo(function FreeSection({ id, settings, store, products, shelf }: FreeProps) {
  const { basePath } = store;
  const { builder } = store.config;
  // Stays the same function until the builder or base path changes. Without a builder, an address
  // comes back as written.
  const completeHref = useCallback(
    (href: string) => (builder ? completePremiumHref(builder, href, basePath) : href),
    [builder, basePath],
  );
  return (
    <div data-premium-builder-layout-runtime="true">
      <PremiumBuilderLayoutRenderer
        value={settings?.layoutTree}
        designSystem={builder?.theme.designSystem}
        breakpoint="auto"
        mode="storefront"
        completeHref={completeHref}
        renderProductCollection={(place) => (
          <FreeProducts id={id} place={place} store={store} products={products} shelf={shelf} />
        )}
      />
    </div>
  );
});

interface FreeProductsProps extends Pick<FreeProps, "id" | "store" | "products" | "shelf"> {
  place: ProductCollectionPlace;
}

/** Shows a list of products within a free section. */
export function FreeProducts({ id, place, store, products, shelf }: FreeProductsProps) {
  const { columns, limit, showSearch, showFilters, showSort } = place.props;
  // A free list offers the owner few choices, so the rest is fixed here: a grid, no pagination and
  // no view toggle. The number of columns isn't part of these settings and goes straight to the
  // list.
  const settings = normalizeProductCollectionSettings({
    sectionType: "catalog",
    collectionConfig: { title: "Productos", viewToggleEnabled: false, filterLayout: "toolbar" },
    limit,
    layout: "grid",
    search: showSearch,
    filters: showFilters,
    sort: showSort,
    pagination: "none",
  });
  // The list gets this look in two ways: components inside read it from StoreLook, and writeOn
  // turns it into inline styles. The inherited colour must come after that spread, or a colour set
  // by writeOn would win.
  const look = useLookOn(place.ground);
  return (
    <StoreLook value={look}>
      {/* The list's texts have the colour that its owner has chosen for them. */}
      <div className="contents" style={{ ...writeOn(look.palette, look.palette.background), color: "inherit" }}>
        <PremiumProductCollection
          {...shelf}
          settings={settings}
          columns={columns}
          categories={store.categories}
          items={selectFreeProducts(products, place, store)}
          urlStateNamespace={`layout-${id}-${place.node.id}`}
        />
      </div>
    </StoreLook>
  );
}

/** Returns the store's look for a list with a background of its own, on which offers and buttons have to be readable. */
function useLookOn(ground: ProductCollectionPlace["ground"]) {
  // Theme and palette are copied, not changed, because the rest of the page shares them. Only the
  // background differs, and a ground that normalises to nothing falls back to the store's own.
  const theme = use(StoreLook);
  return useMemo(() => {
    const background = normalizeHexColor(ground) || theme.palette.background;
    return { ...theme, palette: { ...theme.palette, background } };
  }, [theme, ground]);
}

export function selectFreeProducts(
  products: Shop["products"],
  { props: { source, sourceId } }: ProductCollectionPlace,
  { config }: Pick<SectionSurroundings, "config">,
) {
  // One sourceId fills both fields, whatever the source is: "p7" gives categoryId "p7" and
  // productIds ["p7"]. An empty id gives an empty list, not a list holding an empty id.
  const chosen = { source, categoryId: sourceId, productIds: sourceId ? [sourceId] : [] };
  return selectPremiumCollectionProducts(products, chosen, config.sections.featuredProductIds);
}
