import { type Fields, toFields } from "../core/rules/cloudValues";
import { isUndoneSale } from "../core/rules/orderState";
import { asArray, compareTexts, firstText, slugify, toLowerText, toText } from "../core/rules/text";
import { toTimestampMs } from "../core/rules/timestamps";
import { mapInSlices, type SlicedWork, sortInSlices } from "../core/runtime/slices";
import type { InventoryProduct } from "../goods/model/productRecord";
import { getLineStockQuantity } from "../goods/stock/productWeightPricing";
import { createDayCheck, getOperationalDate, toOrderDateKey } from "../sales/records/orderDates";

/** The place of each product among the best-selling ones, by its id. The first place is 1. */
export type SalesRanks = ReadonlyMap<string, number>;

let known: { products: readonly InventoryProduct[]; sales: readonly Fields[]; ranks: SalesRanks } = {
  products: [],
  sales: [],
  ranks: new Map(),
};

/**
 * Returns the check whether a sale counts for the ranking. Today's sales don't, because otherwise each sale would
 * change the catalog.
 */
export function createRankedSaleCheck(): (sale: Fields) => boolean {
  const isOfToday = createDayCheck(toOrderDateKey(new Date()));
  return (sale) => !isOfToday(getOperationalDate(sale));
}

export interface Ranking {
  sales: readonly Fields[];
  /** The places that buyers already see. They are kept if the device doesn't know all sales. */
  publishedRanks?: SalesRanks;
}

export const rankProducts = (products: readonly InventoryProduct[], { sales, publishedRanks }: Ranking) =>
  publishedRanks ? keepRanks(products, publishedRanks) : rankProductsBySales(products, sales);

/** Keeps the published places. New products follow by age, like those that were never sold. */
function* keepRanks(products: readonly InventoryProduct[], published: SalesRanks): SlicedWork<SalesRanks> {
  return yield* placeInOrder(products, (id) => -(published.get(id) ?? Number.MAX_VALUE));
}

/**
 * Ranks products by the units sold, and then by age, so that products without sales have a place too. `sales` is the
 * store's list, in which each sale appears once. Changes of prices and stock don't affect the ranking, so the last one
 * is reused then.
 */
export function* rankProductsBySales(
  products: readonly InventoryProduct[],
  sales: readonly Fields[],
): SlicedWork<SalesRanks> {
  const isKnown =
    (yield* isSameList(sales, known.sales, Object.is)) && (yield* isSameList(products, known.products, isRankedAlike));
  if (!isKnown) known = { products, sales, ranks: yield* workOutRanks(products, sales) };
  return known.ranks;
}

function* isSameList<Item>(
  list: readonly Item[],
  other: readonly Item[],
  isSame: (item: Item, otherItem: Item) => boolean,
): SlicedWork<boolean> {
  if (list.length !== other.length) return false;
  for (const [place, item] of list.entries()) {
    if (place % STEP === 0) yield;
    if (!isSame(item, other[place] as Item)) return false;
  }
  return true;
}

const isRankedAlike = (product: InventoryProduct, other: InventoryProduct) =>
  product === other || describeProduct(product) === describeProduct(other);

/** Describes everything that the ranking depends on: all keys by which a sale may refer to the product, and its age. */
const describeProduct = (product: InventoryProduct) =>
  JSON.stringify([listProductReferences({ ...product }), product.name, product.createdAt]);

function* workOutRanks(products: readonly InventoryProduct[], sales: readonly Fields[]): SlicedWork<SalesRanks> {
  const soldUnits = yield* tallyProductSales(products, sales);
  return yield* placeInOrder(products, (id) => soldUnits.get(id) ?? 0);
}

function* placeInOrder(
  products: readonly InventoryProduct[],
  getWeight: (id: string) => number,
): SlicedWork<SalesRanks> {
  const rows = yield* mapInSlices(products, (product) => {
    const id = toText(product.id).trim();
    return { id, weight: getWeight(id), createdAt: toTimestampMs(product.createdAt) ?? Number.MAX_VALUE };
  });
  const ranked = yield* sortInSlices(
    rows,
    (one, other) => other.weight - one.weight || one.createdAt - other.createdAt || compareTexts(one.id, other.id),
  );
  return new Map(ranked.map(({ id }, place) => [id, place + 1] as const).filter(([id]) => id));
}

