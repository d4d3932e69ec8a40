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

/** Those that buyers may see in the store's own catalog. */
export function getPublicVisibleProducts<Product extends InventoryProduct>(products: readonly Product[]): Product[] {
  return products.filter(isPublicProduct);
}

/** Older records lack an id, or have it under another name. */
interface KeyedProduct extends Partial<Pick<InventoryProduct, "id" | "sku" | "code" | "name" | "orderInCategory">> {
  productId?: string;
}

/** What the store's own order knows a product by. */
export function getCatalogProductKey({ id, productId, sku, code, name }: KeyedProduct): string {
  return firstText(id, productId, sku, code, name);
}

/** The keys of the products that the store has put in order, each once. */
export function normalizeCatalogProductOrder(stored: unknown): string[] {
  const keys = new Set(asArray(stored).map((key) => toText(key).trim()));
  keys.delete("");
  return [...keys];
}

/**
 * First those that the store has put in order, then the others by their place within their category. What has neither
 * stays as it was.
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

/** The same, and what has neither follows by its key: so the order doesn't depend on how the products came. */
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

/** Both texts empty for a product without one. */
export function getProductSubcategory(product: DescribedProduct): TaxonomyEntry {
  return normalizeSubcategory(readSubcategoryName(product));
}

export function getProductAttributes(product: DescribedProduct): ProductAttribute[] {
  return normalizeProductAttributes(listStoredAttributes(product));
}
