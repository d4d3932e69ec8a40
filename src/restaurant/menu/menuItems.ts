import type { InventoryProduct } from "../../goods/model/productRecord";

const hasComponents = ({ componentItems }: InventoryProduct): boolean => Boolean(componentItems?.length);

/** Dishes and drinks, in the inventory's order. */
export const listMenuItems = (products: readonly InventoryProduct[]): InventoryProduct[] =>
  products.filter((product) => product.id && product.name && product.archived !== true && !hasComponents(product));

/** What keeps a restaurant's ingredients. */
export const listIngredientGroups = (products: readonly InventoryProduct[]): InventoryProduct[] =>
  products.filter((product) => product.id && hasComponents(product));
