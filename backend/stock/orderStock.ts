import type { InventoryProduct } from "../../src/inventory/model/productRecord";
import { buildInventoryDeltas, type InventoryDelta } from "../../src/pos/stock/inventoryDeltas";
import { planStock } from "../../src/pos/stock/inventoryPlan";
import type { StockLine } from "../../src/pos/stock/lineMatching";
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

/** Takes all that the lines ask for, or refuses. Gives what it took of each product. */
export function takeStock(shelf: Shelf, items: PlainRecord[]): InventoryDelta[] {
  const { inventoryPlan, missingUnits } = planStock({ itemsToSell: items as StockLine[], ...readShelf(shelf) });
  const [missing] = [...missingUnits.values()].flat();
  if (missing) {
    const message = `Ya no hay unidades suficientes de ${missing.name}.`;
    throw new ServiceError("FAILED_PRECONDITION", message, { reason: "stock-insufficient", ...missing });
  }
  return moveStock(shelf, buildInventoryDeltas(inventoryPlan));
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

function moveStock({ account, now }: Shelf, deltas: InventoryDelta[]): InventoryDelta[] {
  for (const delta of deltas) {
    const { productId } = delta;
    const product = { ...account.get("inventory", productId), id: productId };
    account.update("inventory", productId, applyStockDelta(product, { ...delta }, now));
  }
  return deltas;
}
