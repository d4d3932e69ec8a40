import { readAmount } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import type { InventoryProduct, ProductVariant } from "../model/productRecord";
import { getSelectableVariants } from "../model/selectableVariants";

interface PricedVariant extends ProductVariant {
  /** The same as `hasDifferentCost`, in published catalogs and in older records. */
  hasOwnPrice?: boolean;
  priceOverride?: boolean;
}

/** The variant's own price. Undefined where it costs what its product does. 0 is a price only where somebody said so. */
export function readOwnPrice(variant: PricedVariant): number | undefined {
  const { price, hasDifferentCost, hasOwnPrice, priceOverride } = variant;
  const ownPrice = toText(price) === "" || hasDifferentCost === false ? undefined : readAmount(price);
  return ownPrice || [hasDifferentCost, hasOwnPrice, priceOverride].includes(true) ? ownPrice : undefined;
}

/**
 * The lowest price of a dish whose sizes all have their own: nobody pays the dish's, at any hour. Undefined for any
 * other dish.
 */
export function findLowestSizePrice(dish: Pick<InventoryProduct, "variants">): number | undefined {
  const prices = getSelectableVariants(dish).map(readOwnPrice);
  const ownPrices = prices.filter((price) => price !== undefined);
  return prices.length > 0 && ownPrices.length === prices.length ? Math.min(...ownPrices) : undefined;
}
