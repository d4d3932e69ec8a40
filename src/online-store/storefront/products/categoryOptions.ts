import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import type { CatalogCategory } from "../../../goods/model/catalogCategories";

export interface CategoryOption {
  id: string;
  name: string;
  /** The number of the list's products in this category. Undefined when there are none. */
  count?: number;
}

/** Returns the store's own categories, or those that the list's products name when the store has none. */
export function buildCollectionCategoryOptions(
  categories: readonly Pick<CatalogCategory, "id" | "name">[],
  products: readonly StorefrontProduct[],
): CategoryOption[] {
  const counts = new Map<string, number>();
  for (const { categoryId, categoryName } of products) {
    for (const key of new Set([categoryId, categoryName])) if (key) counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  if (categories.length > 0) {
    return categories.map(({ id, name }) => ({ id, name, count: counts.get(id) ?? counts.get(name) }));
  }
  const names = new Map<string, string>();
  for (const { categoryId, categoryName } of products) {
    const id = categoryId || categoryName;
    if (id && categoryName && !names.has(id)) names.set(id, categoryName);
  }
  return [...names].map(([id, name]) => ({ id, name, count: counts.get(id) }));
}
