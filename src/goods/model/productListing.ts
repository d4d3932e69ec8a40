import { canSellWithoutStock, getProductBarcodeEntries, getProductInternalQrCode } from "../../core/rules/productCodes";
import { createRecordSearch } from "../../core/rules/recordSearch";
import type { StoreRow } from "../../core/rules/storeRow";
import { toLowerText, toText } from "../../core/rules/text";
import { workInSlices } from "../../core/runtime/slices";
import { getLineAvailableStock } from "../stock/lineAvailability";
import { countSoldUnits } from "./inventoryList";
import { isRegularProductItem } from "./itemKinds";
import type { InventoryProduct, ProductVariant } from "./productRecord";
import { getSelectableVariants } from "./selectableVariants";

type Inventory = readonly InventoryProduct[];

/** What a store's settings say about selling what isn't in stock. */
interface SaleRules {
  restaurantMode: boolean;
  customOrdersEnabled: boolean;
}

export interface MenuCategory {
  key: string;
  label: string;
}

/** Restaurants cook what is asked for. Elsewhere only what is made to order sells beyond what is there. */
export function allowsPosSaleWithoutStock(
  product: Parameters<typeof canSellWithoutStock>[0],
  { restaurantMode, customOrdersEnabled }: SaleRules,
): boolean {
  if (product.restaurantSoldOut === true) return false;
  return restaurantMode || (customOrdersEnabled && canSellWithoutStock(product));
}

interface ProductOrder extends SaleRules {
  sales: readonly StoreRow[];
  products: Inventory;
}

const orders = new WeakMap<Inventory, ProductOrder>();

/**
 * What is offered, in the order a cashier looks for it: what can be sold, then what sells most, then by name. The list is
 * made once for an inventory and its sales; both places that show it share it.
 */
export function sortProductsForSale(inventory: Inventory, sales: readonly StoreRow[], rules: SaleRules): Inventory {
  const { restaurantMode, customOrdersEnabled } = rules;
  const known = orders.get(inventory);
  const isCurrent = known?.sales === sales && known.restaurantMode === restaurantMode;
  if (isCurrent && known.customOrdersEnabled === customOrdersEnabled) return known.products;

  const soldUnits = countSoldUnits(sales);
  const places = rankNames(inventory);
  // As its card says: what is made of components is there as long as they are.
  const isThere = (product: InventoryProduct) =>
    !product.restaurantSoldOut && getLineAvailableStock(product, {}, inventory) > 0;
  const products = inventory
    .filter(isRegularProductItem)
    .map((product) => ({
      product,
      isOut: allowsPosSaleWithoutStock(product, rules) || isThere(product) ? 0 : 1,
      sold: soldUnits.get(product.id) ?? 0,
      place: places.get(product.name) ?? 0,
    }))
    .sort((a, b) => a.isOut - b.isOut || b.sold - a.sold || a.place - b.place)
    .map(({ product }) => product);
  // Few sales change the order, and a list that stays the same needn't be drawn or prepared for the search again.
  const isSame =
    known?.products.length === products.length && products.every((item, at) => item === known.products[at]);
  const listed = isSame ? known.products : products;
  orders.set(inventory, { sales, restaurantMode, customOrdersEnabled, products: listed });
  return listed;
}

let namePlaces = new Map<string, number>();

/** The place of each name among the others. Every sale makes a new inventory, but hardly ever a new name. */
function rankNames(inventory: Inventory): ReadonlyMap<string, number> {
  if (inventory.every(({ name }) => namePlaces.has(name))) return namePlaces;
  const { compare } = new Intl.Collator();
  const names = Array.from(new Set(inventory.map(({ name }) => name)), (name) => ({ name, lower: toLowerText(name) }));
  namePlaces = new Map(names.sort((a, b) => compare(a.lower, b.lower)).map(({ name }, place) => [name, place]));
  return namePlaces;
}

/** Those whose name has the search first, else in the order they came in. An empty category or search leaves everything. */
export function findProducts(products: Inventory, search: string, categoryKey = ""): Inventory {
  const found = search.trim() ? searchProducts(products, search) : products;
  return categoryKey ? found.filter((product) => getCategoryKey(product) === categoryKey) : found;
}

const searchProducts = createRecordSearch<InventoryProduct>(
  (product) => {
    const variants = getSelectableVariants(product);
    // People say both: "cuaderno rayado".
    const names = variants.map(({ name }) => name);
    return [
      [product.name, product.category, product.categoryName, ...listCodes(product), ...names],
      ...variants.map((variant) => [variant.name, ...listCodes(variant)]),
    ];
  },
  ({ name }) => name,
);

export function prepareProductSearch(products: Inventory): () => void {
  return workInSlices(searchProducts.read(products));
}

function listCodes(item: InventoryProduct | ProductVariant): (string | undefined)[] {
  const entries = getProductBarcodeEntries(item);
  return [item.code, item.sku, item.barcode, getProductInternalQrCode(item), ...entries.map(({ code }) => code)];
}

export function listMenuCategories(inventory: Inventory): MenuCategory[] {
  const labels = new Map<string, string>();
  for (const product of inventory) {
    const key = getCategoryKey(product);
    const label = toText(product.categoryName || product.category || product.categoryId).trim();
    if (key && label && !labels.has(key) && isRegularProductItem(product)) labels.set(key, label);
  }
  return Array.from(labels, ([key, label]) => ({ key, label })).sort((a, b) => labelOrder.compare(a.label, b.label));
}

const labelOrder = new Intl.Collator("es", { sensitivity: "base" });

function getCategoryKey({ categoryId, category, categoryName }: InventoryProduct): string {
  return toText(categoryId || category || categoryName).trim();
}
