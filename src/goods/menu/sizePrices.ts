import { toAmount } from "../../core/rules/recordAmounts";
import type { InventoryProduct, ProductVariant } from "../model/productRecord";
import { getSelectableVariants, getVariantKey } from "../model/selectableVariants";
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

/** A size that costs more than its product, and yet is sold at a price that is meant for all of them. */
export interface DearerSize {
  key: string;
  name: string;
  price: number;
  soldFor: number;
}

export function listDearerSizes(product: Pick<InventoryProduct, "price" | "variants">, soldFor: number): DearerSize[] {
  if (!(soldFor > 0)) return [];
  const regularPrice = toAmount(product.price);
  return getSelectableVariants(product)
    .map((size) => ({ key: getVariantKey(size), name: size.name, price: readOwnPrice(size) ?? regularPrice, soldFor }))
    .filter(({ price }) => price > Math.max(regularPrice, soldFor));
}
