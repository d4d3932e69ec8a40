import { asArray } from "../../core/rules/text";
import type { PublicCatalogSnapshot } from "./snapshotRecord";

/** The number of products that are shown first. It is more than fits on a screen. */
const FIRST_PRODUCTS = 40;
/** The number of products that a phone can process at once. */
const FEW_PRODUCTS = 300;

/**
 * Returns a large catalog with only its first products, and one of each category, so that the upper part of the page
 * already looks complete. Returns undefined for a small catalog of which all products are there, because it can be
 * shown whole just as fast.
 */
export function takeFirstProducts(
  snapshot: PublicCatalogSnapshot,
  hasMore: boolean,
): PublicCatalogSnapshot | undefined {
  const products = asArray(snapshot.products);
  if (products.length <= FEW_PRODUCTS && !hasMore) return undefined;
  const categories = new Set<unknown>();
  const isFirstOfCategory = ({ categoryId, categoryName }: (typeof products)[number]) => {
    const count = categories.size;
    return categories.add(categoryId || categoryName).size > count;
  };
  const first = products.filter((product, place) => isFirstOfCategory(product) || place < FIRST_PRODUCTS);
  return { ...snapshot, products: first };
}
