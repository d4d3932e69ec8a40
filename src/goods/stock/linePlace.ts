import type { ComponentItem, ComponentRequirement, InventoryProduct } from "../model/productRecord";
import {
  getPrimaryComponentGroupId,
  getRecipeLinesForLine,
  normalizeRecipeLines,
  usesComponentStock,
} from "./componentRecipes";
import { findComponentItem, findLineComponentGroup } from "./componentStock";
import { sellsWithoutStock } from "./lineAvailability";
import { findLineProduct, findLineSource, type LineSource, type StockLine } from "./lineMatching";

interface LinePlace {
  /** The product; only its id and name where nobody knows it any more. */
  product: InventoryProduct;
  source: LineSource;
  /** False if the product is gone, if the line names none of its variants, or if it no longer counts such units. */
  isKnown: boolean;
  /** What the line takes from, if it isn't the product's own units. */
  components?: LineComponent[];
}

/** What each unit of a line takes of one component. */
export interface LineComponent extends ComponentRequirement {
  groupId: string;
  /** Missing where the store no longer has the group, or the component in it. */
  group?: InventoryProduct;
  component?: ComponentItem;
}

/** Where a line's units come from. A dish that was deleted still takes the supplies that its line names. */
export function findLinePlace(activeInventory: readonly InventoryProduct[], line: StockLine): LinePlace {
  const { product: found, productId } = findLineProduct(activeInventory, line);
  const product = found ?? { id: productId, name: "" };
  const source = findLineSource(product, line);
  const isKnown = found !== undefined && !source.needsVariant && !hasLostOwnUnits(found, line, source);
  const hasRecipe = isKnown || normalizeRecipeLines(line.componentRequirements).length > 0;
  const isMadeOfComponents = hasRecipe && usesComponentStock(product, line, source.variant);
  const components = isMadeOfComponents ? listComponents(activeInventory, product, line, source) : undefined;
  return { product, source, isKnown, components };
}

function listComponents(
  activeInventory: readonly InventoryProduct[],
  product: InventoryProduct,
  line: StockLine,
  { variant }: LineSource,
): LineComponent[] {
  const mainGroupId = getPrimaryComponentGroupId(product, line);
  return getRecipeLinesForLine(product, line, variant).map((recipeLine) => {
    const groupId = recipeLine.groupId || mainGroupId;
    const group = findLineComponentGroup(activeInventory, groupId);
    return { ...recipeLine, groupId, group, component: group && findComponentItem(group, recipeLine.componentId) };
  });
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
