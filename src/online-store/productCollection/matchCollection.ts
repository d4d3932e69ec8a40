import { searchProducts } from "../../catalog/storefront/products/productSearch";
import type { StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import { parseMoneyInput } from "../../core/rules/money";
import { slugify } from "../../core/rules/text";
import { noProductCollectionFilters, type ProductCollectionFilters } from "./collectionFilters";
import {
  getCollectionFacets,
  getProductCollectionPrice,
  isProductOnSale,
  listCategoryIds,
  listProductAvailability,
} from "./collectionProducts";

interface CollectionQuery {
  searchTerm?: string;
  categoryId?: string;
  filters?: ProductCollectionFilters;
}

/**
 * Returns the products that match the buyer's search, category and filters. They keep the list's order, or come with
 * the best matches first when there is a search.
 */
export function filterProductCollection(
  products: readonly StorefrontProduct[],
  { searchTerm = "", categoryId = "", filters = noProductCollectionFilters }: CollectionQuery,
): readonly StorefrontProduct[] {
  const tests = listTests(filters, categoryId);
  const left = tests.length > 0 ? products.filter((product) => tests.every((passes) => passes(product))) : products;
  return searchProducts(left, searchTerm);
}

type Test = (product: StorefrontProduct) => boolean;

/**
 * Creates tests only for filters that are set: reading the facets of thousands of products takes a phone longer than
 * drawing the page.
 */
function listTests(filters: ProductCollectionFilters, categoryId: string): Test[] {
  const { availability, offerOnly } = filters;
  return [
    ...createTest([categoryId], listCategoryIds),
    ...createTest(filters.subcategoryIds, (product) => [getCollectionFacets(product).subcategory.id]),
    ...createTest(filters.brandIds, (product) => [getCollectionFacets(product).brand.id]),
    ...createTest(filters.tagIds, (product) => getCollectionFacets(product).tags.map(({ id }) => id)),
    ...Object.entries(filters.attributeFilters).flatMap(([attributeId, values]) =>
      createTest(values, (product) =>
        getCollectionFacets(product)
          .attributes.filter(({ id }) => id === attributeId)
          .map(({ value }) => value.id),
      ),
    ),
    ...createTest(availability, listProductAvailability),
    ...(offerOnly ? [isProductOnSale] : []),
    ...createPriceTest(filters),
  ];
}

/** A product passes when it has any of the chosen values. */
function createTest(chosen: readonly string[], listIds: (product: StorefrontProduct) => readonly string[]): Test[] {
  const wanted = new Set(chosen.map(slugify));
  wanted.delete("");
  return wanted.size > 0 ? [(product) => listIds(product).some((id) => wanted.has(id))] : [];
}

/** Products that cost exactly one of the limits are included. */
function createPriceTest({ minimumPrice, maximumPrice }: ProductCollectionFilters): Test[] {
  const [least, most] = [readLimit(minimumPrice), readLimit(maximumPrice)];
  if (least === undefined && most === undefined) return [];
  return [
    (product) => {
      const price = getProductCollectionPrice(product);
      return price >= (least ?? price) && price <= (most ?? price);
    },
  ];
}

/** Reads prices such as "45.000", which somebody may also write into a link. */
const readLimit = (typed: string) => (/\d/.test(typed) ? parseMoneyInput(typed) : undefined);
