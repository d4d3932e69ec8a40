import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../model/productRecord";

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

/** Fewer are found as fast by looking at each. */
const MIN_INDEXED = 64;

let lastIndexed: { inventory: Inventory; places: ReadonlyMap<string, number> } = { inventory: [], places: new Map() };

/** A sale makes a new list of the same products: then each still has its place. */
const indexPlaces = rememberPerInventory((inventory) => {
  const { inventory: last, places: lastPlaces } = lastIndexed;
  const isSameList = last.length === inventory.length && last.every(({ id }, place) => id === inventory[place]?.id);
  const places = isSameList ? lastPlaces : listPlaces(inventory);
  lastIndexed = { inventory, places };
  return places;
});

function listPlaces(inventory: Inventory): ReadonlyMap<string, number> {
  const places = new Map<string, number>();
  inventory.forEach((product, place) => {
    const id = toText(product.id).trim();
    if (id && !places.has(id)) places.set(id, place);
  });
  return places;
}

export function findProductById(inventory: Inventory, id: unknown): InventoryProduct | undefined {
  const wanted = toText(id).trim();
  if (inventory.length < MIN_INDEXED) {
    return wanted ? inventory.find((product) => toText(product.id).trim() === wanted) : undefined;
  }
  return inventory[indexPlaces(inventory).get(wanted) ?? -1];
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
