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

/** Those that a buyer's words, category and filters leave: in the list's order, or what answers the words best first. */
export function filterProductCollection(
  products: readonly StorefrontProduct[],
  { searchTerm = "", categoryId = "", filters = noProductCollectionFilters }: CollectionQuery,
): readonly StorefrontProduct[] {
  const tests = listTests(filters, categoryId);
  const left = tests.length > 0 ? products.filter((product) => tests.every((passes) => passes(product))) : products;
  return searchProducts(left, searchTerm);
}

type Test = (product: StorefrontProduct) => boolean;

/** What isn't chosen costs nothing: to read the facets of thousands of products takes a phone longer than to draw the page. */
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

/** Any of what was chosen will do. */
function createTest(chosen: readonly string[], listIds: (product: StorefrontProduct) => readonly string[]): Test[] {
  const wanted = new Set(chosen.map(slugify));
  wanted.delete("");
  return wanted.size > 0 ? [(product) => listIds(product).some((id) => wanted.has(id))] : [];
}

/** Both limits belong to the range. */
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

/** "45.000" is a price, also where somebody writes it into a link. */
const readLimit = (typed: string) => (/\d/.test(typed) ? parseMoneyInput(typed) : undefined);
