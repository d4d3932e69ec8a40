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

/** What kind of catalog a store's buyers have before them. */
export interface CatalogModes {
  isRestaurant: boolean;
  /** At its wholesale address. */
  isWholesale: boolean;
  /** Whether the address shows the store's designed pages. "closed" is one of theirs while they aren't open. */
  onlineStore: "open" | "closed" | "none";
  displayStyle: CatalogDisplayStyle;
  /** Restaurants have no page about themselves, nor about returns. */
  canShowAbout: boolean;
  policies: CatalogPolicies | null;
  /** None for other businesses, nor in restaurants: those have prices of their own. */
  campaigns: readonly PromotionCampaign[];
}

export function resolveCatalogModes(catalog: StorefrontCatalog, isWholesaleRoute: boolean): CatalogModes {
  const isRestaurant = isRestaurantModeEnabled(catalog);
  const isWholesale = isWholesaleRoute && normalizeCatalogWholesaleSettings(catalog).enabled;
  const policies = normalizeCatalogPolicies(catalog);
  return {
    isRestaurant,
    isWholesale,
    onlineStore: findOnlineStore(catalog),
    displayStyle: isRestaurant ? "classic" : catalog.catalogDisplayStyle,
    canShowAbout: !isRestaurant,
    policies: !isRestaurant && hasVisibleCatalogPolicies(policies) ? policies : null,
    campaigns: isRestaurant || isWholesale ? [] : normalizePromotionCampaigns(catalog.promotionCampaigns),
  };
}

/** The store's own host has its designed pages as soon as they are open. All other addresses of the catalog stay the catalog's. */
function findOnlineStore(catalog: StorefrontCatalog): CatalogModes["onlineStore"] {
  const { hostname = "", pathname = "" } = globalThis.location ?? {};
  const isLive = isPremiumStoreLive(toFields(catalog));
  if (isOnlineStorePath(pathname)) return isLive ? "open" : "closed";
  return isLive && parseStoreSubdomainHost(hostname) ? "open" : "none";
}

/** The products at their address, each with what the campaigns of the day take off it. */
export function listCatalogProducts(catalog: StorefrontCatalog, modes: CatalogModes, now: number): StorefrontProduct[] {
  const visible = getPublicVisibleProducts(catalog.items);
  const products = modes.isWholesale
    ? buildWholesaleCatalogItems(visible, normalizeCatalogWholesaleSettings(catalog))
    : visible;
  // Most days have none, and catalogs thousands of products.
  const campaigns = modes.campaigns.filter(
    (campaign) => getPromotionCampaignAvailability(campaign, { channel: "catalog", now }) === "available",
  );
  if (campaigns.length === 0) return products;
  return products.map((product) => {
    const promotionPresentation = getProductCatalogOffer({ campaigns, product, now, previewCodeRequired: true });
    return promotionPresentation ? { ...product, promotionPresentation } : product;
  });
}
