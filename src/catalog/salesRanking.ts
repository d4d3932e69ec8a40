import { type Fields, toFields } from "../core/rules/cloudValues";
import { isUndoneSale } from "../core/rules/orderState";
import { asArray, compareTexts, firstText, slugify, toLowerText, toText } from "../core/rules/text";
import { toTimestampMs } from "../core/rules/timestamps";
import { mapInSlices, type SlicedWork, sortInSlices } from "../core/runtime/slices";
import type { InventoryProduct } from "../goods/model/productRecord";
import { getLineStockQuantity } from "../goods/stock/productWeightPricing";
import { createDayCheck, getOperationalDate, toOrderDateKey } from "../sales/records/orderDates";

/** Where products that sell best stand: the first is 1. */
export type SalesRanks = ReadonlyMap<string, number>;

let known: { products: readonly InventoryProduct[]; sales: readonly Fields[]; ranks: SalesRanks } = {
  products: [],
  sales: [],
  ranks: new Map(),
};

/** A catalog is ranked by all sales but today's: each sale would otherwise make another one. */
export function createRankedSaleCheck(): (sale: Fields) => boolean {
  const isOfToday = createDayCheck(toOrderDateKey(new Date()));
  return (sale) => !isOfToday(getOperationalDate(sale));
}

export interface Ranking {
  sales: readonly Fields[];
  /** The places that buyers see already. They hold where the device doesn't know all sales. */
  publishedRanks?: SalesRanks;
}

export const rankProducts = (products: readonly InventoryProduct[], { sales, publishedRanks }: Ranking) =>
  publishedRanks ? keepRanks(products, publishedRanks) : rankProductsBySales(products, sales);

/** What has no place yet follows by age, as what was never sold. */
function* keepRanks(products: readonly InventoryProduct[], published: SalesRanks): SlicedWork<SalesRanks> {
  return yield* placeInOrder(products, (id) => -(published.get(id) ?? Number.MAX_VALUE));
}

/**
 * By units sold. What sells alike follows by age: so each product has a place, also without any sale. Takes the store's
 * list of sales, which has each of them once. Prices and stocks change all day and move nothing: then the last ranking
 * still holds.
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

/** All that a sale may know it by, and its age. */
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

/** On a cheap phone so many sales take a few milliseconds. */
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

/** Tells which product a line sold. What two products share, such as a name, leads to neither. */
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

/** A document's path also stands for the id that it ends with. */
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
