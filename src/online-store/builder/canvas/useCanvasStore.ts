/*
 * Prepares the data with which the canvas draws the storefront's components. describeGoods works
 * out products, menu and modes from the catalog alone, while describeDesign also takes the draft
 * and the builder. useCanvasStore joins the two into a store and a shop, and memoizes them
 * separately so that an edit renews as little as possible. The callbacks that buyers would trigger
 * are replaced by functions that do nothing.
 */
import { useMemo } from "react";
import { listCatalogProducts, resolveCatalogModes } from "../../../catalog/catalogModes";
import { resolveOrderingModes } from "../../../catalog/orderingModes";
import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import type { OpenMenu } from "../../../catalog/storefront/restaurantDelivery/loadMenuContext";
import { describeCatalogContacts } from "../../../catalog/storefront/storePresentation";
import { restaurantPilotVersion } from "../../../core/rules/restaurantMode";
import { getCatalogPromotionNotices } from "../../../pos/promotions/catalogPromotions";
import { normalizePromotionOffersTitle } from "../../../pos/promotions/promotionCampaigns";
import { resolveRestaurantMenuContext, restaurantCapabilityVersion } from "../../../restaurant/guest/menuContext";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { listPremiumPageSections } from "../../../store-design/documentPages";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { useSame } from "../../../ui/useSame";
import { describeDesign } from "../../storefront/describeStorefront";
import type { SectionSurroundings, Shop } from "../../storefront/storefrontProps";
import { describeFreshness } from "../../storefront/useStoreViews";
import { listPremiumStoreCategories } from "../../storefront/viewData/shownProducts";

const nothing = () => {};

/** What buyers can do in the store has no effect on the canvas. */
const STILL = {
  selectedCategoryId: "",
  onSelectCategory: nothing,
  onShowCategory: nothing,
  onClearCategory: nothing,
  onOpenAbout: nothing,
  onOpenPolicies: nothing,
};
/**
 * It is created once, outside the hook, so those who receive it get the same object in every
 * render.
 */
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

/** Describes the store as buyers would see it with this design. What an edit doesn't concern stays the same object. */
export function useCanvasStore(builder: PremiumBuilder, draft: PremiumStoreConfig, catalog: StorefrontCatalog) {
  // Depends on the catalog only, so an edit of the design doesn't list the products again.
  const goods = useMemo(() => describeGoods(catalog), [catalog]);
  const storefront = useMemo(() => describeDesign(catalog, { ...draft, builder }), [catalog, draft, builder]);
  // Picked out for the shop's memo below. The storefront is described anew after each edit of the
  // draft or the builder, and depending on all of it would renew the shop just as often.
  const { storefrontStyle } = storefront.theme;
  // hero and seo are taken out of the config, so an edit of them can reach the surroundings only
  // through the brand.
  const { hero, seo, ...config } = draft;
  const { brand } = storefront;
  // The brand repeats the cover's words. They are emptied here, since only the cover shows them and an edit of the
  // cover shouldn't redraw other sections.
  const words = { heroTitle: "", heroSubtitle: "", ctaPrimaryLabel: "", ctaSecondaryLabel: "" };
  // This literal is new in every render, so the memo below holds only as long as useSame gives
  // back the earlier object. The builder is set to null because an edit of one section would
  // otherwise make the config differ for all of them.
  const surroundings = useSame({ config: { ...config, builder: null }, brand: { ...brand, ...words } });
  const store = useMemo(
    (): SectionSurroundings => ({ ...goods.store, ...(surroundings as Pick<SectionSurroundings, "config" | "brand">) }),
    [goods, surroundings],
  );
  // The first section of this type counts. Without one, the id is undefined.
  const mainListId = listPremiumPageSections(builder).find(({ type }) => type === "catalog")?.id;
  const shop = useMemo((): Shop => {
    const { restaurantMode } = goods.store;
    const { catalogWatermark: watermarkSettings } = catalog;
    // Without ordering there is no handler at all, rather than one that does nothing, so that
    // those who draw the products can tell the two cases apart.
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
      mainListId,
      search: SEARCH,
    };
  }, [goods, catalog, storefrontStyle, mainListId]);
  return { storefront, store, shop, goods };
}

function describeGoods(catalog: StorefrontCatalog) {
  const modes = resolveCatalogModes(catalog, false);
  // Has to come before the ordering modes, which take the menu into account. It is null for a
  // catalog that isn't a restaurant's.
  const menu = modes.isRestaurant ? describeMenu(catalog) : null;
  const ordering = resolveOrderingModes(catalog, null, menu);
  // Read once, so that products and promotions are judged at the same moment. The hook keeps the
  // result, so this moment stays the same until the catalog changes.
  const now = Date.now();
  const products = listCatalogProducts(catalog, modes, now);
  return {
    products,
    menu,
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

/** Describes the menu on an ordinary day, without asking how busy the kitchen is now. */
function describeMenu(catalog: StorefrontCatalog): OpenMenu {
  // Fixed answers: verified, with the versions that this program itself has, and with ordering
  // possible.
  const capabilities = {
    verified: true,
    capabilityVersion: restaurantCapabilityVersion,
    pilotVersion: restaurantPilotVersion,
    transactionalOrdering: true,
  };
  return { ...resolveRestaurantMenuContext(catalog, { address: "", capabilities }), visit: null };
}
