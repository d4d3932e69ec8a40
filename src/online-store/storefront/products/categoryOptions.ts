import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import type { CountedFacet } from "../../productCollection/collectionFacets";
import type { StoreCategory } from "../viewData/shownProducts";

/** The store's own categories; where it keeps none, what its products say of theirs. */
export function buildCollectionCategoryOptions(
  categories: readonly StoreCategory[],
  products: readonly StorefrontProduct[],
): readonly CountedFacet[] {
  if (categories.length > 0) return categories.map(({ id, name, productCount }) => ({ id, name, count: productCount }));
  const options = new Map<string, CountedFacet>();
  for (const { categoryId, categoryName } of products) {
    const id = categoryId || categoryName;
    if (!id || !categoryName) continue;
    const option = options.get(id) ?? { id, name: categoryName, count: 0 };
    options.set(id, option);
    option.count++;
  }
  return [...options.values()];
}
