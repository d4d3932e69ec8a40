import { toText } from "../../core/rules/text";
import type { DishNotes } from "../../goods/menu/dishRecipe";
import { searchInventoryItems } from "../../goods/model/inventoryList";
import type { InventorySortMode } from "../../goods/model/inventorySort";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { orderInventory } from "./orderedInventory";

type Inventory = readonly InventoryProduct[];
type Sales = Parameters<typeof orderInventory>[1];

interface VisibleInventoryInput extends DishNotes {
  inventory: Inventory;
  sales: Sales;
  sortMode: InventorySortMode;
  searchTerm: string;
  /** The id of the category. Empty for all. */
  categoryId: string;
}

/**
 * Returns the products that the list shows. A search and a category leave products out of an order that is kept until
 * the store changes.
 */
export function buildVisibleInventoryList({
  inventory,
  restaurant,
  sales,
  sortMode,
  searchTerm,
  categoryId,
}: VisibleInventoryInput): Inventory {
  const found = searchInventoryItems(orderInventory(inventory, sales, sortMode, restaurant), searchTerm);
  return categoryId ? found.filter((product) => toText(product.categoryId).trim() === categoryId) : found;
}
