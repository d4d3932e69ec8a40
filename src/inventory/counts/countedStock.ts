import { parseNonNegative } from "../../core/rules/cloudValues";
import { readComponentStock } from "../../pos/stock/componentStock";
import { roundStock } from "../../pos/stock/lineMatching";
import { isComponentGroupItem } from "../model/itemKinds";
import type { InventoryProduct, StockCountMark } from "../model/productRecord";
import { getCountedComponentId, getStockCountKey, isDirectAdjustmentAllowed } from "./countedItems";

/** What a count says of a stock: how far all counts together have to correct it. */
export interface CountedStock extends StockCountMark {
  /** Empty for a product. */
  componentId: string;
}

interface CorrectedStock {
  before: number;
  after: number;
  patch: Pick<InventoryProduct, "stock" | "componentItems" | "stockCounts">;
}

/**
 * Works a count into the stock as it is by now: what was sold since has left it rightly, and what another count has
 * corrected meanwhile isn't missing once more. Undefined where the product has become one that a count doesn't correct.
 */
export function correctCountedStock(product: InventoryProduct, counted: CountedStock): CorrectedStock | undefined {
  const { componentId } = counted;
  if (!componentId) {
    if (!isDirectAdjustmentAllowed(product)) return undefined;
    const { stockCounts, ...stock } = correct(product, counted, parseNonNegative(product.stock));
    return { ...stock, patch: { stockCounts, stock: stock.after } };
  }
  const components = product.componentItems ?? [];
  const place = components.findIndex((item, position) => getCountedComponentId(item, position) === componentId);
  const component = components[place];
  if (!component || !isComponentGroupItem(product)) return undefined;
  const { stockCounts, ...stock } = correct(product, counted, readComponentStock(component));
  const componentItems = components.with(place, { ...component, stock: stock.after });
  const total = componentItems.reduce((sum, item) => sum + readComponentStock(item), 0);
  return { ...stock, patch: { stockCounts, componentItems, stock: roundStock(total) } };
}

function correct(
  { stockCounts }: InventoryProduct,
  { componentId, correction, countedAt }: CountedStock,
  before: number,
) {
  const key = getStockCountKey(componentId);
  const last = stockCounts?.[key] ?? { correction: 0, countedAt: "" };
  // Somebody has counted it again since.
  if (last.countedAt > countedAt) return { before, after: before, stockCounts };
  const after = Math.max(0, roundStock(before + correction - last.correction));
  const mark = { correction: roundStock(last.correction + after - before), countedAt };
  return { before, after, stockCounts: { ...stockCounts, [key]: mark } };
}
