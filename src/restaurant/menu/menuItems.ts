import type { InventoryProduct } from "../../goods/model/productRecord";
import { isComponentGroupRecord } from "../../goods/stock/inventoryReferences";

/** Dishes and drinks, in the inventory's order. */
export const listMenuItems = (products: readonly InventoryProduct[]): InventoryProduct[] =>
  products.filter(
    (product) => product.id && product.name && product.archived !== true && !isComponentGroupRecord(product),
  );

/** The groups of components that hold a restaurant's ingredients. */
export const listIngredientGroups = (products: readonly InventoryProduct[]): InventoryProduct[] =>
  products.filter((product) => product.id && product.componentItems?.length);
