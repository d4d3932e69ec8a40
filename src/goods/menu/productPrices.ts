import { subtractAmount, toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { getAddonKey, getAddonPrice } from "../model/productAddons";
import type { ProductAddon, ProductVariant } from "../model/productRecord";
import { findVariantByKey, getSelectableVariants } from "../model/selectableVariants";
import { roundUnitPrice } from "../stock/productWeightPricing";
import { getDishPrice, type PricedDish, type PriceOccasion } from "./schedulePrices";
import { readOwnPrice } from "./sizePrices";

/** What buyers pay for a product of the catalog. A restaurant's dish may cost less at this hour, or at the table. */
interface PricedProduct extends PricedDish {
  addons?: ProductAddon[];
}

interface ProductPriceRange {
  /** The price that is shown. */
  price: number;
  min: number;
  max: number;
  /** A choice can make it dearer: "Desde $ 10.000". */
  hasRange: boolean;
  showFrom: boolean;
}

export function getProductPriceRange(product: PricedProduct, occasion?: PriceOccasion): ProductPriceRange {
  const menuPrice = getDishPrice(product, occasion);
  const variantPrices = getSelectableVariants(product).map((variant) => readOwnPrice(variant) ?? menuPrice);
  const price = menuPrice || (variantPrices[0] ?? 0);
  const max = Math.max(price, ...variantPrices);
  const hasRange = max > price || (product.addons ?? []).some((addon) => toAmount(getAddonPrice(addon)) > 0);
  return { price, min: price, max, hasRange, showFrom: hasRange };
}

/** The price of one unit with all that was chosen. */
export function getLineUnitPrice(
  product: PricedProduct,
  addons: readonly ProductAddon[] = [],
  variant?: ProductVariant | null,
  occasion?: PriceOccasion,
): number {
  const menuPrice = getDishPrice(product, occasion);
  const unitPrice = (variant && readOwnPrice(variant)) ?? menuPrice;
  return withoutDust(addons.reduce((sum, addon) => sum + toAmount(getAddonPrice(addon)), unitPrice));
}

/** What a campaign takes off, or its own price. Add-ons cost what they always do. */
interface CampaignTerms {
  type?: string;
  price: number;
  percentage: number;
}

/** The campaign's price as the order will have it: never above the one without the campaign. */
export function getCampaignPrice(
  campaign: CampaignTerms,
  unitPrice: number,
  addonsPrice = 0,
  weightUnit?: string,
): number {
  const { type, price, percentage } = campaign;
  if (type === "fixed_price") return Math.min(unitPrice, Math.max(0, roundUnitPrice(price, weightUnit)) + addonsPrice);
  return subtractAmount(unitPrice, roundUnitPrice((unitPrice * percentage) / 100, weightUnit));
}

export function findProductVariant(product: PricedProduct, key: string): ProductVariant | null {
  return findVariantByKey(product, key) ?? null;
}

export function getSelectedAddons(product: PricedProduct, keys: readonly string[]): ProductAddon[] {
  return (product.addons ?? []).filter((addon) => keys.includes(getAddonKey(addon)));
}
