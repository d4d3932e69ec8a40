import { hasSameContent } from "../../../core/rules/fingerprint";
import type { InventoryProduct } from "../../../goods/model/productRecord";

const STOCK_STATE = [
  ...(["stock", "price", "cost", "barcodes", "variants"] as const),
  ...(["stockLots", "stockPriceLotActiveId"] as const),
];

/** Throws, with a message for the person, if the stock or its prices have changed since they decided. */
export function requireSameStockState(current: InventoryProduct, expected: InventoryProduct): void {
  if (STOCK_STATE.every((name) => hasSameContent(current[name], expected[name]))) return;
  throw new Error("El stock o sus precios cambiaron. Actualiza inventario y revisa el ingreso antes de continuar.");
}
