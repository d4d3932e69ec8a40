import { listDocumentIds, toFields } from "../../src/core/rules/cloudValues";
import { isVoid } from "../../src/core/rules/orderState";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { roundStock } from "../../src/goods/stock/availableStock";
import { applyInventoryPlan, planStock } from "../../src/goods/stock/inventoryPlan";
import { getLineProductRef, type StockLine } from "../../src/goods/stock/lineMatching";
import { getLineStockQuantity } from "../../src/goods/stock/productWeightPricing";
import { describeHandMovements } from "../../src/inventory/movements/handMovements";
import { listPlanRows, type ProductsById } from "../../src/inventory/movements/movementLines";
import type { InventoryMovementRow } from "../../src/inventory/movements/movementRow";
import { collectOrderMovementRows, findSaleTellers } from "../../src/inventory/movements/orderMovements";
import { collectPurchaseMovementRows } from "../../src/inventory/movements/purchaseMovements";
import { collectSaleMovementRows } from "../../src/inventory/movements/saleMovements";
import { isDispatchStockPending } from "../../src/sales/records/inventoryDispatch";
import { addUnits } from "../../src/suppliers/purchasedStock";
import type { SupplierPurchaseLine } from "../../src/suppliers/purchases";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { listGoodsOfLines } from "./orderedGoods";

/** A sale, an order, store credit or a purchase before and after an operation. */
export interface RecordChange {
  collectionName: string;
  id: string;
  before: PlainRecord | undefined;
  after: PlainRecord | undefined;
}

export interface ProductMove {
  before: InventoryProduct;
  after: InventoryProduct;
}

interface Shelf {
  account: PlainDocuments;
  storeId: string;
}

/**
 * Lists the stock that moved otherwise than the lines of the records that changed with it: more went, or less came back.
 * None of the application's own operations does that. `before` is the product as those lines leave it.
 */
export function listUntoldMoves(
  { account, storeId }: Shelf,
  records: readonly RecordChange[],
  moves: readonly ProductMove[],
): ProductMove[] {
  const known = moves.map(({ before }) => before);
  const listTellers = createTellerSearch(account, records);
  const isSuspected =
    moves.some((move) => isUntold(listTellers(move, known), move, known)) ||
    records.some((record) => bringsOthers(record, moves));
  if (!isSuspected) return [];
  // Lines of older versions don't name their components. Their product says what it is made of.
  const lines = records.flatMap(({ before = {}, after = {} }) => [...listLines(before), ...listLines(after)]);
  const others = listGoodsOfLines(account, storeId, lines).filter(({ id }) => !known.some((one) => one.id === id));
  const inventory = [...known, ...others];
  const still = others.map((product) => ({ before: product, after: product }));
  return [
    ...moves.filter((move) => isUntold(listTellers(move, inventory), move, inventory)),
    ...still.filter((move) => isMissing(records, move, inventory)),
  ].map((move) => ({ ...move, before: leaveTold(listTellers(move, inventory), move, inventory) }));
}

/**
 * Returns a function that lists the records by which the report of movements tells that a product has left. It reads no
 * store credit without an order, and no sale without a day: goods that leave with these would be gone unseen.
 */
function createTellerSearch(account: PlainDocuments, records: readonly RecordChange[]) {
  const read = (name: string) =>
    records.flatMap(({ collectionName, id, after }) => (after && collectionName === name ? { ...after, id } : []));
  const [sales, orders] = [read("sales"), read("orders")];
  const namedIds = sales.flatMap(({ orderId, deliveredFromOrderId }: PlainRecord) => [orderId, deliveredFromOrderId]);
  const earlierIds = listDocumentIds(namedIds).filter((id) => !orders.some((order) => order.id === id));
  const earlier = earlierIds.map((id) => ({ ...account.get("orders", id), id }));
  const tellers = findSaleTellers(sales, [...orders, ...earlier]);
  const rowsOf: Record<string, (record: PlainRecord, products: ProductsById) => InventoryMovementRow[]> = {
    sales: (sale, products) => collectSaleMovementRows(sale, products, tellers),
    orders: (order, products) => collectOrderMovementRows(order, products, tellers),
    supplier_purchases: collectPurchaseMovementRows,
  };
  return ({ before, after }: ProductMove, inventory: readonly InventoryProduct[]): readonly RecordChange[] => {
    if (countMoved(before, after) >= 0) return records;
    const products = new Map(inventory.map((product) => [product.id, product]));
    return records.filter(({ collectionName, id, after: record }) => {
      const rows = record ? rowsOf[collectionName]?.({ ...record, id }, products) : [];
      return rows?.some(({ productId }) => productId === before.id);
    });
  };
}

