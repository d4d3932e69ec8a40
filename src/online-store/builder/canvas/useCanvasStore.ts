import { useMemo, useState } from "react";
import { listCatalogProducts, resolveCatalogModes } from "../../../catalog/catalogModes";
import { resolveOrderingModes } from "../../../catalog/orderingModes";
import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { describeCatalogContacts } from "../../../catalog/storefront/storePresentation";
import { getCatalogPromotionNotices } from "../../../pos/promotions/catalogPromotions";
import { normalizePromotionOffersTitle } from "../../../pos/promotions/promotionCampaigns";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { describeDesign } from "../../storefront/describeStorefront";
import type { SectionSurroundings, Shop } from "../../storefront/storefrontProps";
import { describeFreshness } from "../../storefront/useStoreViews";
import { listPremiumStoreCategories } from "../../storefront/viewData/shownProducts";

const nothing = () => {};

/** What a buyer does in a shop does nothing on the canvas. */
const STILL = {
  selectedCategoryId: "",
  onSelectCategory: nothing,
  onShowCategory: nothing,
  onClearCategory: nothing,
  onOpenAbout: nothing,
  onOpenPolicies: nothing,
};
export const STILL_BUYER = {
  followLink: nothing,
  cartCount: 0,
  onSelectCategory: nothing,
  searchTerm: "",
  onSearchStart: nothing,
  onSearchChange: nothing,
  onSearchSubmit: nothing,
};
const SEARCH = { searchTerm: "", onSearchTermChange: nothing };

/** The store as its buyers would find it with this design. What an edit doesn't concern is the same object as before it. */
export function useCanvasStore(builder: PremiumBuilder, draft: PremiumStoreConfig, catalog: StorefrontCatalog) {
  const goods = useMemo(() => describeGoods(catalog), [catalog]);
  const storefront = useMemo(() => describeDesign(catalog, { ...draft, builder }), [catalog, draft, builder]);
  const { storefrontStyle } = storefront.theme;
  const { hero, seo, ...config } = draft;
  const { brand } = storefront;
  // Covers have words of their own, which the store repeats.
  const words = { heroTitle: "", heroSubtitle: "", ctaPrimaryLabel: "", ctaSecondaryLabel: "" };
  const surroundings = useSame({ config: { ...config, builder: null }, brand: { ...brand, ...words } });
  const store = useMemo(
    (): SectionSurroundings => ({ ...goods.store, ...(surroundings as Pick<SectionSurroundings, "config" | "brand">) }),
    [goods, surroundings],
  );
  const coverBrand = useSame(brand);
  const coverStore = useMemo((): SectionSurroundings => ({ ...store, brand: coverBrand }), [store, coverBrand]);
  const shop = useMemo((): Shop => {
    const { restaurantMode } = goods.store;
    const { catalogWatermark: watermarkSettings } = catalog;
    const onAddProduct = goods.isOrderingEnabled ? nothing : undefined;
    return {
      products: goods.products,
      shelf: {
        restaurantMode,
        storefrontStyle,
        watermarkSettings,
        getProductUrl: () => "#",
        onOpenProduct: nothing,
        onAddProduct,
      },
      promotionOffersTitle: normalizePromotionOffersTitle(catalog.settings.promotionOffersTitle),
      search: SEARCH,
    };
  }, [goods, catalog, storefrontStyle]);
  return { storefront, store, coverStore, shop, goods };
}

function describeGoods(catalog: StorefrontCatalog) {
  const modes = resolveCatalogModes(catalog, false);
  const ordering = resolveOrderingModes(catalog, null, null);
  const now = Date.now();
  const products = listCatalogProducts(catalog, modes, now);
  return {
    products,
    campaigns: getCatalogPromotionNotices(modes.campaigns, { now }),
    isOrderingEnabled: ordering.isOrderingEnabled,
    isTrackingEnabled: ordering.isTrackingEnabled,
    hasPolicies: modes.policies !== null,
    store: {
      ...STILL,
      catalogId: catalog.id,
      basePath: "",
      restaurantMode: modes.isRestaurant,
      contactUrl: describeCatalogContacts(catalog).contactUrl,
      categories: listPremiumStoreCategories(products, catalog.categories),
      policiesUrl: modes.policies ? "#" : "",
      updatedLabel: describeFreshness(catalog, modes.isRestaurant),
    },
  };
}

/** The object that was here before, as long as the new one says the same. */
export function useSame<Value>(value: Value): Value {
  const said = JSON.stringify(value);
  const [kept, keep] = useState({ said, value });
  if (kept.said === said) return kept.value;
  keep({ said, value });
  return value;
}
