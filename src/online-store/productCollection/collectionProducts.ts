import { getProductPriceRange } from "../../catalog/productPrices";
import { getProductSubcategory } from "../../catalog/publicProducts";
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
    categoryIds: [product.categoryId, product.categoryName].map(slugify).filter(Boolean),
    subcategory: getProductSubcategory(product),
    brand: toFacetValue(named(BRAND_ATTRIBUTES)),
    tags: tags.filter(({ id }) => id).slice(0, MOST_TAGS),
    attributes: others.filter(({ value }) => value.id) satisfies ProductAttributeValue[],
  };
});

const toFacetValue = (text: string): FacetValue => ({ id: slugify(text), name: text.trim() });

/** What its card says: with what the hour or a campaign takes off. */
export function getProductCollectionPrice(product: StorefrontProduct): number {
  const offer = product.promotionPresentation;
  return isProductOnSale(product) && offer ? offer.price : getProductPriceRange(product).price;
}

export const isProductOnSale = ({ promotionPresentation }: StorefrontProduct): boolean =>
  (promotionPresentation?.savings ?? 0) > 0;

export function listProductAvailability(product: StorefrontProduct): ProductAvailability[] {
  const state = isCatalogItemSoldOut(product) ? "sold-out" : "available";
  return product.madeToOrder ? [state, "made-to-order"] : [state];
}
