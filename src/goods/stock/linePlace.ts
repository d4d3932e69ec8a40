import type { InventoryProduct } from "../model/productRecord";
import { normalizeRecipeLines, usesComponentStock } from "./componentRecipes";
import { sellsWithoutStock } from "./lineAvailability";
import { findLineProduct, findLineSource, type LineSource, type StockLine } from "./lineMatching";

interface LinePlace {
  /** The product; only its id and name where nobody knows it any more. */
  product: InventoryProduct;
  source: LineSource;
  /** False if the product is gone, if the line names none of its variants, or if it no longer counts such units. */
  isKnown: boolean;
  /** True if the line takes from components, and not from the product's own units. */
  isMadeOfComponents: boolean;
}

/** Where a line's units come from. A dish that was deleted still takes the supplies that its line names. */
export function findLinePlace(activeInventory: readonly InventoryProduct[], line: StockLine): LinePlace {
  const { product: found, productId } = findLineProduct(activeInventory, line);
  const product = found ?? { id: productId, name: "" };
  const source = findLineSource(product, line);
  const isKnown = found !== undefined && !source.needsVariant && !hasLostOwnUnits(found, line, source);
  const hasRecipe = isKnown || normalizeRecipeLines(line.componentRequirements).length > 0;
  return {
    product,
    source,
    isKnown,
    isMadeOfComponents: hasRecipe && usesComponentStock(product, line, source.variant),
  };
}

/**
 * Whether the unit was sold before its product or variant was made of components: then no place is left that counts
 * such units. What is made to order never took any, so a table can still pay for a dish that has got a recipe since.
 */
function hasLostOwnUnits(product: InventoryProduct, line: StockLine, { variant }: LineSource): boolean {
  const offered = { ...product, variants: variant ? [variant] : [] };
  const tookOwnUnits = line.componentStockEnabled === false && !sellsWithoutStock(product, line);
  return tookOwnUnits && usesComponentStock(offered, {}, variant);
}
