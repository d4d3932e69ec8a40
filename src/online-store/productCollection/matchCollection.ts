import { listProductSearchTexts } from "../../catalog/storefront/products/productSearch";
import type { StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import { createRecordSearch } from "../../core/rules/recordSearch";
import { slugify } from "../../core/rules/text";
import { noProductCollectionFilters, type ProductCollectionFilters } from "./collectionFilters";
import {
  getCollectionFacets,
  getProductCollectionPrice,
  isProductOnSale,
  listProductAvailability,
} from "./collectionProducts";

interface CollectionQuery {
  searchTerm?: string;
  categoryId?: string;
  filters?: ProductCollectionFilters;
}

const searchProducts = createRecordSearch((product: StorefrontProduct) => [listProductSearchTexts(product)]);

/** Those that a buyer's words, category and filters leave, in the list's order. */
export function filterProductCollection(
  products: readonly StorefrontProduct[],
  { searchTerm = "", categoryId = "", filters = noProductCollectionFilters }: CollectionQuery,
): StorefrontProduct[] {
  const matches = createFilter(filters, categoryId);
  return searchTerm.trim()
    ? searchProducts(products, searchTerm, Number.POSITIVE_INFINITY, matches)
    : products.filter(matches);
}

function createFilter(filters: ProductCollectionFilters, categoryId: string): (product: StorefrontProduct) => boolean {
  const isInCategory = createTest([categoryId]);
  const isInSubcategory = createTest(filters.subcategoryIds);
  const isOfBrand = createTest(filters.brandIds);
  const hasTag = createTest(filters.tagIds);
  const attributes = Object.entries(filters.attributeFilters).map(([id, values]) => [id, createTest(values)] as const);
  const isAffordable = createPriceTest(filters);
  const { availability, offerOnly } = filters;
  return (product) => {
    const facets = getCollectionFacets(product);
    return (
      isInCategory(facets.categoryIds) &&
      isInSubcategory([facets.subcategory.id]) &&
      isOfBrand([facets.brand.id]) &&
      hasTag(facets.tags.map(({ id }) => id)) &&
      attributes.every(([id, isChosen]) =>
        isChosen(facets.attributes.filter((attribute) => attribute.id === id).map(({ value }) => value.id)),
      ) &&
      (availability.length === 0 || listProductAvailability(product).some((state) => availability.includes(state))) &&
      (!offerOnly || isProductOnSale(product)) &&
      isAffordable(product)
    );
  };
}

/** Nothing chosen leaves everything. */
function createTest(chosen: readonly string[]): (ids: readonly string[]) => boolean {
  const wanted = new Set(chosen.map(slugify));
  wanted.delete("");
  return (ids) => wanted.size === 0 || ids.some((id) => wanted.has(id));
}

/** Both limits belong to the range. */
function createPriceTest({ minimumPrice, maximumPrice }: ProductCollectionFilters) {
  const [least, most] = [readLimit(minimumPrice), readLimit(maximumPrice)];
  if (least === undefined && most === undefined) return () => true;
  return (product: StorefrontProduct) => {
    const price = getProductCollectionPrice(product);
    return price >= (least ?? price) && price <= (most ?? price);
  };
}

function readLimit(typed: string): number | undefined {
  const limit = Number(typed);
  return typed && Number.isFinite(limit) ? limit : undefined;
}
