import { parseNonNegative } from "../../core/rules/cloudValues";
import { getAddonCost } from "../../inventory/model/productAddons";
import type { InventoryProduct, ProductAddon, ProductVariant, StockLot } from "../../inventory/model/productRecord";
import { priceVariant, settleStockLots } from "../../inventory/stock/stockLotPricing";
import {
  getStockLotScope,
  isStockedByComponents,
  listCostLayers,
  type StockLotScope,
} from "../../inventory/stock/stockLots";
import { isManualCartItem } from "../records/saleItems";
import { usesComponentStock } from "./componentRecipes";
import { findLineProduct, findLineSource, getSelectableVariants, roundStock, type StockLine } from "./lineMatching";
import { getLineStockQuantity } from "./productWeightPricing";
import type { StockPatch } from "./stockFields";

/**
 * Lets the lots of a product follow its stock down. Returned units go back into no lot. Where components are taken they
 * rest, as in the cloud: a variant that has units all the same sells them for its own price.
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

/** Nothing when the stock hasn't gone down. */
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

/** What each line's units cost the shop, by the lots that they come from. Lines of the same product take turns. */
export function applyLotCostsToLines<Line extends CostedLine>({
  items,
  activeInventory,
}: {
  items: readonly Line[];
  activeInventory: readonly InventoryProduct[];
}): Line[] {
  const layersByScope = new Map<string, ReturnType<typeof listCostLayers>>();
  return items.map((line) => {
    const product = isManualCartItem(line) ? undefined : findLineProduct(activeInventory, line).product;
    if (!product?.stockLots?.length || isStockedByComponents(product)) return line;
    const { variant, needsVariant } = findLineSource(product, line);
    const units = getLineStockQuantity(line);
    const quantity = parseNonNegative(line.quantity);
    if (needsVariant || usesComponentStock(product, line, variant) || units === 0 || quantity === 0) return line;

    const scope = getStockLotScope(product, variant);
    const key = `${product.id}\n${scope.variantId}`;
    // What is sold beyond the stock costs what the product does.
    const layers = layersByScope.get(key) ?? [
      ...listCostLayers(product.stockLots, scope),
      { units: Number.POSITIVE_INFINITY, unitCost: scope.cost },
    ];
    layersByScope.set(key, layers);
    const addonCost = (line.addonsSelected ?? []).reduce((total, addon) => total + getAddonCost(addon), 0);
    return { ...line, cost: roundStock(takeUnitsCost(layers, units) / quantity + addonCost) };
  });
}

/** Takes the units out of the layers, and gives what they cost together. */
function takeUnitsCost(layers: { units: number; unitCost: number }[], wanted: number): number {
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
