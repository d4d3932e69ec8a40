import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findProductById } from "../../../goods/stock/findProduct";
import { buildInventoryPlan, type InventoryPlanEntry } from "../../../goods/stock/inventoryPlan";
import type { StockLine } from "../../../goods/stock/lineMatching";
import { findStockConflicts, type StockConflict } from "../../../goods/stock/stockConflicts";
import { listStockRecords } from "../../../goods/stock/stockRecords";
import type { LocalTransaction } from "../../../local-first/localWork";
import { prepareRecord } from "../../../local-first/recordCache";
import { type CachedRecordStamps, isMissingInCloud } from "../../../local-first/recordStamps";

/** The products of a sale, as the page knows them and as the device holds them. */
interface AskedStock {
  known: InventoryProduct[];
  stored: Promise<InventoryProduct[]>;
}

/**
 * Begins to read the device's records of these products within the sale's own commit: another window or the cloud may
 * have changed them since the page read them.
 */
export function askDeviceStock(
  transaction: LocalTransaction,
  lines: readonly StockLine[],
  inventory: readonly InventoryProduct[],
): AskedStock {
  const known = listStockRecords(lines, inventory);
  const reading = known.map(
    async (product) => (await transaction.get<InventoryProduct>("inventory", product.id)) ?? product,
  );
  return { known, stored: Promise.all(reading) };
}

/** The changed stock of a sale, as records of the device. */
interface TakenStock {
  inventoryPlan: InventoryPlanEntry[];
  leftRecords: InventoryProduct[];
  /** The first shortage, if there is one. */
  shortage: StockConflict | undefined;
}

/**
 * Takes what is sold out of the device's records. The page is nearly always right about them, so the writing begins
 * before the device has answered, and is done again where it was wrong.
 */
export async function takeDeviceStock(
  transaction: LocalTransaction,
  storeId: string,
  itemsToSell: readonly StockLine[],
  { known, stored }: AskedStock,
): Promise<TakenStock> {
  const expected = takeStock(transaction, storeId, itemsToSell, known);
  const activeInventory = await stored;
  const isAsKnown = activeInventory.every((record, index) => getStamp(record) === getStamp(known[index]));
  // The records are written back as they were first: the sale may take nothing of some of them after all.
  if (!isAsKnown) for (const record of activeInventory) void transaction.put("inventory", record);
  const taken = isAsKnown ? expected : takeStock(transaction, storeId, itemsToSell, activeInventory);
  if (taken.shortage) throw new StockShortage(taken.shortage, activeInventory);
  return taken;
}

/** The time at which the device last wrote the record. Pages get it with the record. */
const getStamp = (record: (InventoryProduct & CachedRecordStamps) | undefined) => record?.updatedAtLocal;

function takeStock(
  transaction: LocalTransaction,
  storeId: string,
  itemsToSell: readonly StockLine[],
  activeInventory: readonly InventoryProduct[],
): TakenStock {
  const [shortage] = findStockConflicts({ itemsToSell, activeInventory }).conflicts;
  return { ...moveStock(transaction, storeId, { itemsToSell }, activeInventory), shortage };
}

interface MovedLines {
  itemsToSell: readonly StockLine[];
  /** Lines whose units come back first, such as what a buyer's order had reserved. */
  itemsToRestore?: readonly StockLine[];
}

/**
 * Repeats on the device what the cloud has agreed to. The device may know of sales that the cloud doesn't, and have
 * fewer units than the cloud.
 */
export async function followCloudStock(
  transaction: LocalTransaction,
  storeId: string,
  lines: Required<MovedLines>,
  inventory: readonly InventoryProduct[],
): Promise<InventoryProduct[]> {
  const { stored } = askDeviceStock(transaction, [...lines.itemsToSell, ...lines.itemsToRestore], inventory);
  return moveStock(transaction, storeId, lines, await stored).leftRecords;
}

/** Returns the units of a voided sale to the device's present stock. */
export async function returnDeviceStock(
  transaction: LocalTransaction,
  storeId: string,
  itemsToRestore: readonly StockLine[],
  inventory: readonly InventoryProduct[],
): Promise<Omit<TakenStock, "shortage">> {
  const { stored } = askDeviceStock(transaction, itemsToRestore, inventory);
  return moveStock(transaction, storeId, { itemsToSell: [], itemsToRestore }, await stored);
}

function moveStock(
  transaction: LocalTransaction,
  storeId: string,
  lines: MovedLines,
  activeInventory: readonly InventoryProduct[],
): Omit<TakenStock, "shortage"> {
  const inventoryPlan = buildInventoryPlan({ ...lines, activeInventory });
  const leftRecords = inventoryPlan.flatMap(({ productId, after }) => {
    const product = findProductById(activeInventory, productId);
    return product ? [prepareRecord("inventory", storeId, { ...product, ...after })] : [];
  });
  for (const record of leftRecords) void transaction.put("inventory", record);
  return { inventoryPlan, leftRecords };
}

/**
 * Lists the products that only a backup, or the device's history, has brought back. They have to be in the cloud before
 * their stock moves: otherwise there would be nothing to move, and another device that has them back too would send its
 * own stock.
 */
export const listRestoredStock = (lines: readonly StockLine[], inventory: readonly InventoryProduct[]) =>
  listStockRecords(lines, inventory).filter(isMissingInCloud);

/** The new stock in the form of a plan, for the pages that show it. */
export function toInventoryPlan(records: readonly InventoryProduct[]): InventoryPlanEntry[] {
  return records.map((record) => ({ productId: record.id, before: {}, after: record }));
}

/** The error that stops a sale for lack of stock. It tells what there is. */
export class StockShortage extends Error {
  constructor(
    shortage: StockConflict,
    readonly deviceStock: readonly InventoryProduct[],
  ) {
    super(describeShortage(shortage));
  }
}

export function describeShortage({ name }: StockConflict): string {
  return `${name || "Producto"} no tiene stock local suficiente. Solo los productos por encargo con venta sin stock activa pueden venderse sobre stock.`;
}
