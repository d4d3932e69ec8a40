import { toFields } from "../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../core/rules/restaurantMode";
import { isOnlineStorePath, parseStoreSubdomainHost } from "../core/settings/storeAddresses";
import { normalizeCatalogWholesaleSettings } from "../goods/model/wholesaleSettings";
import { getPromotionCampaignAvailability } from "../pos/promotions/campaignDiscount";
import { getProductCatalogOffer } from "../pos/promotions/catalogPromotions";
import { normalizePromotionCampaigns, type PromotionCampaign } from "../pos/promotions/promotionCampaigns";
import { isPremiumStoreLive } from "../store-design/storeLinks";
import { type CatalogPolicies, hasVisibleCatalogPolicies, normalizeCatalogPolicies } from "./catalogPolicies";
import type { CatalogDisplayStyle } from "./displayStyle";
import { getPublicVisibleProducts } from "./publicProducts";
import type { StorefrontCatalog } from "./snapshot/storefrontCatalog";
import type { StorefrontProduct } from "./storefront/storefrontProps";
import { buildWholesaleCatalogItems } from "./wholesaleItems";

/** The kind of catalog that the address shows to buyers. */
export interface CatalogModes {
  isRestaurant: boolean;
  /** True at the address of the wholesale catalog. */
  isWholesale: boolean;
  /**
   * Says whether the address shows the store's designed pages. "closed" means that it is one of them, but they aren't
   * open.
   */
  onlineStore: "open" | "closed" | "none";
  displayStyle: CatalogDisplayStyle;
  /** False for restaurants, which have no page about themselves. They have no policies either. */
  canShowAbout: boolean;
  policies: CatalogPolicies | null;
  /** Empty for the wholesale catalog and in restaurants, which have prices of their own. */
  campaigns: readonly PromotionCampaign[];
}

export function resolveCatalogModes(catalog: StorefrontCatalog, isWholesaleRoute: boolean): CatalogModes {
  const isRestaurant = isRestaurantModeEnabled(catalog);
  const isWholesale = isWholesaleRoute && normalizeCatalogWholesaleSettings(catalog).enabled;
  const policies = normalizeCatalogPolicies(catalog);
  return {
    isRestaurant,
    isWholesale,
    onlineStore: findOnlineStore(catalog, isWholesaleRoute),
    displayStyle: isRestaurant ? "classic" : catalog.catalogDisplayStyle,
    canShowAbout: !isRestaurant,
    policies: !isRestaurant && hasVisibleCatalogPolicies(policies) ? policies : null,
    campaigns: isRestaurant || isWholesale ? [] : normalizePromotionCampaigns(catalog.promotionCampaigns),
  };
}

/**
 * Finds out whether the address shows the designed pages. The store's own host does so as soon as they are open, while
 * all other addresses of the catalog continue to show the catalog. So does the wholesale catalog: the designed pages'
 * links lead to the usual prices.
 */
function findOnlineStore(catalog: StorefrontCatalog, isWholesaleRoute: boolean): CatalogModes["onlineStore"] {
  const { hostname = "", pathname = "" } = globalThis.location ?? {};
  const isLive = isPremiumStoreLive(toFields(catalog));
  if (isOnlineStorePath(pathname)) return isLive ? "open" : "closed";
  return isLive && !isWholesaleRoute && parseStoreSubdomainHost(hostname) ? "open" : "none";
}

/** Lists the products that the address shows, each with the present discounts. */
export function listCatalogProducts(catalog: StorefrontCatalog, modes: CatalogModes, now: number): StorefrontProduct[] {
  const visible = getPublicVisibleProducts(catalog.items);
  const products = modes.isWholesale
    ? buildWholesaleCatalogItems(visible, normalizeCatalogWholesaleSettings(catalog))
    : visible;
  // Only campaigns that apply now are considered. Often there are none, while a catalog can have thousands of products.
  const campaigns = modes.campaigns.filter(
    (campaign) => getPromotionCampaignAvailability(campaign, { channel: "catalog", now }) === "available",
  );
  if (campaigns.length === 0) return products;
  return products.map((product) => {
    const promotionPresentation = getProductCatalogOffer({ campaigns, product, now, previewCodeRequired: true });
    return promotionPresentation ? { ...product, promotionPresentation } : product;
  });
}