/** Returns whether a record brings goods that didn't move, as far as its lines show it without the products. */
function bringsOthers(change: RecordChange, moves: readonly ProductMove[]): boolean {
  const [before, after] = [change.before, change.after].map((record) =>
    isPurchase(change) ? listBroughtLines(record) : listHeldLines(record),
  );
  const count = (lines: readonly StockLine[] = [], id: string) =>
    lines.reduce((sum, line) => (getLineProductRef(line) === id ? sum + getLineStockQuantity(line) : sum), 0);
  const [more, less] = isPurchase(change) ? [after, before] : [before, after];
  const ids = new Set(more?.map(getLineProductRef).filter((id) => id && !moves.some((move) => move.before.id === id)));
  return [...ids].some((id) => count(more, id) > count(less, id));
}

const listLines = (record: PlainRecord) => readRecords(record, "items") as StockLine[];

/**
 * Lists the lines whose units are off the shelf because of this record. What was made for somebody stays off it when that
 * is called off.
 */
function listHeldLines(record: PlainRecord = {}): StockLine[] {
  const hasComeBack = isVoid(record) && !hasKeptGoods(record);
  return hasComeBack || isDispatchStockPending(record) ? [] : listLines(record);
}

const hasKeptGoods = (record: PlainRecord) =>
  isVoid(record) && toFields(record.madeToOrderStockReturn).returnedToStock === false;

const RETURN = { id: "", source: "", reference: "", responsible: "", notes: "", type: "entry", time: 0 } as const;

/** Counts what came back to the shelf, as the report of movements tells it, beside goods that were made for somebody. */
function countReturned(record: PlainRecord = {}, product: InventoryProduct): number {
  if (!hasKeptGoods(record)) return 0;
  const rows = listPlanRows(record.inventoryRollbackPlan, record, new Map([[product.id, product]]), RETURN);
  return rows.reduce((sum, { productId, quantity }) => (productId === product.id ? sum + quantity : sum), 0);
}

const listBroughtLines = (record: PlainRecord = {}): SupplierPurchaseLine[] => {
  const isFiledAlone = isVoid(record) || record.standaloneInvoice || record.invoiceOnly;
  return isFiledAlone ? [] : (readRecords(record, "items") as unknown as SupplierPurchaseLine[]);
};

const isPurchase = ({ collectionName }: RecordChange) => collectionName === "supplier_purchases";

const countMoved = (before: InventoryProduct, after: InventoryProduct): number =>
  roundStock(describeHandMovements(before, after).reduce((sum, { difference }) => sum + difference, 0));

/**
 * Counts the units that a record takes off the shelf by its change. Negative for units that it brings. Writing a note
 * or another address moves none, however often it happens.
 */
function countTold(change: RecordChange, product: InventoryProduct, activeInventory: InventoryProduct[]): number {
  const [before = 0, after = 0] = [change.before, change.after].map((record) => {
    if (isPurchase(change)) return -countMoved(product, addUnits(product, listBroughtLines(record)));
    // The units are counted as if they were returned, which gives all of them: some that a sale took may have been gone
    // by the time that the cloud heard of it.
    const { inventoryPlan } = planStock({ itemsToRestore: listHeldLines(record), activeInventory });
    const [returned = product] = applyInventoryPlan([product], inventoryPlan);
    return countMoved(product, returned) - countReturned(record, product);
  });
  return roundStock(after - before);
}

function isUntold(records: readonly RecordChange[], move: ProductMove, inventory: InventoryProduct[]): boolean {
  const { before, after } = move;
  const units = countMoved(before, after);
  const isMore = records.every((record) => {
    const told = countTold(record, before, inventory);
    return units < 0 ? -units > told : units > -told;
  });
  return isMore || isMissing(records, move, inventory);
}

/**
 * Returns true when fewer units came back than a record says. It isn't so when another record takes them: one order can
 * follow another.
 */
function isMissing(
  records: readonly RecordChange[],
  { before, after }: ProductMove,
  inventory: InventoryProduct[],
): boolean {
  const told = records.map((record) => countTold(record, before, inventory));
  return told.every((units) => units <= 0) && told.some((units) => -units > countMoved(before, after));
}

function leaveTold(records: readonly RecordChange[], { before }: ProductMove, activeInventory: InventoryProduct[]) {
  // A sale and its order have the same lines, so one of them is enough.
  const change = records.find((record) => countTold(record, before, activeInventory) !== 0);
  if (!change) return before;
  if (isPurchase(change)) return addUnits(before, listBroughtLines(change.after));
  const lines = { itemsToSell: listHeldLines(change.after), itemsToRestore: listHeldLines(change.before) };
  const [left = before] = applyInventoryPlan([before], planStock({ ...lines, activeInventory }).inventoryPlan);
  return left;
}
