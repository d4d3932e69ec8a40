import type { InventoryProduct, ProductVariant } from "../model/productRecord";
import { getSelectableVariants } from "../model/selectableVariants";
import { readOwnAmount } from "../model/variantAmount";

/** The variant's own price. Undefined where it costs what its product does. */
export const readOwnPrice = (variant: ProductVariant): number | undefined => readOwnAmount("price", variant);

/**
 * The lowest price of a dish whose sizes all have their own: nobody pays the dish's, at any hour. Undefined for any
 * other dish.
 */
export function findLowestSizePrice(dish: Pick<InventoryProduct, "variants">): number | undefined {
  const prices = getSelectableVariants(dish).map(readOwnPrice);
  const ownPrices = prices.filter((price) => price !== undefined);
  return prices.length > 0 && ownPrices.length === prices.length ? Math.min(...ownPrices) : undefined;
}
