import { hasSameContent } from "../../../core/rules/fingerprint";
import type { InventoryProduct } from "../../../goods/model/productRecord";

const STOCK_STATE = [
  ...(["stock", "price", "cost", "barcodes", "variants"] as const),
  ...(["stockLots", "stockPriceLotActiveId"] as const),
];

/** Fails, with a message for the person, when the product isn't as it was when they decided. */
export function requireSameStockState(current: InventoryProduct, expected: InventoryProduct): void {
  if (STOCK_STATE.every((name) => hasSameContent(current[name], expected[name]))) return;
  throw new Error("El stock o sus precios cambiaron. Actualiza inventario y revisa el ingreso antes de continuar.");
}
