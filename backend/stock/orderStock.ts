import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { buildInventoryDeltas, type InventoryDelta } from "../../src/goods/stock/inventoryDeltas";
import { noteBackorders, planStock } from "../../src/goods/stock/inventoryPlan";
import type { StockLine } from "../../src/goods/stock/lineMatching";
import { listUntakenStock, type MissingUnits } from "../../src/goods/stock/missingUnits";
import { applyLotCostsToLines } from "../../src/goods/stock/stockLotConsumption";
import { normalizeSaleItems, type SaleItem } from "../../src/sales/records/saleItems";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { PlainDocuments } from "../plainDocuments";
import { listGoodsOfLines } from "./orderedGoods";
import { applyStockDelta } from "./stockDelta";

/** A store's products, from which an order takes its goods when no till does so. */
interface Shelf {
  account: PlainDocuments;
  storeId: string;
  now: string;
  /** Returns the products, if they have been read in this call already. */
  listProducts?: () => readonly InventoryProduct[];
}

interface TakenStock {
  /** The lines as a till's sale stores them, with the cost of the units that they took. */
  items: SaleItem[];
  /** What was taken from each product. */
  deltas: InventoryDelta[];
}

/** Takes everything that the lines ask for, or refuses. */
export function takeStock(shelf: Shelf, lines: readonly StockLine[]): TakenStock {
  const taken = findStock(shelf, lines);
  moveStock(shelf, taken.deltas);
  return taken;
}

/**
 * Takes the stock that is there, for what was sold and paid elsewhere and can't be refused any more. The lines record
 * which units were missing, so that these don't come back when the goods are returned.
 */
export function takeStockLeft(shelf: Shelf, lines: readonly StockLine[]): TakenStock & { missing: MissingUnits[] } {
  const { items, deltas, missingUnits } = planLines(shelf, lines);
  moveStock(shelf, deltas);
  const noted = items.map((item) => {
    const untakenStock = missingUnits.get(item);
    return untakenStock ? { ...item, untakenStock } : item;
  });
  return { items: noted, deltas, missing: [...missingUnits.values()].flat() };
}

/** Returns what `takeStock` would take, or refuses like it. Moves nothing. */
export function findStock(shelf: Shelf, lines: readonly StockLine[]): TakenStock {
  const { items, deltas, missingUnits } = planLines(shelf, lines);
  const [missing] = [...missingUnits.values()].flat();
  if (missing) {
    const message = `Ya no hay unidades suficientes de ${missing.name}.`;
    throw new ServiceError("FAILED_PRECONDITION", message, {
      reason: "stock-insufficient",
      code: "catalog_stock_unavailable",
      ...missing,
    });
  }
  return { items, deltas };
}

/**
 * Takes what these lines have lacked, as far as it has come in since. Returns them with what they lack still. What they
 * took before comes back within the same plan, so that nothing else leaves the shelf.
 */
export function takeLackedStock(shelf: Shelf, lines: readonly SaleItem[]): SaleItem[] {
  const lacking = lines.filter((line) => listUntakenStock([line]).length > 0);
  const whole = new Map(lacking.map((line) => [line, forgetLack(line)]));
  const itemsToSell = [...whole.values()];
  const plan = { itemsToSell, itemsToRestore: lacking, ...readShelf(shelf, lacking) };
  const { inventoryPlan, missingUnits } = planStock(plan);
  moveStock(shelf, buildInventoryDeltas(inventoryPlan));
  return lines.map((line) => {
    const taken = whole.get(line);
    const untakenStock = taken && missingUnits.get(taken);
    return taken ? { ...taken, ...(untakenStock && { untakenStock }) } : line;
  });
}

const forgetLack = ({ untakenStock: _, ...line }: SaleItem): SaleItem => line;

function planLines(shelf: Shelf, lines: readonly StockLine[]) {
  const { activeInventory } = readShelf(shelf, lines);
  const costed = applyLotCostsToLines({ items: lines, activeInventory });
  const items = normalizeSaleItems(noteBackorders(costed, { activeInventory }));
  const { inventoryPlan, missingUnits } = planStock({ itemsToSell: items, activeInventory });
  return { items, deltas: buildInventoryDeltas(inventoryPlan), missingUnits };
}

/** Puts goods back, and returns what each product got. Goods whose product was deleted return nowhere. */
export function returnStock(shelf: Shelf, items: PlainRecord[]): InventoryDelta[] {
  const deltas = planReturn(shelf, items);
  moveStock(shelf, deltas);
  return deltas;
}

/** Returns what `returnStock` would put back. Moves nothing. */
export function planReturn(shelf: Shelf, items: PlainRecord[]): InventoryDelta[] {
  const itemsToRestore = items as StockLine[];
  const { inventoryPlan } = planStock({ itemsToRestore, ...readShelf(shelf, itemsToRestore) });
  return buildInventoryDeltas(inventoryPlan);
}

function readShelf({ account, storeId, listProducts }: Shelf, lines: readonly StockLine[]) {
  const products = listProducts?.() ?? listGoodsOfLines(account, storeId, lines);
  return { activeInventory: products.filter((product) => product.storeId === storeId) };
}

/** Moves the stock, and refuses to take what isn't there. */
export function moveStock({ account, now }: Shelf, deltas: readonly Partial<InventoryDelta>[]): void {
  for (const delta of deltas) {
    const { productId = "" } = delta;
    const product = { ...account.get("inventory", productId), id: productId };
    account.update("inventory", productId, applyStockDelta(product, { ...delta }, now));
  }
}
