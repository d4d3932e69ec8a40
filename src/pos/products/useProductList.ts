import { useEffect, useMemo } from "react";
import {
  findProducts,
  listMenuCategories,
  type MenuCategory,
  prepareProductSearch,
  sortProductsForSale,
} from "../../goods/model/productListing";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";

interface ProductList {
  products: readonly InventoryProduct[];
  /** Of a restaurant's menu; shops have none. */
  categories: readonly MenuCategory[];
  /** Empty for the whole menu. */
  categoryKey: string;
  search: string;
}

/** What the panel and the search sheet offer: the same products, found by the same words. */
export function useProductList(): ProductList {
  const inventory = usePosShell(({ data }) => data.activeInventory);
  const sales = usePosShell(({ data }) => data.storeSales);
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const customOrdersEnabled = usePosShell(({ settings }) => settings.customOrdersEnabled);
  const search = usePosSale(({ productSearch }) => productSearch);
  const chosenCategory = usePosSale(({ selectedCategory }) => selectedCategory);

  const categories = useMemo(() => (restaurantMode ? listMenuCategories(inventory) : []), [inventory, restaurantMode]);
  // A category can go with its last dish.
  const categoryKey = categories.some(({ key }) => key === chosenCategory) ? chosenCategory : "";
  const sorted = useMemo(
    () => sortProductsForSale(inventory, sales, { restaurantMode, customOrdersEnabled }),
    [inventory, sales, restaurantMode, customOrdersEnabled],
  );
  useEffect(() => prepareProductSearch(sorted), [sorted]);
  const products = useMemo(() => findProducts(sorted, search, categoryKey), [sorted, search, categoryKey]);
  return { products, categories, categoryKey, search };
}
