import { getProductSubcategory } from "../../catalog/publicProducts";
import { readCardPrice } from "../../catalog/storefront/merchandising/useCardPrice";
import { isCatalogItemSoldOut } from "../../catalog/storefront/products/productState";
import type { StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import { slugify } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { ProductAvailability } from "./collectionFilters";

/** A value that buyers can filter by. The ids of "Talla M" and "talla m" are the same. */
interface FacetValue {
  id: string;
  name: string;
}

interface ProductAttributeValue extends FacetValue {
  value: FacetValue;
}

/** Stores write brand and tags among a product's other attributes, but they have filters of their own. */
const BRAND_ATTRIBUTES = ["marca", "brand", "fabricante"];
const TAG_ATTRIBUTES = ["etiquetas", "tags"];
const MOST_TAGS = 40;

/** Separate from the other facets: choosing a category must not wait until thousands of products are read in full. */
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

/** Separate from the other facets, too: the store's best products are found by their tag, among all products. */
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

/** Returns the price on the product's card, so that filters and sorting match what buyers see. */
export const getProductCollectionPrice = (product: StorefrontProduct): number => readCardPrice(product).price;

export const isProductOnSale = (product: StorefrontProduct): boolean => readCardPrice(product).offer !== undefined;

export function listProductAvailability(product: StorefrontProduct): ProductAvailability[] {
  const state = isCatalogItemSoldOut(product) ? "sold-out" : "available";
  return product.madeToOrder ? [state, "made-to-order"] : [state];
}
