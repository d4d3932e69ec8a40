import { hasSameContent } from "../../core/rules/fingerprint";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import type {
  ComponentItem,
  InventoryProduct,
  ProductPatch,
  ProductVariant,
  StockLot,
} from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { sumStock } from "../../goods/stock/availableStock";
import { getComponentItemKey, readComponentStock } from "../../goods/stock/componentStock";
import { buildEditorStockLots, type EditOrigin } from "../../goods/stock/newStockLots";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { reconcileStockLotPricing } from "../../goods/stock/stockLotPricing";
import {
  deriveStockLotRemainders,
  findActiveLot,
  getStockLotScopes,
  isStockedByComponents,
} from "../../goods/stock/stockLots";
import { mergeEditedFields, mergeEditedItems } from "./editedFields";

/**
 * What an edit sets on a product that has changed since it was opened (`baseline`): sales elsewhere have taken stock, or
 * another device has set prices. What the edit left alone stays as it is now. What both changed is refused.
 */
export function rebaseInventoryProductPatch(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
  origin: EditOrigin,
): ProductPatch {
  const merged = mergeProductFields(current, baseline, patch);
  if (patch.stockLots) {
    return hasSameContent(current.stockLots, baseline.stockLots) ? merged : raiseStockEditConflict();
  }
  const next = { ...current, ...merged };
  if (isStockedByComponents(next)) return merged;

  const { stockLots, raisedScopes } = buildEditorStockLots(current, next, origin);
  if (stockLots.length === 0) return merged;
  const pricedLots = priceOpenLots(stockLots, current, next, raisedScopes);
  const stocks = (product: InventoryProduct) =>
    getStockLotScopes(product).map(({ variantId, stock }) => [variantId, stock]);
  return hasSameContent(stocks(current), stocks(next))
    ? { ...merged, stockLots: pricedLots }
    : { ...merged, ...reconcileStockLotPricing({ ...next, stockLots: pricedLots }) };
}

/** Without the lots. The stock of a product with parts is the sum of theirs, so nobody edits it. */
export function mergeProductFields(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
): ProductPatch {
  const { variants, componentItems, ...ownPatch } = patch;
  const isGroup = isComponentGroupItem({ ...current, ...patch });
  const parts: ProductPatch = {};
  if (variants) {
    parts.variants = mergeEditedItems(getVariantKey, listVariants(current), listVariants(baseline), variants);
    const selectable = getSelectableVariants(parts);
    if (selectable.length > 0) parts.stock = sumStock(selectable);
  }
  if (componentItems) {
    parts.componentItems = mergeEditedItems(
      getComponentItemKey,
      listComponentItems(current),
      listComponentItems(baseline),
      componentItems,
    );
    if (isGroup) parts.stock = sumStock(parts.componentItems);
  }
  const { stock, ...withoutStock } = ownPatch;
  const fields = parts.stock === undefined ? ownPatch : withoutStock;
  return { ...mergeEditedFields(current, baseline, fields), ...parts };
}

/**
 * Only some devices still hold the old placeholder for "no variants". And where the product's amounts apply, some copies
 * repeat them: they aren't the variant's own.
 */
export function listVariants(product: InventoryProduct): ProductVariant[] {
  return getSelectableVariants(product).map((variant) =>
    variant.hasDifferentCost === false ? { ...variant, cost: "", price: "" } : variant,
  );
}

/** Old records hold the stock under other names. */
function listComponentItems({ componentItems = [] }: InventoryProduct): ComponentItem[] {
  return componentItems.map((item) => ({ ...item, stock: readComponentStock(item) }));
}

/**
 * The next sale sets cost and price to those of the lot that it sells from: edited ones have to reach that lot. The price
 * also reaches lots that wait with the one that was replaced, or the product would fall back to it when their turn comes.
 * Where the edit raises the stock, both are meant for the new units alone.
 */
export function priceOpenLots(
  stockLots: readonly StockLot[],
  current: InventoryProduct,
  next: InventoryProduct,
  raisedScopes: ReadonlySet<string>,
): StockLot[] {
  const scopesBefore = new Map(getStockLotScopes(current).map((scope) => [scope.variantId, scope]));
  const edits = new Map<StockLot, Partial<StockLot>>();
  for (const scope of getStockLotScopes(next)) {
    const before = scopesBefore.get(scope.variantId);
    if (!before || raisedScopes.has(scope.variantId)) continue;
    const { cost, price } = scope;
    const remainders = deriveStockLotRemainders(stockLots, scope);
    const activeLot = findActiveLot(remainders, scope);
    for (const [lot, units] of remainders) {
      const isActive = lot === activeLot;
      const isPriced = isActive || (units > 0 && lot.price === before.price);
      edits.set(lot, {
        ...(isActive && cost !== before.cost && { cost, ...("unitCost" in lot && { unitCost: cost }) }),
        ...(isPriced && price !== before.price && { price }),
      });
    }
  }
  return stockLots.map((lot) => ({ ...lot, ...edits.get(lot) }));
}
