import { useEffect, useRef } from "react";
import { normalizeSearchText, toSearchText } from "../../../core/rules/search";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import { mapInSlices, workInSlices } from "../../../core/runtime/slices";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { toPlainLine } from "../../../store-design/storedValues";
import { rankItemsBySearch, type SearchFields, scoreSearchMatch } from "../../searchScore";
import type { StorefrontProduct } from "../storefrontProps";

/** The number of characters of a description that are searched. */
const SEARCHED_CHARACTERS = 2_000;

/** Returns the texts in which buyers search. They don't contain the store's own codes, which aren't published. */
const getSearchFields = rememberPerRecord((product: StorefrontProduct): SearchFields => {
  const { name, description, categoryName, subcategoryName, attributes, addons } = product;
  return {
    title: name,
    additionalValues: [
      toPlainLine(description, SEARCHED_CHARACTERS),
      categoryName,
      subcategoryName,
      ...attributes.flatMap((attribute) => [attribute.name, attribute.value]),
      ...getSelectableVariants(product).map((variant) => variant.name),
      ...addons.map((addon) => addon.name),
    ],
  };
});

/** Returns the matching products, the best first. Without a query, returns all of them in the catalog's order. */
export function searchProducts(products: readonly StorefrontProduct[], query: string): readonly StorefrontProduct[] {
  if (!normalizeSearchText(query)) return products;
  return findAlsoSingular(query, (words) => rankProducts(products, words));
}

const rankProducts = (products: readonly StorefrontProduct[], words: string) =>
  rankItemsBySearch(products, words, getSearchFields);

/** Returns only the products that contain every word exactly. */
export const searchExactly = (products: readonly StorefrontProduct[], query: string): readonly StorefrontProduct[] =>
  findAlsoSingular(query, (words) =>
    rankProducts(products, words).filter((product) => matchesAllSearchTerms(product, words)),
  );

/**
 * Also searches for the singular if nothing was found. Otherwise somebody who looks for "camisetas" would think that a
 * store with a "Camiseta" has none.
 */
function findAlsoSingular<Found>(query: string, find: (query: string) => readonly Found[]): readonly Found[] {
  const found = find(query);
  const singular = normalizeSearchText(query).replace(/(\w{2}[^aeiou\s])es\b|(\w{2}[aeiou])s\b/g, "$1$2");
  return found.length > 0 || singular === normalizeSearchText(query) ? found : find(singular);
}

/** Returns true when the product contains every word exactly. */
function matchesAllSearchTerms(product: StorefrontProduct, query: string): boolean {
  const text = getSearchText(product);
  return normalizeSearchText(query)
    .split(" ")
    .every((word) => text.includes(word));
}

const getSearchText = rememberPerRecord((product: StorefrontProduct) => {
  const { title, additionalValues = [] } = getSearchFields(product);
  return toSearchText([title, ...additionalValues]).text;
});

/**
 * Returns the function to call when a buyer is about to search. It prepares all products for the search while the
 * keyboard opens.
 */
export function useSearchPreparation(products: readonly StorefrontProduct[]): () => void {
  const stop = useRef(() => {});
  // biome-ignore lint/correctness/useExhaustiveDependencies: others are read anew
  useEffect(() => () => stop.current(), [products]);
  return () => {
    stop.current();
    const read = (product: StorefrontProduct) => scoreSearchMatch(getSearchFields(product), "a");
    stop.current = workInSlices(mapInSlices(products, read));
  };
}