/** The number of sales after which the work pauses. A cheap phone needs a few milliseconds for them. */
const STEP = 50;

function* tallyProductSales(
  products: readonly InventoryProduct[],
  sales: readonly Fields[],
): SlicedWork<Map<string, number>> {
  const findProduct = yield* indexProducts(products);
  const soldUnits = new Map<string, number>();
  for (const [place, sale] of sales.entries()) {
    if (place % STEP === 0) yield;
    if (isUndoneSale(sale)) continue;
    for (const line of listLines(sale)) {
      const productId = isManual(line) ? "" : findProduct(line);
      if (productId) soldUnits.set(productId, (soldUnits.get(productId) ?? 0) + getLineStockQuantity(line));
    }
  }
  return soldUnits;
}

function listLines(sale: Fields): Fields[] {
  const { items, cartItems, products, orderItems, lineItems, order, cart } = sale;
  const lists = [items, cartItems, products, orderItems, lineItems, toFields(order).items, toFields(cart).items];
  return asArray(lists.find((list) => asArray(list).length > 0)).map(toFields);
}

function isManual({ manual, manualCartItem, source }: Fields): boolean {
  return manual === true || manualCartItem === true || source === "manual_cart_item";
}

/**
 * Returns the function that finds the product of a sold line. A key that two products share, such as a name, finds
 * neither.
 */
function* indexProducts(products: readonly InventoryProduct[]): SlicedWork<(line: Fields) => string> {
  const byReference = new Map<string, string>();
  const byName = new Map<string, string>();
  const claim = (index: Map<string, string>, key: string, id: string) => {
    if (key) index.set(key, (index.get(key) ?? id) === id ? id : "");
  };
  for (const [place, product] of products.entries()) {
    if (place % STEP === 0) yield;
    const id = toText(product.id).trim();
    if (!id) continue;
    for (const key of listProductReferences({ ...product }).flatMap(listKeys)) claim(byReference, key, id);
    claim(byName, slugify(product.name), id);
  }
  return (line) => {
    for (const reference of listLineReferences(line)) {
      const found = listKeys(reference).map((key) => byReference.get(key));
      const id = found.find(Boolean);
      if (id) return id;
    }
    const { name, productName, product } = line;
    return byName.get(slugify(firstText(name, productName, toFields(product).name))) || getStoredProductId(line);
  };
}

function listProductReferences(product: Fields): unknown[] {
  const { id, productId, inventoryId, legacyId, originalId, sku, code, variants } = product;
  const coded = [product, ...asArray(variants).map(toFields)];
  return [id, productId, inventoryId, legacyId, originalId, sku, code, ...coded.flatMap(listBarcodes)];
}

function listBarcodes({ barcode, barcodes }: Fields): unknown[] {
  const entries = asArray(barcodes).flatMap((entry) => {
    const { code, value, barcode: written } = toFields(entry);
    return typeof entry === "string" ? [entry] : [code, value, written];
  });
  return [barcode, ...entries];
}

/** Lists the keys of a reference. The path of a document also counts as the id at its end. */
function listKeys(reference: unknown): string[] {
  const key = toLowerText(reference).trim();
  return key.includes("/") ? [key, key.split("/").findLast(Boolean) ?? ""] : [key];
}

function* listLineReferences(line: Fields): Generator<unknown> {
  yield* listStoredIds(line);
  const { sku, skuOrBarcode, code, barcode, barcodeCode, scannedBarcode } = line;
  yield* [sku, skuOrBarcode, code, barcode, barcodeCode, scannedBarcode];
}

function listStoredIds(line: Fields): unknown[] {
  const { productId, inventoryId, catalogProductId, sourceProductId, productRef, baseProductId, product, id } = line;
  return [
    productId,
    inventoryId,
    catalogProductId,
    sourceProductId,
    productRef,
    baseProductId,
    toFields(product).id,
    id,
  ];
}

const getStoredProductId = (line: Fields) => firstText(...listStoredIds(line));
