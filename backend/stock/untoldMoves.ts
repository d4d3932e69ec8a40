import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { roundStock } from "../../src/goods/stock/availableStock";
import { applyInventoryPlan, planStock } from "../../src/goods/stock/inventoryPlan";
import type { StockLine } from "../../src/goods/stock/lineMatching";
import { describeHandMovements } from "../../src/inventory/movements/handMovements";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { listGoodsOfLines } from "./orderedGoods";

/** A sale, an order or store credit before and after an operation. */
export interface RecordChange {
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
 * What moved beyond the lines of the records that changed with it: none of the application's own operations does that. `before`
 * is the product as those lines leave it.
 */
export function listUntoldMoves(
  { account, storeId }: Shelf,
  records: readonly RecordChange[],
  moves: readonly ProductMove[],
): ProductMove[] {
  const known = moves.map(({ before }) => before);
  const suspected = moves.filter((move) => isUntold(records, move, known));
  if (suspected.length === 0) return [];
  // Lines of older versions leave it to their product what it is made of.
  const lines = records.flatMap(({ before = {}, after = {} }) => [...listLines(before), ...listLines(after)]);
  const others = listGoodsOfLines(account, storeId, lines).filter(({ id }) => !known.some((one) => one.id === id));
  const inventory = [...known, ...others];
  return suspected
    .filter((move) => isUntold(records, move, inventory))
    .map((move) => ({ ...move, before: leaveTold(records, move, inventory) }));
}

const listLines = (record: PlainRecord) => readRecords(record, "items") as StockLine[];

/** Units leave with the lines that a record has from now on, and come back with those that it had. */
function listToldLines({ before = {}, after = {} }: RecordChange, units: number): StockLine[] {
  return listLines(units < 0 ? after : before);
}

const countMoved = (before: InventoryProduct, after: InventoryProduct): number =>
  roundStock(describeHandMovements(before, after).reduce((sum, { difference }) => sum + difference, 0));

function isUntold(records: readonly RecordChange[], { before, after }: ProductMove, inventory: InventoryProduct[]) {
  const units = countMoved(before, after);
  // Returned, they are counted in full: what a sale took may have been gone by the time that the cloud heard of it.
  return records.every((record) => {
    const { inventoryPlan } = planStock({ itemsToRestore: listToldLines(record, units), activeInventory: inventory });
    const [returned = before] = applyInventoryPlan([before], inventoryPlan);
    return Math.abs(units) > countMoved(before, returned);
  });
}

function leaveTold(
  records: readonly RecordChange[],
  { before, after }: ProductMove,
  activeInventory: InventoryProduct[],
) {
  const units = countMoved(before, after);
  // A sale and its order have the same lines.
  const lines = records.map((record) => listToldLines(record, units)).find(({ length }) => length > 0) ?? [];
  const told = units < 0 ? { itemsToSell: lines } : { itemsToRestore: lines };
  const [left = before] = applyInventoryPlan([before], planStock({ ...told, activeInventory }).inventoryPlan);
  return left;
}
