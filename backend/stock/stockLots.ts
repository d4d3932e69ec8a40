import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { reconcileStockLotPricing } from "../../src/goods/stock/stockLotPricing";
import { isStockedByComponents } from "../../src/goods/stock/stockLots";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";

/** Brings a product's lots, its cost and its price in line with its stock, as the tills do. */
export function settleStockLots(product: PlainRecord, now: string): void {
  const known = product as unknown as InventoryProduct;
  if (readRecords(product, "stockLots").length === 0 || isStockedByComponents(known)) return;
  Object.assign(product, reconcileStockLotPricing(known));
  for (const lot of readRecords(product, "stockLots")) {
    if (readText(lot, "status") === "active_price") lot.activatedAt ||= now;
  }
}
