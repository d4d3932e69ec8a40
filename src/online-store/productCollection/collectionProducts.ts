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
  const others = product.attributes
    .filter((attribute) => !isNamed(attribute, [...BRAND_ATTRIBUTES, ...TAG_ATTRIBUTES]))
    .map(({ id, name, value }): ProductAttributeValue => ({ id, name, value: toFacetValue(value) }));
  return {
    subcategory: getProductSubcategory(product),
    brand: toFacetValue(findValue(product, BRAND_ATTRIBUTES)),
    tags: listProductTags(product),
    attributes: others.filter(({ value }) => value.id),
  };
});

/** Apart from the others, too: before a store shows its best, it looks for their tag among all that it has. */
export const listProductTags = rememberPerRecord((product: StorefrontProduct) =>
  findValue(product, TAG_ATTRIBUTES)
    .split(/[,;|]/)
    .map(toFacetValue)
    .filter(({ id }) => id)
    .slice(0, MOST_TAGS),
);

type NamedAttribute = Pick<StorefrontProduct["attributes"][number], "id" | "name">;

const isNamed = ({ id, name }: NamedAttribute, kinds: readonly string[]) => kinds.includes(slugify(name || id));

const findValue = ({ attributes }: StorefrontProduct, kinds: readonly string[]): string =>
  attributes.find((attribute) => isNamed(attribute, kinds))?.value ?? "";

const toFacetValue = (text: string): FacetValue => ({ id: slugify(text), name: text.trim() });

/** Buyers find a product by what its card says, and in the same order. */
export const getProductCollectionPrice = (product: StorefrontProduct): number => readCardPrice(product).price;

export const isProductOnSale = (product: StorefrontProduct): boolean => readCardPrice(product).offer !== undefined;

export function listProductAvailability(product: StorefrontProduct): ProductAvailability[] {
  const state = isCatalogItemSoldOut(product) ? "sold-out" : "available";
  return product.madeToOrder ? [state, "made-to-order"] : [state];
}
