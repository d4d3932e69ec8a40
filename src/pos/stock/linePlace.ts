import type { InventoryProduct } from "../../inventory/model/productRecord";
import { normalizeRecipeLines, usesComponentStock } from "./componentRecipes";
import { findLineProduct, findLineSource, type LineSource, type StockLine } from "./lineMatching";

interface LinePlace {
  /** Bare where nobody knows it any more. */
  product: InventoryProduct;
  source: LineSource;
  /** False for a product that is gone, and where the line names none of its variants. */
  isKnown: boolean;
  /** It takes from components, and not from the product's own units. */
  isMadeOfComponents: boolean;
}

/** Where a line's units come from. A dish that was deleted still takes the supplies that its line names. */
export function findLinePlace(activeInventory: readonly InventoryProduct[], line: StockLine): LinePlace {
  const { product: found, productId } = findLineProduct(activeInventory, line);
  const product = found ?? { id: productId, name: "" };
  const source = findLineSource(product, line);
  const isKnown = found !== undefined && !source.needsVariant;
  const hasRecipe = isKnown || normalizeRecipeLines(line.componentRequirements).length > 0;
  return {
    product,
    source,
    isKnown,
    isMadeOfComponents: hasRecipe && usesComponentStock(product, line, source.variant),
  };
}
