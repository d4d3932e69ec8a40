import { asArray, compareTexts, firstText, toText } from "../core/rules/text";
import type { InventoryProduct, ProductAttribute } from "../goods/model/productRecord";
import {
  type DescribedProduct,
  listStoredAttributes,
  normalizeProductAttributes,
  normalizeSubcategory,
  readSubcategoryName,
  type TaxonomyEntry,
} from "../goods/model/productTaxonomy";
import { isPublicProduct } from "../goods/model/publicProduct";

/** Lists the products that buyers may see in the store's own catalog. */
export function getPublicVisibleProducts<Product extends InventoryProduct>(products: readonly Product[]): Product[] {
  return products.filter(isPublicProduct);
}

/** A product with any of its possible keys. Older records have no id, or have it under another name. */
interface KeyedProduct extends Partial<Pick<InventoryProduct, "id" | "sku" | "code" | "name" | "orderInCategory">> {
  productId?: string;
}

/** Returns the key that identifies a product in the store's own order. */
export function getCatalogProductKey({ id, productId, sku, code, name }: KeyedProduct): string {
  return firstText(id, productId, sku, code, name);
}

/** Lists the keys of the products that the store has put in order, each one once. */
export function normalizeCatalogProductOrder(stored: unknown): string[] {
  const keys = new Set(asArray(stored).map((key) => toText(key).trim()));
  keys.delete("");
  return [...keys];
}

/**
 * Sorts products: first those that the store has put in order, then the others by their place within the category.
 * Products with neither stay in their present order.
 */
export function sortProductsByManualOrder<Product extends KeyedProduct>(
  products: readonly Product[],
  orderKeys: unknown,
): Product[] {
  const places = new Map(normalizeCatalogProductOrder(orderKeys).map((key, place) => [key, place]));
  return products
    .map((product) => ({
      product,
      place: places.get(getCatalogProductKey(product)) ?? places.size,
      categoryPlace: Number.isFinite(product.orderInCategory) ? Number(product.orderInCategory) : Number.MAX_VALUE,
    }))
    .sort((one, other) => one.place - other.place || one.categoryPlace - other.categoryPlace)
    .map(({ product }) => product);
}

/**
 * Sorts products in the same way, but those with neither place by their key, so that the result doesn't depend on their
 * original order.
 */
export function sortProductsByCatalogOrder<Product extends KeyedProduct>(
  products: readonly Product[],
  orderKeys: unknown,
): Product[] {
  const byKey = products
    .map((product) => ({ product, key: getCatalogProductKey(product) }))
    .sort((one, other) => compareTexts(one.key, other.key));
  return sortProductsByManualOrder(
    byKey.map(({ product }) => product),
    orderKeys,
  );
}

/** Returns the product's subcategory. Both texts are empty if it has none. */
export function getProductSubcategory(product: DescribedProduct): TaxonomyEntry {
  return normalizeSubcategory(readSubcategoryName(product));
}

export function getProductAttributes(product: DescribedProduct): ProductAttribute[] {
  return normalizeProductAttributes(listStoredAttributes(product));
}
