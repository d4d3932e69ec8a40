import { countSameEnds } from "../../core/rules/sameEnds";
import { countSoldUnits } from "../../goods/model/inventoryList";
import {
  compareRanked,
  createRanking,
  type InventorySortMode,
  type RankedProduct,
} from "../../goods/model/inventorySort";
import { isComponentGroupItem, isRegularProductItem } from "../../goods/model/itemKinds";
import { isProductHiddenInAnyChannel } from "../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../goods/model/productRecord";

type Inventory = readonly InventoryProduct[];
type Sales = Parameters<typeof countSoldUnits>[0];

interface ListedProduct extends RankedProduct {
  /** True if some channel doesn't show the product. */
  isHidden: boolean;
}

interface InventoryOrder {
  inventory: Inventory;
  /** What a restaurant has noted about its dishes. Missing for a shop. */
  restaurant: unknown;
  sales: Sales;
  sortMode: InventorySortMode;
  /** The entries of all products, in the same order as `products`. */
  listed: readonly ListedProduct[];
  products: Inventory;
}

/** If more products have changed, it is faster to sort everything. */
const MAX_MOVED = 100;

let last: InventoryOrder | undefined;

/**
 * Returns a store's products in the order of the list. A save replaces one record among ten thousand. So only that one
 * is read and placed again, and all others keep their places.
 */
export function orderInventory(
  inventory: Inventory,
  sales: Sales,
  sortMode: InventorySortMode,
  restaurant?: unknown,
): Inventory {
  const isBestSelling = sortMode === "best_selling";
  const isSameMenu = sortMode !== "low_stock" || last?.restaurant === restaurant;
  const isSameOrder = last?.sortMode === sortMode && isSameMenu && (!isBestSelling || last.sales === sales);
  if (last && isSameOrder && last.inventory === inventory) return last.products;

  const rank = createRanking({
    mode: sortMode,
    salesByProduct: isBestSelling ? countSoldUnits(sales) : undefined,
    inventoryItems: inventory,
    restaurant,
  });
  const read = (product: InventoryProduct): ListedProduct => ({
    ...rank(product),
    // Hidden products are listed last, except when the best-selling ones come first.
    isHidden: !isBestSelling && isProductHiddenInAnyChannel(product),
  });
  const ordered = (isSameOrder && last && moveChanged(last, inventory, read)) || sortAll(inventory, read);
  last = { inventory, restaurant, sales, sortMode, ...ordered };
  return last.products;
}

function sortAll(inventory: Inventory, read: (product: InventoryProduct) => ListedProduct) {
  const listed = inventory.filter(isRegularProductItem).map(read).sort(compareListed);
  return { listed, products: listed.map(({ product }) => product) };
}

/** Returns undefined if too much has changed. */
function moveChanged(order: InventoryOrder, inventory: Inventory, read: (product: InventoryProduct) => ListedProduct) {
  const { removed, added } = compareLists(order.inventory, inventory);
  // A group's stock moves every product that is made of its components, and a dish the combos that it is part of.
  const movesOthers = order.restaurant !== undefined || [...removed, ...added].some(isComponentGroupItem);
  if (removed.length + added.length > MAX_MOVED || (movesOthers && order.sortMode === "low_stock")) return undefined;

  const listed = [...order.listed];
  const products = [...order.products];
  for (const product of removed.filter(isRegularProductItem)) {
    const place = findPlace(listed, read(product));
    if (products[place] !== product) return undefined;
    listed.splice(place, 1);
    products.splice(place, 1);
  }
  for (const product of added.filter(isRegularProductItem)) {
    const newlyListed = read(product);
    const place = findPlace(listed, newlyListed);
    listed.splice(place, 0, newlyListed);
    products.splice(place, 0, product);
  }
  return { listed, products };
}

/**
 * Returns the products that were removed and added. Most changes are in one place, and the lists are the same before
 * and after it.
 */
function compareLists(older: Inventory, newer: Inventory) {
  const [start, end] = countSameEnds(older, newer);
  const removed = new Set(older.slice(start, older.length - end));
  const added = newer.slice(start, newer.length - end).filter((product) => !removed.delete(product));
  return { removed: [...removed], added };
}

function compareListed(a: ListedProduct, b: ListedProduct): number {
  return Number(a.isHidden) - Number(b.isHidden) || compareRanked(a, b);
}

function findPlace(listed: readonly ListedProduct[], wanted: ListedProduct): number {
  let from = 0;
  let until = listed.length;
  while (from < until) {
    const middle = (from + until) >> 1;
    const other = listed[middle];
    if (other && compareListed(other, wanted) < 0) from = middle + 1;
    else until = middle;
  }
  return from;
}
