import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../inventory/model/productRecord";

type Inventory = readonly InventoryProduct[];

/** A cart asks for the product of each of its lines at every tap, in an inventory of thousands. */
export const indexProductsById = indexOnce((product) => [toText(product.id).trim()]);

/**
 * Products by key, in the inventory's order. An inventory is read when it is first asked about, and never again: lists
 * are replaced when they change.
 */
export function indexOnce(listKeys: (product: InventoryProduct) => string[]) {
  const indexes = new WeakMap<Inventory, ReadonlyMap<string, readonly InventoryProduct[]>>();
  return (inventory: Inventory) => {
    const index = indexes.get(inventory) ?? groupByKey(inventory, listKeys);
    indexes.set(inventory, index);
    return index;
  };
}

function groupByKey(inventory: Inventory, listKeys: (product: InventoryProduct) => string[]) {
  const index = new Map<string, InventoryProduct[]>();
  for (const product of inventory) {
    for (const key of new Set(listKeys(product))) {
      const group = index.get(key);
      if (group) group.push(product);
      else if (key) index.set(key, [product]);
    }
  }
  return index;
}
