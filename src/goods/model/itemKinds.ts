import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "./productRecord";

const INVENTORY_ITEM_TYPES = Object.freeze({ PRODUCT: "product", COMPONENT_GROUP: "component_group" } as const);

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

/** A store's groups of components as they are offered: the one that was changed last comes first. */
export function listComponentGroups(items: readonly InventoryProduct[]): InventoryProduct[] {
  const getTime = ({ updatedAt, createdAt }: InventoryProduct) => toText(updatedAt || createdAt);
  return filterComponentGroups(items).sort(
    (a, b) => getTime(b).localeCompare(getTime(a)) || toText(a.name).localeCompare(toText(b.name)),
  );
}
