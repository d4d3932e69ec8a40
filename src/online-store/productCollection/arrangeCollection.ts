/*
 * Puts a product list in the chosen order and cuts out the part to show. Both steps are pure and
 * return new arrays, so the store's own list stays untouched. Paging takes the products in the
 * order given, so sorting has to come first.
 */
import type { StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import { clamp, clampNumberOr } from "../../core/rules/rounding";
import { toTimestampMs } from "../../core/rules/timestamps";
import type {
  ProductCollectionSettings,
  ProductCollectionSort,
} from "../../store-design/productCollection/collectionSettings";
import { getProductCollectionPrice } from "./collectionProducts";

/**
 * Ignores case and accents, so "Árbol" sorts under A.
 */
const spanishOrder = new Intl.Collator("es", { sensitivity: "base" });
const compareNames = (one: StorefrontProduct, other: StorefrontProduct) => spanishOrder.compare(one.name, other.name);
/**
 * Negated so that an ascending sort puts the newest first. Without a usable date the age is 0,
 * which comes after all dates since 1970.
 */
const getAge = ({ createdAt }: StorefrontProduct) => -(toTimestampMs(createdAt) ?? 0);

/**
 * Reads each value once before sorting, not again at every comparison.
 */
const sortedBy =
  (getValue: (product: StorefrontProduct) => number) =>
  (products: readonly StorefrontProduct[]): StorefrontProduct[] =>
    products
      .map((product) => ({ product, value: getValue(product) }))
      .sort((one, other) => one.value - other.value)
      .map(({ product }) => product);

/**
 * Descending orders negate the value or swap the arguments. Reversing the ascending list would
 * also turn equal products around.
 */
const SORTS: Record<ProductCollectionSort, (products: readonly StorefrontProduct[]) => StorefrontProduct[]> = {
  featured: (products) => [...products],
  newest: sortedBy(getAge),
  "price-asc": sortedBy(getProductCollectionPrice),
  "price-desc": sortedBy((product) => -getProductCollectionPrice(product)),
  "name-asc": (products) => products.toSorted(compareNames),
  "name-desc": (products) => products.toSorted((one, other) => compareNames(other, one)),
};

/** Sorts products. Equal ones keep the store's order. */
export const sortProductCollection = (products: readonly StorefrontProduct[], order: ProductCollectionSort) =>
  SORTS[order](products);

interface PageOptions {
  mode?: ProductCollectionSettings["paginationMode"];
  /** The page, counted from 1. */
  page?: number;
  pageSize?: number;
  /** How many products are shown in the mode "load-more", in which the buyer extends the list. */
  visibleCount?: number;
  /** The most products to show; 0 for no limit. */
  limit?: number;
}

export interface ProductCollectionPage {
  items: StorefrontProduct[];
  /** The number of products on all pages. */
  total: number;
  /**
   * The page really shown, which can be lower than the one asked for.
   */
  page: number;
  /**
   * At least 1, even for an empty list.
   */
  pageCount: number;
  hasMore: boolean;
}

/** More products at once would make a phone slow. */
export const MOST_AT_ONCE = 500;

export function paginateProductCollection(
  products: readonly StorefrontProduct[],
  { mode = "none", page = 1, pageSize = 24, visibleCount = pageSize, limit = 0 }: PageOptions = {},
): ProductCollectionPage {
  // The limit comes first, so `total` and the pages count only what it leaves: 60 products with a
  // limit of 12 give a total of 12.
  const wanted = products.slice(0, limit > 0 ? limit : undefined);
  const total = wanted.length;
  if (mode === "none") return { items: wanted, total, page: 1, pageCount: 1, hasMore: false };

  const size = clampNumberOr(24, Math.trunc(pageSize), 4, 96);
  const pageCount = Math.max(1, Math.ceil(total / size));
  if (mode === "load-more") {
    // At least one full page is shown: with a size of 24, a count of 10 becomes 24.
    const count = clampNumberOr(size, Math.trunc(visibleCount), size, MOST_AT_ONCE);
    return { items: wanted.slice(0, count), total, page: 1, pageCount, hasMore: count < total };
  }
  // `|| 1` catches NaN, which `clamp` alone might not.
  const shown = clamp(Math.trunc(page) || 1, 1, pageCount);
  // Page 3 with a size of 24 takes the positions 48 to 71.
  const items = wanted.slice((shown - 1) * size, shown * size);
  return { items, total, page: shown, pageCount, hasMore: shown < pageCount };
}
