import { formatUnitPrice } from "../../../core/rules/money";
import { getCampaignPrice, getProductPriceRange } from "../../../goods/menu/productPrices";
import { getRestaurantSchedulePromotion } from "../../../goods/menu/schedulePrices";
import { describePrice } from "../../../goods/stock/productWeightPricing";
import type { StorefrontProduct } from "../storefrontProps";
import { useHourlyPrices } from "../useHourlyPrices";

/** What a product's card says about its price. The last two are empty without an offer. */
export interface CardPrice {
  /** "Desde $ 12.000" where a choice can make it dearer, and "$ 26.000 / kg" of what is sold by weight. */
  currentLabel: string;
  regularLabel: string;
  badge: string;
}

type PricedProduct = Pick<
  StorefrontProduct,
  "price" | "variants" | "addons" | "restaurantMenu" | "promotionPresentation" | "weightUnit"
>;

export function useCardPrice(product: PricedProduct): CardPrice {
  useHourlyPrices(product);
  const { price, showFrom, offer } = readCardPrice(product);
  const amount = describePrice(price, product.weightUnit);
  return {
    currentLabel: showFrom ? `Desde ${amount}` : amount,
    regularLabel: offer ? formatUnitPrice(offer.regularPrice) : "",
    badge: offer?.badge ?? "",
  };
}

/** At this hour, with what a campaign takes off. */
export function readCardPrice(product: PricedProduct) {
  const { price, showFrom } = getProductPriceRange(product);
  const found = findOffer(product, price);
  const offer = found && found.savings > 0 ? found : undefined;
  return { price: offer ? Math.min(price, offer.price) : price, showFrom, offer };
}

function findOffer(product: PricedProduct, ownPrice: number) {
  const { promotionPresentation: campaign, restaurantMenu } = product;
  if (!campaign || !restaurantMenu) return campaign ?? getRestaurantSchedulePromotion(product);
  // It was worked out without what a dish costs at this table and hour.
  const price = getCampaignPrice(campaign, ownPrice);
  return price < ownPrice ? { ...campaign, price, regularPrice: ownPrice } : getRestaurantSchedulePromotion(product);
}
