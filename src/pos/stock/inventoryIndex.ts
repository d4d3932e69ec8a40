import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../inventory/model/productRecord";

type Inventory = readonly InventoryProduct[];

/**
 * A cart asks for the product of each of its lines at every tap, in an inventory of thousands. So each inventory is read
 * once, when it is first asked about: lists are replaced when they change.
 */
function rememberPerInventory<Index>(build: (inventory: Inventory) => Index): (inventory: Inventory) => Index {
  const indexes = new WeakMap<Inventory, Index>();
  return (inventory) => {
    const index = indexes.get(inventory) ?? build(inventory);
    indexes.set(inventory, index);
    return index;
  };
}

const indexById = rememberPerInventory((inventory) => {
  const index = new Map<string, InventoryProduct>();
  for (const product of inventory) {
    const id = toText(product.id).trim();
    if (id && !index.has(id)) index.set(id, product);
  }
  return index;
});

export function findProductById(inventory: Inventory, id: unknown): InventoryProduct | undefined {
  return indexById(inventory).get(toText(id).trim());
}

/** Products by what else may lead to them, in the inventory's order. After a sale only what it changed is read again. */
export function indexByKeys(listKeys: (product: InventoryProduct) => string[]) {
  const knownKeys = new WeakMap<InventoryProduct, string[]>();
  return rememberPerInventory((inventory): ReadonlyMap<string, readonly InventoryProduct[]> => {
    const index = new Map<string, InventoryProduct[]>();
    for (const product of inventory) {
      const keys = knownKeys.get(product) ?? listKeys(product);
      knownKeys.set(product, keys);
      for (const key of keys) {
        const group = index.get(key);
        if (!group && key) index.set(key, [product]);
        else if (group && group.at(-1) !== product) group.push(product);
      }
    }
    return index;
  });
}
