import { roundStock } from "../../pos/stock/lineMatching";
import type { InventoryProduct, ProductPatch, StockCountMark } from "../model/productRecord";
import { getStockCountKey } from "./countedItems";
import { fillShelf, readShelves, readStockChanges, sumChangesSince } from "./stockChanges";

/** What a count says of a stock: how far all counts together have to correct it. */
export interface CountedStock extends StockCountMark {
  /** What lay there. The cloud knows best what has moved since; on the device, its own sales are noted nowhere else. */
  physicalStock?: number;
  /** Empty for a product. */
  componentId: string;
}

interface CorrectedStock {
  before: number;
  after: number;
  patch: ProductPatch;
}

/**
 * Works a count into the stock as it is by now: what was sold since has left it rightly, and what another count has
 * corrected meanwhile isn't missing once more. Undefined where the product has become one that a count doesn't correct.
 */
export function correctCountedStock(product: InventoryProduct, counted: CountedStock): CorrectedStock | undefined {
  const key = getStockCountKey(counted.componentId);
  const shelf = readShelves(product).get(key);
  if (shelf === undefined) return undefined;
  const { before, after, ...marks } = correct(product, counted, shelf);
  return { before, after, patch: { ...fillShelf(product, key, after), ...marks } };
}

function correct(
  product: InventoryProduct,
  { componentId, correction, countedAt, physicalStock }: CountedStock,
  before: number,
) {
  const { stockCounts } = product;
  const key = getStockCountKey(componentId);
  const last = stockCounts?.[key] ?? { correction: 0, countedAt: "" };
  // Somebody has counted it again since.
  if (last.countedAt > countedAt) return { before, after: before, stockCounts, stockChanges: product.stockChanges };
  const changes = readStockChanges(product, key, before);
  const movedSince = physicalStock === undefined ? undefined : sumChangesSince(changes, countedAt);
  const expected =
    movedSince === undefined ? before + correction - last.correction : Number(physicalStock) + movedSince;
  const after = Math.max(0, roundStock(expected));
  const mark = { correction: roundStock(last.correction + after - before), countedAt };
  const stockChanges = { ...product.stockChanges, [key]: { ...changes, stock: after } };
  return { before, after, stockCounts: { ...stockCounts, [key]: mark }, stockChanges };
}
