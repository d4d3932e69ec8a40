import { formatUnitPrice } from "../../../core/rules/money";
import { getCampaignPrice, getProductPriceRange } from "../../../goods/menu/productPrices";
import { getRestaurantSchedulePromotion } from "../../../goods/menu/schedulePrices";
import { describePrice } from "../../../goods/stock/productWeightPricing";
import type { ProductOffer, StorefrontProduct } from "../storefrontProps";
import { useHourlyPrices } from "../useHourlyPrices";

/** The texts about the price on a product's card. `regularLabel` and `badge` are empty without an offer. */
export interface CardPrice {
  /** Such as "Desde $ 12.000" when a choice can raise the price, or "$ 26.000 / kg" for products sold by weight. */
  currentLabel: string;
  regularLabel: string;
  /** True when the offer is only for buyers who enter its code. */
  requiresCode: boolean;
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
    requiresCode: offer?.requiresCode === true,
    badge: offer?.badge ?? "",
  };
}

/** Returns the price that applies at this hour, less the discount of a campaign. */
export function readCardPrice(product: PricedProduct) {
  const { price, showFrom } = getProductPriceRange(product);
  const found = findOffer(product, price);
  const offer = found && found.savings > 0 ? found : undefined;
  return { price: offer ? Math.min(price, offer.price) : price, showFrom, offer };
}

function findOffer(product: PricedProduct, ownPrice: number): Omit<ProductOffer, "percentage"> | null {
  const { promotionPresentation: campaign, restaurantMenu } = product;
  if (!campaign || !restaurantMenu) return campaign ?? getRestaurantSchedulePromotion(product);
  // The campaign's offer was calculated without the dish's price at this table and hour, so it is calculated again.
  const price = getCampaignPrice(campaign, ownPrice);
  return price < ownPrice ? { ...campaign, price, regularPrice: ownPrice } : getRestaurantSchedulePromotion(product);
}
