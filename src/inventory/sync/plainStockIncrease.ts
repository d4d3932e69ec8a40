/*
 * Recognises an edit that just moves loose unit counts, and replays it on a product whose stock
 * may have moved since. The predicate compares the baseline with the patch, while the rebase also
 * looks at the current product and then moves its stock by the difference between the two.
 * Anything that doesn't fit that picture ends in a stock edit conflict.
 */
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { moveStock, sumStock } from "../../goods/stock/availableStock";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { isStockedByComponents } from "../../goods/stock/stockLots";
import { hasSameCodes } from "./mergedCodes";
import { getStockIncrease, getVariantIncreases, haveSameVariants, sumIncreases } from "./stockIncrease";

/** Returns whether a patch only adds units without a lot or a code, as in a restaurant, or takes such units back. */
export function isPlainStockIncreasePatch(baseline: InventoryProduct, patch: ProductPatch): boolean {
  // A patch without codes counts as leaving them alone. The increase may be negative, but not
  // zero.
  return (
    !patch.stockLots &&
    patch.stock !== undefined &&
    getStockIncrease(baseline, patch) !== 0 &&
    hasSameCodes(baseline.barcodes, patch.barcodes ?? baseline.barcodes) &&
    !isStockedByComponents(baseline)
  );
}

export function rebasePlainStockIncrease(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
): ProductPatch {
  const isPossible =
    isPlainStockIncreasePatch(baseline, patch) &&
    !isStockedByComponents(current) &&
    haveSameVariants(current, baseline) &&
    haveSameVariants(baseline, patch);
  if (!isPossible) raiseStockEditConflict();
  const { stockAuditRevision, updatedAt } = patch;
  const increase = getStockIncrease(baseline, patch);
  // With 10 units in the baseline, 13 in the patch and 7 left now, the increase of 3 is moved onto
  // the 7.
  if (getSelectableVariants(current).length === 0) {
    return { stockAuditRevision, updatedAt, stock: moveStock(current, increase) };
  }

  const increases = getVariantIncreases(baseline, patch);
  const editedVariants = getSelectableVariants(patch);
  // Each variant has to move in the direction of the total, and together they must add up to it. A
  // total of +2 made of +3 and -1 is refused.
  const isPlain =
    getSelectableVariants(baseline).every((variant, place) =>
      hasSameCodes(variant.barcodes, editedVariants[place]?.barcodes),
    ) &&
    [...increases.values()].every((added) => added === 0 || added > 0 === increase > 0) &&
    sumIncreases(increases) === increase;
  if (!isPlain) raiseStockEditConflict();
  const variants = current.variants?.map((variant) => {
    const added = increases.get(getVariantKey(variant));
    return added ? { ...variant, stock: moveStock(variant, added) } : variant;
  });
  // The total comes from the merged variants, so it can't drift from them.
  return { stockAuditRevision, updatedAt, variants, stock: sumStock(getSelectableVariants({ variants })) };
}
