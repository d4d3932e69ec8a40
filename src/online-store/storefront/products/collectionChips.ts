/*
 * Turns the state of a product list into removable chips, with one for the search, one for the
 * category and one for each filter value that is set. Each chip carries a callback that passes the
 * reduced state to the collection's setters. Nothing is stored here: the callbacks close over the
 * filters of the render that built them, so the chips have to be built again after each change.
 * Labels come from the facets, which are read when a chip needs a name.
 */
import { formatMoney, parseMoneyInput } from "../../../core/rules/money";
import type { ProductCollectionFacets } from "../../productCollection/collectionFacets";
import {
  type ProductCollectionFilters,
  type ProductListFilter,
  productCollectionAvailabilityOptions,
  toggleAttributeValue,
  toggleFilterValue,
} from "../../productCollection/collectionFilters";
import type { ProductCollection } from "./useProductCollection";

/** An active filter. A press removes it. */
export interface PremiumFilterChip {
  /**
   * Joins the kind of filter with its value, as in "brand:b1", so that the same value under two
   * filters gives two ids.
   */
  id: string;
  label: string;
  onRemove: () => void;
}

type Collection = Pick<
  ProductCollection,
  "term" | "categoryId" | "filters" | "setSearchTerm" | "setCategoryId" | "setFilters"
>;

interface ChipNames {
  categoryName: string;
  /** Returns the filters' values with their names. It is only called when a filter is active. */
  readFacets: () => ProductCollectionFacets;
}

/** Lists the active filters, in the same order as in the filter panel. */
export function listFilterChips(
  { term, categoryId, filters, setSearchTerm, setCategoryId, setFilters }: Collection,
  { categoryName, readFacets }: ChipNames,
): PremiumFilterChip[] {
  const chips: PremiumFilterChip[] = [];
  const add = (id: string, label: string, onRemove: () => void) => chips.push({ id, label, onRemove });
  // Returns a callback instead of setting anything, so the filters change on the press and not
  // while the list is built.
  const change = (changes: Partial<ProductCollectionFilters>) => () => setFilters({ ...filters, ...changes });
  const addList = (name: ProductListFilter, kind: string, getLabel: (value: string) => string) => {
    for (const value of filters[name]) {
      // The loop only meets values that are set, so toggling one takes it out.
      add(`${kind}:${value}`, getLabel(value), () => setFilters(toggleFilterValue(filters, name, value)));
    }
  };

  if (term) add("search", `Búsqueda: ${term}`, () => setSearchTerm(""));
  if (categoryId) add("category", categoryName, () => setCategoryId(""));
  addList("subcategoryIds", "subcategory", (id) => findName(readFacets().subcategories, id));
  for (const [attributeId, values] of Object.entries(filters.attributeFilters)) {
    // The attribute may be missing from the facets. The label then shows the bare ids: attribute
    // "a1" with value "v2" gives "a1: v2".
    const attribute = readFacets().attributes.find(({ id }) => id === attributeId);
    for (const value of values) {
      const label = `${attribute?.name ?? attributeId}: ${findName(attribute?.values, value)}`;
      const remove = () => setFilters(toggleAttributeValue(filters, attributeId, value));
      add(`attribute:${attributeId}:${value}`, label, remove);
    }
  }
  const { minimumPrice, maximumPrice } = filters;
  // The limits are kept as text, so "0" still gets a chip. An empty text means that there is no
  // limit, which is why removing the chip writes one.
  if (minimumPrice)
    add("price:min", `Desde ${formatMoney(parseMoneyInput(minimumPrice))}`, change({ minimumPrice: "" }));
  if (maximumPrice)
    add("price:max", `Hasta ${formatMoney(parseMoneyInput(maximumPrice))}`, change({ maximumPrice: "" }));
  addList("availability", "availability", getAvailabilityLabel);
  if (filters.offerOnly) add("offer", "En oferta", change({ offerOnly: false }));
  addList("brandIds", "brand", (id) => `Marca: ${findName(readFacets().brands, id)}`);
  addList("tagIds", "tag", (id) => findName(readFacets().tags, id));
  return chips;
}

/** Falls back on the id, since a link may name something that the store no longer has. */
const findName = (known: readonly { id: string; name: string }[] = [], wanted: string) =>
  known.find(({ id }) => id === wanted)?.name ?? wanted;

const getAvailabilityLabel = (state: string) =>
  productCollectionAvailabilityOptions.find(({ value }) => value === state)?.label ?? state;
