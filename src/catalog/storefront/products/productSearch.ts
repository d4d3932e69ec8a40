import { useEffect, useRef } from "react";
import { normalizeSearchText, toSearchText } from "../../../core/rules/search";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import { mapInSlices, workInSlices } from "../../../core/runtime/slices";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { toPlainLine } from "../../../store-design/storedValues";
import { rankItemsBySearch, type SearchFields, scoreSearchMatch } from "../../searchScore";
import type { StorefrontProduct } from "../storefrontProps";

/** So much of a description is searched. */
const SEARCHED_CHARACTERS = 2_000;

/** What buyers find a product by. A store's own codes aren't published. */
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

/** The best first. Without a query all, in the catalog's order. */
export function searchProducts(products: readonly StorefrontProduct[], query: string): readonly StorefrontProduct[] {
  if (!normalizeSearchText(query)) return products;
  return findAlsoSingular(query, (words) => rankProducts(products, words));
}

const rankProducts = (products: readonly StorefrontProduct[], words: string) =>
  rankItemsBySearch(products, words, getSearchFields);

/** Only what has every word, as it stands there. */
export const searchExactly = (products: readonly StorefrontProduct[], query: string): readonly StorefrontProduct[] =>
  findAlsoSingular(query, (words) =>
    rankProducts(products, words).filter((product) => matchesAllSearchTerms(product, words)),
  );

/** Who looks for "camisetas" where a "Camiseta" is sold would take the shop for one without any. */
function findAlsoSingular<Found>(query: string, find: (query: string) => readonly Found[]): readonly Found[] {
  const found = find(query);
  const singular = normalizeSearchText(query).replace(/(\w{2}[^aeiou\s])es\b|(\w{2}[aeiou])s\b/g, "$1$2");
  return found.length > 0 || singular === normalizeSearchText(query) ? found : find(singular);
}

/** Every word, as it stands there. */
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

/** Gives what to call once a buyer is about to search: while their keyboard opens, all products are read for it. */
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
