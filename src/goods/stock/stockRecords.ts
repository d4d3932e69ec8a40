import type { InventoryProduct } from "../model/productRecord";
import { collectComponentGroupIds } from "./componentRecipes";
import { findLineComponentGroup } from "./componentStock";
import { findLineProduct, type StockLine } from "./lineMatching";
import { addServedLines } from "./servedUnits";

/** The products of the lines and of what they are served with, and the groups that their components may come from. */
export function listStockRecords(
  lines: readonly StockLine[],
  inventory: readonly InventoryProduct[],
): InventoryProduct[] {
  const records = addServedLines(lines).flatMap((line) => {
    const { product, productId } = findLineProduct(inventory, line);
    // A deleted dish still takes the supplies that its line names.
    const groupIds = collectComponentGroupIds(product ?? { id: productId, name: "" }, line);
    return [product, ...groupIds.map((id) => findLineComponentGroup(inventory, id))];
  });
  return [...new Set(records.filter((record) => record !== undefined))];
}
