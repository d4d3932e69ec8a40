/*
 * Builds the list of products that the till shows, along with its categories and search. The
 * inventory passes through the menu's offer, then sorting by sales, then the search and the
 * category, and at last through `useSteadyOrder`, which holds items in place. The order by sales
 * is stored for each store, so a till that has no sales at hand yet can start from it. The steps
 * are memoized one on another, so typing in the search doesn't sort again.
 */
import { useEffect, useMemo } from "react";
import {
  findProducts,
  listMenuCategories,
  type MenuCategory,
  prepareProductSearch,
  sortProductsForSale,
} from "../../goods/model/productListing";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { offerDish } from "../menu/menuOffer";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { everything, useSellableInventory } from "../state/useSellableInventory";
import { keepBestSellers, readBestSellers } from "./bestSellers";
import { useSteadyOrder } from "./useSteadyOrder";

interface ProductList {
  products: readonly InventoryProduct[];
  /** The menu's categories in a restaurant; a shop has none. */
  categories: readonly MenuCategory[];
  /** The chosen category; empty for the whole menu. */
  categoryKey: string;
  search: string;
}

/** A restaurant's as its menu has them now, where they are served. */
function useOfferedProducts(): readonly InventoryProduct[] {
  // Without a menu the inventory is returned as the same array, so the steps that depend on it
  // have nothing to redo.
  const inventory = useSellableInventory(everything);
  const menu = usePosShell(({ settings }) => settings.menu);
  const serviceMode = usePosSale((state) => state.serviceMode);
  return useMemo(
    () => (menu ? inventory.map((dish) => offerDish(dish, { menu, serviceMode, inventory })) : inventory),
    [inventory, menu, serviceMode],
  );
}

/** The products for the panel and for the search sheet, found in the same way. */
export function useProductList(): ProductList {
  const inventory = useOfferedProducts();
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const storeSales = usePosShell(({ data }) => data.storeSales);
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const customOrdersEnabled = usePosShell(({ settings }) => settings.customOrdersEnabled);
  const search = usePosSale(({ productSearch }) => productSearch);
  const chosenCategory = usePosSale(({ selectedCategory }) => selectedCategory);
  // A sale counts as under way while the cart holds a line. Emptying it lets the list take its new
  // order.
  const isSelling = usePosSale(({ cart }) => cart.length > 0);

  const categories = useMemo(() => (restaurantMode ? listMenuCategories(inventory) : []), [inventory, restaurantMode]);
  // A category can go with its last dish.
  const categoryKey = categories.some(({ key }) => key === chosenCategory) ? chosenCategory : "";
  // No sales can mean that they aren't read yet or that there are none; in both cases the stored
  // best sellers decide.
  const areSalesRead = storeSales.length > 0;
  const sales = useMemo(
    () => (areSalesRead ? storeSales : readBestSellers(storeId)),
    [areSalesRead, storeSales, storeId],
  );
  const sorted = useMemo(
    () => sortProductsForSale(inventory, sales, { restaurantMode, customOrdersEnabled }),
    [inventory, sales, restaurantMode, customOrdersEnabled],
  );
  // Runs after rendering, once for each newly sorted list and not for each search.
  useEffect(() => prepareProductSearch(sorted), [sorted]);
  useEffect(() => {
    // Stored only from real sales. Without this condition, an order read from storage would be
    // written back as if it were news.
    if (areSalesRead) keepBestSellers(storeId, sorted, sales);
  }, [areSalesRead, storeId, sorted, sales]);
  // Uses the checked key: if the chosen category is gone, the key is empty and the search covers
  // the whole menu.
  const found = useMemo(() => findProducts(sorted, search, categoryKey), [sorted, search, categoryKey]);
  // The choice holds the checked key too, so a category that vanishes counts as a new choice and
  // the list is ordered anew.
  const products = useSteadyOrder(found, { choice: `${categoryKey}:${search}`, isSelling });
  return { products, categories, categoryKey, search };
}

export const getLoadingText = (restaurantMode: boolean) =>
  restaurantMode ? "Cargando menú..." : "Cargando productos...";
