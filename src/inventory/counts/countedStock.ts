import { parseNonNegative } from "../../core/rules/cloudValues";
import { readComponentStock } from "../../pos/stock/componentStock";
import { roundStock } from "../../pos/stock/lineMatching";
import { isComponentGroupItem } from "../model/itemKinds";
import type { InventoryProduct } from "../model/productRecord";
import { getCountedComponentId, isDirectAdjustmentAllowed } from "./countedItems";

/** What a count found too much or too little. */
export interface CountedDifference {
  /** Empty for a product. */
  componentId: string;
  difference: number;
}

interface CorrectedStock {
  before: number;
  after: number;
  patch: Pick<InventoryProduct, "stock" | "componentItems">;
}

/**
 * The difference goes into the stock as it is by now: what was sold since the count has left it rightly. Undefined where the
 * product has become one that a count doesn't correct.
 */
export function correctCountedStock(
  product: InventoryProduct,
  { componentId, difference }: CountedDifference,
): CorrectedStock | undefined {
  const correct = (before: number) => ({ before, after: Math.max(0, roundStock(before + difference)) });
  if (!componentId) {
    if (!isDirectAdjustmentAllowed(product)) return undefined;
    const stock = correct(parseNonNegative(product.stock));
    return { ...stock, patch: { stock: stock.after } };
  }
  const components = product.componentItems ?? [];
  const place = components.findIndex((item, position) => getCountedComponentId(item, position) === componentId);
  const component = components[place];
  if (!component || !isComponentGroupItem(product)) return undefined;
  const stock = correct(readComponentStock(component));
  const componentItems = components.with(place, { ...component, stock: stock.after });
  const total = componentItems.reduce((sum, item) => sum + readComponentStock(item), 0);
  return { ...stock, patch: { componentItems, stock: roundStock(total) } };
}
