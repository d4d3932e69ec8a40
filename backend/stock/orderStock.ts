import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { buildInventoryDeltas, type InventoryDelta } from "../../src/goods/stock/inventoryDeltas";
import { noteBackorders, planStock } from "../../src/goods/stock/inventoryPlan";
import type { StockLine } from "../../src/goods/stock/lineMatching";
import { applyLotCostsToLines } from "../../src/goods/stock/stockLotConsumption";
import { normalizeSaleItems, type SaleItem } from "../../src/sales/records/saleItems";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { PlainDocuments } from "../plainDocuments";
import { listGoodsOfLines } from "./orderedGoods";
import { applyStockDelta } from "./stockDelta";

/** A store's products, for orders that no till has taken. */
interface Shelf {
  account: PlainDocuments;
  storeId: string;
  now: string;
  /** For whoever has read them in this call already. */
  listProducts?: () => readonly InventoryProduct[];
}

interface TakenStock {
  /** The lines as a till's sale keeps them, at the cost of the units that they took. */
  items: SaleItem[];
  /** What left each product. */
  deltas: InventoryDelta[];
}

/** Takes all that the lines ask for, or refuses. */
export function takeStock(shelf: Shelf, lines: readonly StockLine[]): TakenStock {
  const taken = findStock(shelf, lines);
  moveStock(shelf, taken.deltas);
  return taken;
}

/** What it would take, and its refusal. */
export function findStock(shelf: Shelf, lines: readonly StockLine[]): TakenStock {
  const { activeInventory } = readShelf(shelf, lines);
  const costed = applyLotCostsToLines({ items: lines, activeInventory });
  const items = normalizeSaleItems(noteBackorders(costed, { activeInventory }));
  const { inventoryPlan, missingUnits } = planStock({ itemsToSell: items, activeInventory });
  const [missing] = [...missingUnits.values()].flat();
  if (missing) {
    const message = `Ya no hay unidades suficientes de ${missing.name}.`;
    throw new ServiceError("FAILED_PRECONDITION", message, {
      reason: "stock-insufficient",
      code: "catalog_stock_unavailable",
      ...missing,
    });
  }
  return { items, deltas: buildInventoryDeltas(inventoryPlan) };
}

/** Puts it back, and gives what came to each product. What has no place there any more, as its product was deleted, returns nowhere. */
export function returnStock(shelf: Shelf, items: PlainRecord[]): InventoryDelta[] {
  const itemsToRestore = items as StockLine[];
  const { inventoryPlan } = planStock({ itemsToRestore, ...readShelf(shelf, itemsToRestore) });
  const deltas = buildInventoryDeltas(inventoryPlan);
  moveStock(shelf, deltas);
  return deltas;
}

function readShelf({ account, storeId, listProducts }: Shelf, lines: readonly StockLine[]) {
  const products = listProducts?.() ?? listGoodsOfLines(account, storeId, lines);
  return { activeInventory: products.filter((product) => product.storeId === storeId) };
}

/** Refuses what isn't there. */
export function moveStock({ account, now }: Shelf, deltas: readonly Partial<InventoryDelta>[]): void {
  for (const delta of deltas) {
    const { productId = "" } = delta;
    const product = { ...account.get("inventory", productId), id: productId };
    account.update("inventory", productId, applyStockDelta(product, { ...delta }, now));
  }
}
