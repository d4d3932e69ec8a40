import { parseNonNegative } from "../../core/rules/cloudValues";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { getStockLotScopes, isStockedByComponents } from "../../goods/stock/stockLots";
import { keepsAllCodes } from "./mergedCodes";
import { listVariants, mergeProductFields, priceOpenLots } from "./productRebase";
import { getStockIncrease, getVariantIncreases, haveSameVariants, sumIncreases } from "./stockIncrease";
import { applyStockReceipt, findAppendedStockLot } from "./stockReceipt";

/**
 * Whether an edit in the product's editor also brought units in. `edited` is the product as the device saved it, with the
 * lot that they came in; the patch holds only what the form did.
 */
export function isEditWithStockReceipt(
  baseline: InventoryProduct,
  patch: ProductPatch,
  edited: InventoryProduct,
): boolean {
  // The first units of what was made of components are counted, and added to none.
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

/** The units are added to today's stock; everything else is an edit like any other. */
export function rebaseEditWithStockReceipt(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
  edited: InventoryProduct,
): ProductPatch {
  if (!isEditWithStockReceipt(baseline, patch, edited)) raiseStockEditConflict();
  const fields = mergeProductFields(current, baseline, keepSoldUnits(current, baseline, patch));
  const next = { ...current, ...fields };
  const stockLots = priceOpenLots(current.stockLots ?? [], current, next, listRaisedScopes(baseline, patch));
  const receipt = applyStockReceipt({ ...next, stockLots }, baseline, { ...patch, stockLots: edited.stockLots });
  return { ...fields, ...receipt };
}

/** The edit without what it means for the new units alone: their number, and also their price where the others got another. */
function keepSoldUnits(current: InventoryProduct, baseline: InventoryProduct, patch: ProductPatch): ProductPatch {
  const repricedScopes = listRepricedScopes(current, baseline);
  const keptPrices = new Set([...listRaisedScopes(baseline, patch)].filter((scope) => repricedScopes.has(scope)));
  const variantsBefore = new Map(listVariants(baseline).map((variant) => [getVariantKey(variant), variant]));
  const variants = patch.variants?.map((variant) => {
    const key = getVariantKey(variant);
    const { stock, barcodes, hasDifferentCost, cost, price } = variantsBefore.get(key) ?? variant;
    return { ...variant, stock, barcodes, ...(keptPrices.has(key) && { hasDifferentCost, cost, price }) };
  });
  const { stock, barcodes, cost, price } = baseline;
  return { ...patch, ...(variants && { variants }), stock, barcodes, ...(keptPrices.has("") && { cost, price }) };
}

/** Sales bring the next lot with its price, and units that come back keep the one before: it is theirs, whoever set it. */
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
