/*
 * Collects the texts by which a product's subcategory and attributes can be found: the subcategory
 * first, then the name, the value and both together for each attribute up to a limit.
 */
import type { InventoryProduct, ProductAttribute } from "./productRecord";

/** Older versions and imports have other names for the same. */
interface DescribedProduct extends Pick<InventoryProduct, "subcategoryName" | "attributes"> {
  subcategory?: string;
  subcategoryLabel?: string;
  productAttributes?: ProductAttribute[];
  specifications?: ProductAttribute[];
}

const MAX_ATTRIBUTES = 24;

/** "Camisetas", "Tela", "Algodón", "Tela Algodón". */
export function getProductTaxonomySearchTerms(product: DescribedProduct): string[] {
  // An empty `attributes` list still wins over the other two fields, because ?? passes on only
  // null and undefined.
  const attributes = product.attributes ?? product.productAttributes ?? product.specifications ?? [];
  return [
    product.subcategoryName || product.subcategory || product.subcategoryLabel || "",
    ...attributes.slice(0, MAX_ATTRIBUTES).flatMap(({ name, value }) => [name, value, `${name} ${value}`]),
  ].filter(Boolean);
}
