import { toCompactKey } from "../../core/rules/cloudValues";
import { listProductCodes } from "../../core/rules/productCodes";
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

/** In a shorter list, looking at each product is as fast as an index. */
const MIN_INDEXED = 64;

let lastIndexed: { inventory: Inventory; places: ReadonlyMap<string, number> } = { inventory: [], places: new Map() };

/**
 * The place of each product in the list. After a sale there is a new list with the same products, and each keeps its
 * place.
 */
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

/**
 * An index of products by other keys that lead to them, in the inventory's order. After a sale only what it changed is
 * read again.
 */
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

const indexProductsByCode = indexByKeys(listProductCodes);

const indexProductsByName = indexByKeys((product) => [toCompactKey(product.name)]);

/** The first product that carries the code, itself or on a variant. A product that looks for others leaves itself out. */
export function findProductByCode(inventory: Inventory, code: string, askingId?: string): InventoryProduct | undefined {
  const wanted = code.trim();
  return wanted
    ? indexProductsByCode(inventory)
        .get(wanted)
        ?.find(({ id }) => id !== askingId)
    : undefined;
}

/** A product by its name, if no other has the same. */
export function findProductByName(inventory: Inventory, name: string): InventoryProduct | undefined {
  const key = toCompactKey(name);
  const products = key ? indexProductsByName(inventory).get(key) : undefined;
  return products?.length === 1 ? products[0] : undefined;
}
