import type { PublicPromotionCampaign } from "../../pos/promotions/catalogPromotions";
import { normalizePromotionKey } from "../../pos/promotions/promotionCampaigns";
import { omitUnpublishedPremiumProducts } from "../../store-design/publicBuilder";
import type { CatalogStoreSettings } from "./snapshotRecord";

/**
 * Removes hidden products from the store's lists. Those also contain products that aren't published, and their future
 * prices.
 */
export function omitUnpublishedProducts(
  settings: CatalogStoreSettings,
  products: readonly { id: string }[],
): CatalogStoreSettings {
  const ids = new Set(products.map(({ id }) => id));
  const promotionKeys = new Set(products.map(({ id }) => normalizePromotionKey(id)));
  const { premiumStoreConfig, promotionCampaigns, catalogProductOrder } = settings;
  const { sections, builder } = premiumStoreConfig;
  const featuredProductIds = sections.featuredProductIds.filter((id) => ids.has(id));
  return {
    ...settings,
    catalogProductOrder: catalogProductOrder.filter((id) => ids.has(id)),
    promotionCampaigns: promotionCampaigns.flatMap((campaign) => limitCampaign(campaign, promotionKeys) ?? []),
    premiumStoreConfig: {
      ...premiumStoreConfig,
      sections: { ...sections, featuredProductIds },
      builder: builder && omitUnpublishedPremiumProducts(builder, products),
    },
  };
}

/**
 * Returns undefined for a campaign whose products are all hidden, because a campaign without products would apply to
 * all of them.
 */
function limitCampaign(
  campaign: PublicPromotionCampaign,
  keys: ReadonlySet<string>,
): PublicPromotionCampaign | undefined {
  const productIds = campaign.productIds.filter((id) => keys.has(id));
  if (campaign.scope === "products" && productIds.length === 0) return undefined;
  const productPrices = campaign.productPrices?.filter(({ productId }) => keys.has(productId));
  const excludedProductIds = campaign.excludedProductIds.filter((id) => keys.has(id));
  return { ...campaign, productIds, excludedProductIds, ...(productPrices && { productPrices }) };
}
