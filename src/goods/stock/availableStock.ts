import { parseNonNegative } from "../../core/rules/cloudValues";
import { getProductBarcodeEntries, getVariantBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import type { InventoryProduct, ProductVariant } from "../model/productRecord";
import { getSelectableVariants } from "../model/selectableVariants";

/** The stock of what can be sold without limit. */
export const UNLIMITED_STOCK = 999_999;

/** Rounds away the traces that binary fractions leave in sums of weights: 0.1 and 0.2 must fit into 0.3. */
export function roundStock(amount: number): number {
  return Math.round(amount * 1_000_000) / 1_000_000;
}

/** What a product, variant or component holds after units came in, or left: never less than nothing. */
export function moveStock({ stock }: { stock?: number }, units: number): number {
  return Math.max(0, roundStock(parseNonNegative(stock) + units));
}

export function sumStock(holders: readonly { stock?: number }[]): number {
  return roundStock(holders.reduce((sum, { stock }) => sum + parseNonNegative(stock), 0));
}

/** How many of a variant are left. Units counted under codes may exceed the plain figure of an old record. */
export function getVariantAvailableStock(variant: ProductVariant): number {
  return Math.max(parseNonNegative(variant.stock), sumQuantities(getVariantBarcodeEntries(variant)));
}

/** How many of a product can be sold, in all its variants. */
export const getProductTotalStock = (product: InventoryProduct): number =>
  product.restaurantSoldOut ? 0 : countProductUnits(product);

/** How many of a product are there, also while a restaurant sells none of them today. */
export function countProductUnits(product: InventoryProduct): number {
  const variants = getSelectableVariants(product);
  return variants.length > 0
    ? variants.reduce((sum, variant) => sum + getVariantAvailableStock(variant), 0)
    : getProductAvailableStock(product);
}

/** The units that lie in the product itself, not in a variant. */
export function getProductAvailableStock(product: InventoryProduct): number {
  return Math.max(parseNonNegative(product.stock), sumQuantities(getProductBarcodeEntries(product)));
}
