import { useDeferredValue, useEffect, useMemo, useState } from "react";
import type { DishNotes } from "../../goods/menu/dishRecipe";
import { normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import { prepareInventorySearch } from "../../goods/model/inventoryList";
import {
  getInventorySortStorageKey,
  readInventorySortMode,
  writeInventorySortMode,
} from "../../goods/model/inventorySort";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import { ALL_CATEGORIES, useCategoryFilter } from "./useCategoryFilter";
import { buildVisibleInventoryList } from "./visibleInventory";

export interface InventoryViewInput extends DishNotes {
  storeId: string;
  profileId: string;
  inventory: readonly InventoryProduct[];
  storeSales: Parameters<typeof buildVisibleInventoryList>[0]["sales"];
  /** The categories as the store's record holds them. */
  catalogCategories: unknown;
  showNotification: ShowNotification;
}

/** Keeps which products the person wants to see, and in which order. */
export function useInventoryView({
  inventory,
  restaurant,
  storeSales,
  catalogCategories,
  ...owner
}: InventoryViewInput) {
  const { storeId, profileId } = owner;
  const sortKey = getInventorySortStorageKey({ storeId, profileId });
  const [searchTerm, setSearchTerm] = useState("");
  const readSort = () => ({ sortKey, mode: readInventorySortMode({ storeId, profileId }) });
  const [sort, setSort] = useState(readSort);
  if (sort.sortKey !== sortKey) setSort(readSort());
  const sortMode = sort.mode;
  const categories = useMemo(() => normalizeCatalogCategories(catalogCategories), [catalogCategories]);
  const categoryFilter = useCategoryFilter({ ...owner, categories });
  // The pressed chip is highlighted at once, and the list follows.
  const listedId = useDeferredValue(categoryFilter.activeId);
  const categoryId = listedId === ALL_CATEGORIES ? "" : listedId;
  useEffect(() => prepareInventorySearch(inventory), [inventory]);
  const products = useMemo(
    () => buildVisibleInventoryList({ inventory, restaurant, sales: storeSales, sortMode, searchTerm, categoryId }),
    [inventory, restaurant, storeSales, sortMode, searchTerm, categoryId],
  );
  const showCode = (code: string) => {
    setSearchTerm(code);
    categoryFilter.chooseCategory(ALL_CATEGORIES);
  };
  return {
    products,
    /** When this changes, the list returns to its top. */
    choice: `${listedId}:${sortMode}:${searchTerm}`,
    searchTerm,
    setSearchTerm,
    categoryFilter,
    sortMode,
    chooseSortMode(mode: typeof sortMode) {
      setSort({ sortKey, mode: writeInventorySortMode({ storeId, profileId, mode }) });
    },
    /** Shows the products with this code, from all categories. An empty code shows all products. */
    showCode,
    showAll: () => showCode(""),
  };
}

export type InventoryView = ReturnType<typeof useInventoryView>;
