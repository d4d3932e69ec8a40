import { parseNonNegative } from "../../core/rules/cloudValues";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { getStockLotScopes, isStockedByComponents } from "../../goods/stock/stockLots";
import { keepsAllCodes } from "./mergedCodes";
import { keepOlderAmounts, listVariants, mergeProductFields, priceOpenLots } from "./productRebase";
import { getStockIncrease, getVariantIncreases, haveSameVariants, sumIncreases } from "./stockIncrease";
import { applyStockReceipt, findAppendedStockLot } from "./stockReceipt";

/**
 * Returns whether an edit in the product's editor also brought units in. `edited` is the product as the device saved
 * it, with the lot of the new units. `patch` has only what the form changed.
 */
export function isEditWithStockReceipt(
  baseline: InventoryProduct,
  patch: ProductPatch,
  edited: InventoryProduct,
): boolean {
  // A product that was made of components had no units of its own. Its first ones are counted, not added to others.
  if (isStockedByComponents(baseline) !== isStockedByComponents(edited)) return false;
  const lot = findAppendedStockLot(baseline, edited);
  if (!lot || patch.stockLots || !haveSameVariants(baseline, patch) || !keepsCodes(baseline, patch)) return false;
  const quantity = roundStock(parseNonNegative(lot.quantity));
  if (getStockIncrease(baseline, patch) !== quantity) return false;
  const increases = getVariantIncreases(baseline, patch);
  const isReceipt = sumIncreases(increases) === quantity && [...increases.values()].every((increase) => increase >= 0);
  return increases.size === 0 || isReceipt;
}

function keepsCodes(baseline: InventoryProduct, patch: ProductPatch): boolean {
  const holdersAfter = [patch, ...getSelectableVariants(patch)];
  return [baseline, ...getSelectableVariants(baseline)].every(({ barcodes }, place) =>
    keepsAllCodes(barcodes, holdersAfter[place]?.barcodes),
  );
}

/** Adds the new units to the current stock. Everything else is merged like in any other edit. */
export function rebaseEditWithStockReceipt(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
  edited: InventoryProduct,
): ProductPatch {
  if (!isEditWithStockReceipt(baseline, patch, edited)) raiseStockEditConflict();
  const fields = mergeProductFields(current, baseline, keepSoldUnits(current, baseline, patch));
  const next = { ...current, ...fields };
  const stockLots = priceOpenLots(
    current.stockLots ?? [],
    { current, baseline, next },
    listRaisedScopes(baseline, patch),
  );
  const receipt = applyStockReceipt({ ...next, stockLots }, baseline, { ...patch, stockLots: edited.stockLots });
  return { ...fields, ...receipt };
}

/**
 * Removes from the edit what it means for the new units alone: their number, and their cost and price while there are
 * others.
 */
function keepSoldUnits(current: InventoryProduct, baseline: InventoryProduct, patch: ProductPatch): ProductPatch {
  const raisedScopes = listRaisedScopes(baseline, patch);
  const edit = keepOlderAmounts(baseline, patch, raisedScopes);
  const repricedScopes = listRepricedScopes(current, baseline);
  const keptPrices = new Set([...raisedScopes].filter((scope) => repricedScopes.has(scope)));
  const variantsBefore = new Map(listVariants(baseline).map((variant) => [getVariantKey(variant), variant]));
  const variants = edit.variants?.map((variant) => {
    const key = getVariantKey(variant);
    const { stock, barcodes, hasDifferentCost, cost, price } = variantsBefore.get(key) ?? variant;
    return { ...variant, stock, barcodes, ...(keptPrices.has(key) && { hasDifferentCost, cost, price }) };
  });
  const { stock, barcodes, cost, price } = baseline;
  return { ...edit, ...(variants && { variants }), stock, barcodes, ...(keptPrices.has("") && { cost, price }) };
}

/**
 * Lists the variants whose cost or price has changed since the edit began. Sales lead to the next lot with its own
 * price, and returned units bring back the earlier price. It belongs to those units, whoever set it.
 */
function listRepricedScopes(current: InventoryProduct, baseline: InventoryProduct): ReadonlySet<string> {
  const scopesBefore = new Map(getStockLotScopes(baseline).map((scope) => [scope.variantId, scope]));
  const repriced = getStockLotScopes(current).filter(({ variantId, cost, price }) => {
    const before = scopesBefore.get(variantId);
    return cost !== before?.cost || price !== before.price;
  });
  return new Set(repriced.map(({ variantId }) => variantId));
}

function listRaisedScopes(baseline: InventoryProduct, patch: ProductPatch): ReadonlySet<string> {
  const increases = getVariantIncreases(baseline, patch);
  if (increases.size === 0) return new Set([""]);
  return new Set([...increases].filter(([, increase]) => increase > 0).map(([variantId]) => variantId));
}
