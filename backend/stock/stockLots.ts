import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { dropOldSoldLots } from "../../src/goods/stock/soldLots";
import { reconcileStockLotPricing } from "../../src/goods/stock/stockLotPricing";
import { isStockedByComponents } from "../../src/goods/stock/stockLots";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";

/**
 * Brings a product's lots, its cost and its price in line with its stock, as the tills do. Lots that were sold out long ago
 * go: a product that comes in every day would soon be too large to be stored.
 */
export function settleStockLots(product: PlainRecord, now: string): void {
  const known = product as unknown as InventoryProduct;
  if (readRecords(product, "stockLots").length === 0 || isStockedByComponents(known)) return;
  const stockLots = [...dropOldSoldLots(known.stockLots ?? [])];
  Object.assign(product, reconcileStockLotPricing({ ...known, stockLots }));
  for (const lot of readRecords(product, "stockLots")) {
    if (readText(lot, "status") === "active_price") lot.activatedAt ||= now;
  }
}
