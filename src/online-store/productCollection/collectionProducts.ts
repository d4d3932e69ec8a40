import { getProductSubcategory } from "../../catalog/publicProducts";
import { readCardPrice } from "../../catalog/storefront/merchandising/useCardPrice";
import { isCatalogItemSoldOut } from "../../catalog/storefront/products/productState";
import type { StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import { slugify } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { ProductAvailability } from "./collectionFilters";

/** What buyers can narrow a list of products down by. "Talla M" and "talla m" are the same. */
interface FacetValue {
  id: string;
  name: string;
}

interface ProductAttributeValue extends FacetValue {
  value: FacetValue;
}

/** A store writes these among a product's other attributes. They have a filter of their own. */
const BRAND_ATTRIBUTES = ["marca", "brand", "fabricante"];
const TAG_ATTRIBUTES = ["etiquetas", "tags"];
const MOST_TAGS = 40;

/** Apart from the others: a touch on a category must not wait until thousands of products are read whole. */
export const listCategoryIds = rememberPerRecord(({ categoryId, categoryName }: StorefrontProduct) =>
  [categoryId, categoryName].map(slugify),
);

export const getCollectionFacets = rememberPerRecord((product: StorefrontProduct) => {
  const attributes = product.attributes.map(({ id, name, value }) => ({
    id,
    name,
    kind: slugify(name || id),
    value: toFacetValue(value),
  }));
  const named = (kinds: readonly string[]) => attributes.find(({ kind }) => kinds.includes(kind))?.value.name ?? "";
  const others = attributes.filter(({ kind }) => ![...BRAND_ATTRIBUTES, ...TAG_ATTRIBUTES].includes(kind));
  const tags = named(TAG_ATTRIBUTES).split(/[,;|]/).map(toFacetValue);
  return {
    subcategory: getProductSubcategory(product),
    brand: toFacetValue(named(BRAND_ATTRIBUTES)),
    tags: tags.filter(({ id }) => id).slice(0, MOST_TAGS),
    attributes: others.filter(({ value }) => value.id) satisfies ProductAttributeValue[],
  };
});

const toFacetValue = (text: string): FacetValue => ({ id: slugify(text), name: text.trim() });

/** Buyers find a product by what its card says, and in the same order. */
export const getProductCollectionPrice = (product: StorefrontProduct): number => readCardPrice(product).price;

export const isProductOnSale = (product: StorefrontProduct): boolean => readCardPrice(product).offer !== undefined;

export function listProductAvailability(product: StorefrontProduct): ProductAvailability[] {
  const state = isCatalogItemSoldOut(product) ? "sold-out" : "available";
  return product.madeToOrder ? [state, "made-to-order"] : [state];
}
