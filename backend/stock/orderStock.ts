import type { InventoryProduct } from "../../src/inventory/model/productRecord";
import { normalizeSaleItems, type SaleItem } from "../../src/pos/records/saleItems";
import { buildInventoryDeltas, type InventoryDelta } from "../../src/pos/stock/inventoryDeltas";
import { planStock } from "../../src/pos/stock/inventoryPlan";
import type { StockLine } from "../../src/pos/stock/lineMatching";
import { applyLotCostsToLines } from "../../src/pos/stock/stockLotConsumption";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { applyStockDelta } from "./stockDelta";

/** A store's products, for orders that no till has taken. */
interface Shelf {
  account: PlainDocuments;
  storeId: string;
  now: string;
}

interface TakenStock {
  /** The lines as a till's sale keeps them, at the cost of the units that they took. */
  items: SaleItem[];
  /** What left each product. */
  deltas: InventoryDelta[];
}

/** Takes all that the lines ask for, or refuses. */
export function takeStock(shelf: Shelf, lines: readonly object[]): TakenStock {
  const taken = findStock(shelf, lines);
  moveStock(shelf, taken.deltas);
  return taken;
}

/** What it would take, and its refusal. */
export function findStock(shelf: Shelf, lines: readonly object[]): TakenStock {
  const { activeInventory } = readShelf(shelf);
  const items = normalizeSaleItems(applyLotCostsToLines({ items: lines as StockLine[], activeInventory }));
  const { inventoryPlan, missingUnits } = planStock({ itemsToSell: items, activeInventory });
  const [missing] = [...missingUnits.values()].flat();
  if (missing) {
    const message = `Ya no hay unidades suficientes de ${missing.name}.`;
    throw new ServiceError("FAILED_PRECONDITION", message, {
      ...{ reason: "stock-insufficient", code: "catalog_stock_unavailable" },
      ...missing,
    });
  }
  return { items, deltas: buildInventoryDeltas(inventoryPlan) };
}

/** Puts it back. What has no place there any more, as its product was deleted, returns nowhere. */
export function returnStock(shelf: Shelf, items: PlainRecord[]): void {
  const { inventoryPlan } = planStock({ itemsToRestore: items as StockLine[], ...readShelf(shelf) });
  moveStock(shelf, buildInventoryDeltas(inventoryPlan));
}

function readShelf({ account, storeId }: Shelf) {
  const products = account.list("inventory").filter(([, product]) => readText(product, "storeId") === storeId);
  return { activeInventory: products.map(([id, product]) => ({ ...product, id }) as InventoryProduct) };
}

/** Refuses what isn't there. */
export function moveStock({ account, now }: Shelf, deltas: readonly Partial<InventoryDelta>[]): void {
  for (const delta of deltas) {
    const { productId = "" } = delta;
    const product = { ...account.get("inventory", productId), id: productId };
    account.update("inventory", productId, applyStockDelta(product, { ...delta }, now));
  }
}
