/*
 * Narrows the products of a catalog to those a buyer wants and puts them in order. The search runs
 * first, then one filter for availability and price, and the sorting comes last. The option lists
 * are also the source of the types, so the values on screen and those the code accepts can't drift
 * apart. Filtering and sorting by price share one remembered price per product, which leaves
 * offers out.
 */
import { normalizeSearchText } from "../../../core/rules/search";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import { getProductPriceRange } from "../../../goods/menu/productPrices";
import type { StorefrontProduct } from "../storefrontProps";
import { searchExactly } from "./productSearch";
import { isCatalogItemSoldOut } from "./productState";

export const catalogAvailabilityFilters = [
  { value: "all", label: "Todos" },
  { value: "available", label: "Disponibles" },
  { value: "made-to-order", label: "Por encargo" },
  { value: "sold-out", label: "Agotados" },
] as const;

export const catalogSortOptions = [
  { value: "featured", label: "Relevancia" },
  { value: "name-asc", label: "Nombre, A-Z" },
  { value: "name-desc", label: "Nombre, Z-A" },
  { value: "price-asc", label: "Precio, menor a mayor" },
  { value: "price-desc", label: "Precio, mayor a menor" },
] as const;

type Availability = (typeof catalogAvailabilityFilters)[number]["value"];
export type CatalogSort = (typeof catalogSortOptions)[number]["value"];

export interface CatalogFilters {
  availability: Availability;
  /** The limits as the buyer typed them. */
  minimumPrice: string;
  maximumPrice: string;
}

/**
 * Empty limits mean no limit, not a limit of 0.
 */
export const NO_FILTERS: CatalogFilters = { availability: "all", minimumPrice: "", maximumPrice: "" };

/**
 * The two limits count separately: a chosen availability with a minimum and a maximum gives 3.
 */
export function countActiveFilters({ availability, minimumPrice, maximumPrice }: CatalogFilters): number {
  return [availability !== "all", minimumPrice, maximumPrice].filter(Boolean).length;
}

interface Wishes extends CatalogFilters {
  search: string;
  sort: CatalogSort;
}

/** Returns the products of the open category that match the search and the filters, in the chosen order. */
export function listWantedProducts(
  products: readonly StorefrontProduct[],
  { search, sort, ...filters }: Wishes,
): readonly StorefrontProduct[] {
  // The normalized text decides whether there is a search at all. If nothing is left of it, all
  // products go on to the filters.
  const query = normalizeSearchText(search);
  const found = query ? searchExactly(products, query) : products;
  const wanted = found.filter(createFilter(filters));
  // Filtering keeps the order it gets, so this is the ranking of the search or, without one, the
  // order of the catalog.
  if (sort === "featured") return wanted;
  // Equal products stay in the order of the catalog, and not in that of the search.
  const isWanted = new Set(wanted);
  // `filter` makes a new array, so sorting in place leaves the caller's list as it was.
  return products.filter((product) => isWanted.has(product)).sort(comparisons[sort]);
}

/**
 * Reads the limits once and returns the check that runs for each product. A minimum above the
 * maximum isn't swapped and matches nothing.
 */
function createFilter({ availability, minimumPrice, maximumPrice }: CatalogFilters) {
  const [minimum, maximum] = [readBound(minimumPrice, 0), readBound(maximumPrice, Number.POSITIVE_INFINITY)];
  return (product: StorefrontProduct) => {
    if (availability === "made-to-order" && !product.madeToOrder) return false;
    // Products that can be sold without stock count as available even with a stock of 0, unless
    // the store has marked them as sold out.
    if (availability === "available" && isCatalogItemSoldOut(product)) return false;
    if (availability === "sold-out" && !isCatalogItemSoldOut(product)) return false;
    const price = getSortPrice(product);
    return price >= minimum && price <= maximum;
  };
}

function readBound(typed: string, unbounded: number): number {
  const bound = Number(typed);
  // The test for empty text is needed because `Number("")` is 0, which as a maximum would hide
  // everything with a price. Text that isn't a number, such as "abc", also leaves the side open.
  return typed && Number.isFinite(bound) ? bound : unbounded;
}

/** Returns the price without offers, because those for certain hours come and go. */
const getSortPrice = rememberPerRecord((product: StorefrontProduct) => getProductPriceRange(product).price);

/**
 * Compares by Spanish rules, so that "Ánfora" comes before "Barro" and not after "Zócalo", as it
 * would by character codes.
 */
const names = new Intl.Collator("es");
const compareNames = (one: StorefrontProduct, other: StorefrontProduct) => names.compare(one.name, other.name);
const comparePrices = (one: StorefrontProduct, other: StorefrontProduct) => getSortPrice(one) - getSortPrice(other);

/**
 * Descending orders swap the two products instead of reversing the sorted list, which would also
 * reverse products that tie. The type demands a comparison for each sort option except "featured",
 * which returns before this is used.
 */
const comparisons: Record<Exclude<CatalogSort, "featured">, typeof compareNames> = {
  "name-asc": compareNames,
  "name-desc": (one, other) => compareNames(other, one),
  "price-asc": comparePrices,
  "price-desc": (one, other) => comparePrices(other, one),
};
