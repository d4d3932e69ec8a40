import { use, useMemo } from "react";
import { PublicPromotionProductsRail } from "../../../catalog/storefront/merchandising/PublicPromotionProductsRail";
import type { RailHeadingProps } from "../../../catalog/storefront/merchandising/RailHeading";
import { filterPromotedItems } from "../../../pos/promotions/catalogPromotions";
import { normalizeProductCollectionSettings } from "../../../store-design/productCollection/collectionSettings";
import type { PremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import type { ProductCollectionPlace } from "../layout/layoutDrawing";
import { PremiumBuilderLayoutRenderer } from "../layout/PremiumBuilderLayoutRenderer";
import { getListWidthClass } from "../products/collectionLooks";
import { PremiumFeaturedProducts } from "../products/PremiumFeaturedProducts";
import { PremiumProductCard } from "../products/PremiumProductCard";
import { PremiumProductCollection } from "../products/PremiumProductCollection";
import { SectionHeading } from "../sections/StoreSection";
import type { SectionProps, Shop } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { selectPremiumCollectionProducts } from "../viewData/shownProducts";

type ListType = "catalog" | "featuredProducts";

interface SellingProps extends Omit<SectionProps, "settings">, Shop {
  type: ListType;
  settings?: PremiumSectionSettings<ListType>;
}

/** A shelf of chosen products, or the whole shop. */
export function SellingSection({ type, settings, id, store, products, shelf, search, ...shop }: SellingProps) {
  const { storefrontStyle } = shelf;
  const { featuredProductIds } = store.config.sections;
  const isCatalog = type === "catalog";
  const items = useMemo(() => {
    const source = settings ?? { source: isCatalog ? "all" : "featured", categoryId: "", productIds: [] };
    return selectPremiumCollectionProducts(products, source, featuredProductIds);
  }, [products, settings, isCatalog, featuredProductIds]);
  const collection = useMemo(() => {
    const { title, limit, layout, cardStyle, collectionConfig } = settings ?? {};
    const sectionType = isCatalog ? "catalog" : "featured";
    const own = { title, limit, layout, cardStyle, collectionConfig };
    return normalizeProductCollectionSettings({ sectionType, storefrontStyle, ...own });
  }, [settings, isCatalog, storefrontStyle]);
  if (!isCatalog) return <PremiumFeaturedProducts {...shelf} items={items} settings={collection} />;

  const { categories, selectedCategoryId, onSelectCategory, onClearCategory } = store;
  const isWhole = selectedCategoryId === "" && search.searchTerm === "";
  return (
    <>
      {isWhole && <Offers {...{ products, shelf, theme: store.theme }} title={shop.promotionOffersTitle} />}
      <PremiumProductCollection
        {...shelf}
        {...{ items, categories, selectedCategoryId, onSelectCategory, onClearCategory }}
        {...search}
        settings={collection}
        id="premium-products"
        urlStateNamespace={`productos-${settings ? id : "catalogo"}`}
      />
    </>
  );
}

interface OffersProps extends Pick<Shop, "products" | "shelf">, Pick<SectionProps["store"], "theme"> {
  title: string;
}

function Offers({ products, shelf, theme, title }: OffersProps) {
  const offers = useMemo(() => filterPromotedItems(products), [products]);
  return (
    <PublicPromotionProductsRail
      items={offers}
      title={title}
      className={`mx-auto px-4 pt-8 ${getListWidthClass(theme)}`}
      Heading={OffersHeading}
      renderItem={(item, index) => <PremiumProductCard {...shelf} item={item} priority={index < 2} />}
    />
  );
}

const OffersHeading = ({ id, ...texts }: RailHeadingProps) => (
  <div id={id}>
    <SectionHeading theme={use(StoreLook)} eyebrow={texts.eyebrow} title={texts.title} className="mb-0!" />
  </div>
);

interface FreeProps extends Omit<SectionProps, "settings">, Shop {
  settings?: PremiumSectionSettings<"layout">;
}

/** What its owner has built freely, with lists of products in it. */
export function FreeSection({ id, settings, store, products, shelf }: FreeProps) {
  const { config, categories } = store;
  const renderProducts = ({ node, props }: ProductCollectionPlace) => {
    const { source, sourceId, columns, limit, showSearch, showFilters, showSort } = props;
    const chosen = { source, categoryId: sourceId, productIds: sourceId ? [sourceId] : [] };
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
    return (
      <PremiumProductCollection
        {...shelf}
        {...{ categories, settings, columns }}
        items={selectPremiumCollectionProducts(products, chosen, config.sections.featuredProductIds)}
        urlStateNamespace={`layout-${id}-${node.id}`}
      />
    );
  };
  return (
    <PremiumBuilderLayoutRenderer
      value={settings?.layoutTree}
      designSystem={config.builder?.theme.designSystem}
      breakpoint="auto"
      mode="storefront"
      renderProductCollection={renderProducts}
    />
  );
}
