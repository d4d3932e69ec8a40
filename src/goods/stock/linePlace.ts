import type { InventoryProduct } from "../model/productRecord";
import { normalizeRecipeLines, usesComponentStock } from "./componentRecipes";
import { sellsWithoutStock } from "./lineAvailability";
import { findLineProduct, findLineSource, type LineSource, type StockLine } from "./lineMatching";

interface LinePlace {
  /** Bare where nobody knows it any more. */
  product: InventoryProduct;
  source: LineSource;
  /** False for a product that is gone, where the line names none of its variants, and for units that it no longer counts. */
  isKnown: boolean;
  /** It takes from components, and not from the product's own units. */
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
 * A unit was sold before its product, or variant, was made of components: what there is now is none of its kind. What is made
 * to order never asked for any: a table can still pay for a dish that has got a recipe since.
 */
function hasLostOwnUnits(product: InventoryProduct, line: StockLine, { variant }: LineSource): boolean {
  const offered = { ...product, variants: variant ? [variant] : [] };
  const tookOwnUnits = line.componentStockEnabled === false && !sellsWithoutStock(product, line);
  return tookOwnUnits && usesComponentStock(offered, {}, variant);
}
