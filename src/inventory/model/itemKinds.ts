import type { InventoryProduct } from "./productRecord";

export const INVENTORY_ITEM_TYPES = Object.freeze({ PRODUCT: "product", COMPONENT_GROUP: "component_group" } as const);

type ItemKind = Pick<InventoryProduct, "inventoryItemType" | "componentGroup">;

/** A group of components or supplies. It is never sold, and never shown in a catalog. */
export function isComponentGroupItem(item: ItemKind): boolean {
  return item.inventoryItemType === INVENTORY_ITEM_TYPES.COMPONENT_GROUP || item.componentGroup === true;
}

export function isRegularProductItem(item: ItemKind): boolean {
  return !isComponentGroupItem(item);
}

export function filterComponentGroups(items: readonly InventoryProduct[]): InventoryProduct[] {
  return items.filter(isComponentGroupItem);
}
