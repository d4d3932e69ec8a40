import { firstText, toLowerText, toText } from "../../core/rules/text";
import type { InventoryProduct, ProductVariant } from "./productRecord";

/** Without the placeholder that stands for "no variants" in old records. */
export function getSelectableVariants(product: Pick<InventoryProduct, "variants">): ProductVariant[] {
  return (product.variants ?? []).filter(
    (variant) =>
      toText(variant.name).trim() &&
      variant.isDefaultVariant !== true &&
      toLowerText(variant.id) !== "sin-variable" &&
      toLowerText(variant.name) !== "sin variable",
  );
}

export function getVariantKey(variant: ProductVariant): string {
  return firstText(variant.id, variant.name);
}

/** Finds a variant by the key that lots, carts and waiting changes use for it. */
export function findVariantByKey(
  product: Pick<InventoryProduct, "variants">,
  key: string | undefined,
): ProductVariant | undefined {
  return getSelectableVariants(product).find((variant) => getVariantKey(variant) === key);
}
