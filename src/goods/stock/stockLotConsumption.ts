import { parseNonNegative } from "../../core/rules/cloudValues";
import { getAddonCost } from "../model/productAddons";
import type { InventoryProduct, ProductAddon, ProductVariant, StockLot } from "../model/productRecord";
import { getSelectableVariants } from "../model/selectableVariants";
import { roundStock } from "./availableStock";
import { usesComponentStock } from "./componentRecipes";
import { findLineProduct, findLineSource, type StockLine } from "./lineMatching";
import { isManualCartItem } from "./manualLines";
import { countUntaken } from "./missingUnits";
import { getLineStockQuantity } from "./productWeightPricing";
import type { StockPatch } from "./stockFields";
import { priceVariant, settleStockLots } from "./stockLotPricing";
import {
  type CostLayer,
  getStockLotScope,
  isStockedByComponents,
  listCostLayers,
  type StockLotScope,
} from "./stockLots";

/**
 * Lets the lots of a product follow its stock down. Returned units go back into no lot. Where components are taken they
 * rest, as in the cloud.
 */
export function applyLotConsumption(product: InventoryProduct, after: StockPatch): StockPatch {
  if (!product.stockLots?.length || isStockedByComponents(product)) return after;
  const variants = getSelectableVariants(product);
  if (variants.length === 0) {
    const consumed = consumeStockLots(product.stockLots, getStockLotScope(product), after.stock);
    return consumed ? { ...after, stockLots: consumed.stockLots, ...consumed.pricing } : after;
  }
  let { stockLots } = product;
  const changed = after.variants?.map((variant, position): ProductVariant => {
    const consumed = consumeStockLots(stockLots, getStockLotScope(product, variants[position]), variant.stock);
    if (!consumed) return variant;
    stockLots = consumed.stockLots;
    return priceVariant(variant, consumed.pricing);
  });
  return { ...after, variants: changed, stockLots };
}

/** Undefined when the stock hasn't gone down. */
function consumeStockLots(lots: readonly StockLot[], before: StockLotScope, stock = before.stock) {
  if (stock >= before.stock) return undefined;
  const { stockLots, activeLot, pricing } = settleStockLots(lots, { ...before, stock });
  const activate = (lot: StockLot): StockLot =>
    lot === activeLot && !lot.activatedAt ? { ...lot, activatedAt: new Date().toISOString() } : lot;
  return { stockLots: stockLots.map(activate), pricing };
}

interface CostedLine extends StockLine {
  cost?: number;
  addonsSelected?: readonly ProductAddon[];
}

interface CostedLines<Line> {
  items: readonly Line[];
  activeInventory: readonly InventoryProduct[];
  /** The lines of a sale before it was changed: their units are sold again first, for what they cost then. */
  itemsToRestore?: readonly CostedLine[];
}

/** What each line's units cost the shop, by the lots that they come from. Lines of the same product take turns. */
export function applyLotCostsToLines<Line extends CostedLine>({
  items,
  activeInventory,
  itemsToRestore = [],
}: CostedLines<Line>): Line[] {
  const returned = itemsToRestore.flatMap((line) => {
    const found = findLotUnits(activeInventory, line);
    if (!found) return [];
    const unitCost = (((line.cost ?? 0) - found.addonCost) * found.quantity) / found.units;
    return [{ key: found.key, units: Math.max(0, found.units - countUntaken(line)), unitCost }];
  });
  const layersByScope = new Map<string, CostLayer[]>();
  return items.map((line) => {
    const found = findLotUnits(activeInventory, line);
    if (!found) return line;
    const { key, lots, scope, units, quantity, addonCost } = found;
    // Units sold beyond the stock cost what the product does.
    const layers = layersByScope.get(key) ?? [
      ...returned.filter((layer) => layer.key === key),
      ...listCostLayers(lots, scope),
      { units: Number.POSITIVE_INFINITY, unitCost: scope.cost },
    ];
    layersByScope.set(key, layers);
    return { ...line, cost: roundStock(takeUnitsCost(layers, units) / quantity + addonCost) };
  });
}

/** The units that a line takes from a product with lots. Undefined where the lots' cost doesn't count. */
function findLotUnits(activeInventory: readonly InventoryProduct[], line: CostedLine) {
  const product = isManualCartItem(line) ? undefined : findLineProduct(activeInventory, line).product;
  if (!product?.stockLots?.length || isStockedByComponents(product)) return undefined;
  const { variant, needsVariant } = findLineSource(product, line);
  const units = getLineStockQuantity(line);
  const quantity = parseNonNegative(line.quantity);
  if (needsVariant || usesComponentStock(product, line, variant) || units === 0 || quantity === 0) return undefined;
  const scope = getStockLotScope(product, variant);
  const addonCost = (line.addonsSelected ?? []).reduce((total, addon) => total + getAddonCost(addon), 0);
  return { key: `${product.id}\n${scope.variantId}`, lots: product.stockLots, scope, units, quantity, addonCost };
}

/** Takes the units out of the layers, and gives what they cost together. */
function takeUnitsCost(layers: CostLayer[], wanted: number): number {
  let missing = wanted;
  let cost = 0;
  for (const layer of layers) {
    const taken = Math.min(layer.units, missing);
    layer.units -= taken;
    missing -= taken;
    cost += taken * layer.unitCost;
  }
  return cost;
}
