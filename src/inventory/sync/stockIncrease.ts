import { parseNonNegative } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { ProductPatch } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";

/** Returns how many units a change adds to a product, or to one of its variants. */
export function getStockIncrease(before: { stock?: number } | undefined, after: { stock?: number }): number {
  return roundStock(parseNonNegative(after.stock) - parseNonNegative(before?.stock));
}

/** Returns the added units by the keys of the variants, in the order of the variants. */
export function getVariantIncreases(baseline: ProductPatch, patch: ProductPatch): Map<string, number> {
  const before = new Map(getSelectableVariants(baseline).map((variant) => [getVariantKey(variant), variant]));
  return new Map(
    getSelectableVariants(patch).map((variant) => {
      const key = getVariantKey(variant);
      return [key, getStockIncrease(before.get(key), variant)];
    }),
  );
}

export function sumIncreases(increases: ReadonlyMap<string, number>): number {
  return roundStock([...increases.values()].reduce((sum, increase) => sum + increase, 0));
}

export function haveSameVariants(one: ProductPatch, other: ProductPatch): boolean {
  const listKeys = (product: ProductPatch) => getSelectableVariants(product).map(getVariantKey);
  return hasSameContent(listKeys(one), listKeys(other));
}
