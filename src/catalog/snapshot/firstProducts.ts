import { asArray } from "../../core/rules/text";
import type { PublicCatalogSnapshot } from "./snapshotRecord";

/** More than a screen holds. */
const FIRST_PRODUCTS = 40;
/** So many a phone looks through at once. */
const FEW_PRODUCTS = 300;

/**
 * A large catalog with its first products alone, and one of each category, so that the page above them looks as it will. Undefined for
 * one that is shown whole just as soon: with others still to come, none is.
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
