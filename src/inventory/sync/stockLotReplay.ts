/*
 * Recognises an operation by trial: it is carried out again on the baseline, and the outcome is
 * compared with the patch. The replay then looks up the same lot in the current product and
 * compares how it came in and what is left of it. If the cloud already shows the result, only the
 * revision fields are returned. If the lot has changed in another way, an error is thrown.
 * Otherwise the operation is computed anew from the current product, so that sales made since stay
 * counted.
 */
import { hasSameContent } from "../../core/rules/fingerprint";
import { toText } from "../../core/rules/text";
import type { CodedUnits } from "../../goods/model/productCodeEntries";
import type { InventoryProduct, ProductPatch, ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { listReceivedStockLots, type ReceivedStockLot } from "../../goods/stock/stockLotBreakdown";
import { deleteStockLot, editStockLot, type StockLotValues } from "../../goods/stock/stockLotEdits";
import { getStockLotScopes, isStockedByComponents } from "../../goods/stock/stockLots";
import { takeBackReceivedCodes } from "./mergedCodes";

/*
 * When a lot is corrected or deleted on the device, the cloud receives a patch. These functions find out from the patch
 * what was done, and do the same to the cloud's product, of which units may have been sold since.
 */

export function isStockLotDeletionPatch(baseline: InventoryProduct, patch: ProductPatch): boolean {
  return findDeletedEntry(baseline, patch) !== undefined;
}

export function rebaseStockLotDeletion(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
): ProductPatch {
  const deleted = findDeletedEntry(baseline, patch);
  // A patch that isn't recognised as a deletion is refused here too, so the caller needn't have
  // asked `isStockLotDeletionPatch` first.
  if (!deleted || isStockedByComponents(current)) return raiseStockEditConflict();
  const entry = findSameLot(current, deleted);
  // The lot is gone, so the deletion counts as done. Going on would take its units from the stock
  // a second time.
  if (!entry) return readRevision(patch);
  if (!isSameIntake(entry, deleted)) raiseStockEditConflict();
  // This has an error of its own, because it isn't a conflict: the deletion fits once the cloud
  // has counted the sale too.
  if (hasUnsentSale(entry, deleted)) throw new Error("inventory-previous-sale-pending");
  const { barcode, barcodes, ...restored } = takeBackIntake(current, baseline, patch, entry);
  // Codes are only part of the result if the patch has a list of them, even an empty one.
  // Otherwise the product's codes stay out of it.
  const codes = patch.barcodes && { barcode, barcodes };
  return { ...codes, ...deleteStockLot({ ...restored, barcode, barcodes }, entry), ...readRevision(patch) };
}

/**
 * Takes back the codes and the price that came with a lot. The price is only taken back while it still is the lot's,
 * since `deleteStockLot` continues with the price of the next lot if there is one.
 */
function takeBackIntake(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
  { variantId, cost, price }: ReceivedStockLot,
): InventoryProduct {
  // The scope is the product itself or one variant, whichever the lot belongs to. Both cost and
  // price have to match, or someone has set another price since.
  const scope = getStockLotScopes(current).find((candidate) => candidate.variantId === variantId);
  const isPriceOfLot = scope?.cost === cost && scope.price === price;
  if (!variantId) {
    const pricing = isPriceOfLot && { cost: patch.cost, price: patch.price };
    return { ...current, ...(patch.barcodes && takeBackCodes(current, baseline, patch)), ...pricing };
  }
  const find = (product: ProductPatch) => product.variants?.find((variant) => getVariantKey(variant) === variantId);
  const [before, after] = [find(baseline), find(patch)];
  // A variant that is missing before or after the deletion gives nothing to compare, so its codes
  // and price stay.
  if (!before || !after) return current;
  const pricing = isPriceOfLot && pickPricing(after);
  const variants = current.variants?.map((variant) =>
    getVariantKey(variant) === variantId
      ? { ...variant, ...takeBackCodes(variant, before, after), ...pricing }
      : variant,
  );
  return { ...current, variants };
}

function takeBackCodes(current: CodedUnits, baseline: CodedUnits, restored: CodedUnits) {
  // The first code goes back only if it is still the baseline's. With "A" in the baseline, a
  // current "A" is replaced by the patch's code, while a current "C" stays.
  const isFirstCode = toText(current.barcode) === toText(baseline.barcode);
  return {
    barcode: toText(isFirstCode ? restored.barcode : current.barcode),
    barcodes: [...takeBackReceivedCodes(current, baseline, restored)],
  };
}

/**
 * Leaves out the rest of the variant, above all its stock, which is the device's count and would
 * overwrite the cloud's.
 */
function pickPricing({ hasDifferentCost, cost, price }: ProductVariant) {
  return { hasDifferentCost, cost, price };
}

export function isStockLotEditPatch(baseline: InventoryProduct, patch: ProductPatch): boolean {
  return findStockLotEditInPatch(baseline, patch) !== undefined;
}

export function rebaseStockLotEdit(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
): ProductPatch {
  const edit = findStockLotEditInPatch(baseline, patch);
  const entry = edit && findSameLot(current, edit.entry);
  // Unlike in a deletion, a lot missing from the cloud is a conflict here, because there is
  // nothing left to correct.
  if (!entry || isStockedByComponents(current)) return raiseStockEditConflict();
  // The lot already has the new amounts, so the correction has arrived before. This has to come
  // before the next check, which would refuse such a lot for differing from the baseline.
  if (hasSameAmounts(entry, edit.values) && entry.createdAt === edit.entry.createdAt) return readRevision(patch);
  if (!isSameIntake(entry, edit.entry) || hasUnsentSale(entry, edit.entry)) raiseStockEditConflict();
  return { ...editStockLot(current, entry, edit.values), ...readRevision(patch) };
}

function findDeletedEntry(baseline: InventoryProduct, patch: ProductPatch): ReceivedStockLot | undefined {
  if (!patch.stockLots) return undefined;
  const idsBefore = listLotIds(baseline);
  const idsAfter = listLotIds(patch);
  const [deletedId, ...others] = idsBefore.filter((id) => !idsAfter.includes(id));
  // Exactly one lot may be gone and none may be new. From lots a and b, a patch with a alone
  // passes, while one with a and c fails on its length.
  if (others.length > 0 || idsAfter.length !== idsBefore.length - 1) return undefined;
  const entry = listReceivedStockLots(baseline).find(({ id }) => id === deletedId);
  // The baseline also stands in for the current product here, which repeats the deletion as the
  // device did it, including the return of codes and price.
  const result = entry && attempt(() => deleteStockLot(takeBackIntake(baseline, baseline, patch, entry), entry));
  const isDeletion = result && hasSameContent(describeStock(baseline, result), describeStock(baseline, patch));
  return isDeletion ? entry : undefined;
}

function describeStock(baseline: InventoryProduct, patch: ProductPatch): unknown[] {
  // A patch without variants leaves them as they were, so the baseline's are used then.
  const variants = getSelectableVariants({ ...baseline, ...patch });
  return [patch.stock, listLotIds(patch), variants.map((variant) => [getVariantKey(variant), variant.stock])];
}

interface StockLotEdit {
  entry: ReceivedStockLot;
  values: StockLotValues;
}

function findStockLotEditInPatch(baseline: InventoryProduct, patch: ProductPatch): StockLotEdit | undefined {
  // A correction neither adds nor removes lots.
  if (!patch.stockLots?.length || !hasSameContent(listLotIds(baseline), listLotIds(patch))) return undefined;
  for (const entry of listReceivedStockLots(baseline)) {
    const lot = patch.stockLots.find(
      ({ id, variantId }) => toText(id).trim() === entry.id && toText(variantId).trim() === entry.variantId,
    );
    // Lots with unchanged amounts are passed over. Only a lot whose quantity, cost or price
    // differs can be the corrected one.
    if (!lot || hasSameAmounts(entry, lot)) continue;
    const { quantity, cost, price } = lot;
    const values = { quantity, cost, price };
    const result = attempt(() => editStockLot(baseline, entry, values));
    // Only the fields that the correction sets are compared, so the patch may have others, such as
    // its revision.
    const isEdit =
      result && Object.entries(result).every(([name, value]) => hasSameContent(value, Reflect.get(patch, name)));
    if (isEdit) return { entry, values };
  }
  return undefined;
}

/** Returns undefined if the product doesn't allow the change. Then the patch came about in another way. */
function attempt(change: () => ProductPatch): ProductPatch | undefined {
  try {
    return change();
  } catch {
    return undefined;
  }
}

function listLotIds({ stockLots = [] }: ProductPatch): string[] {
  return stockLots.map(({ id }) => toText(id).trim());
}

function findSameLot(product: InventoryProduct, lot: ReceivedStockLot): ReceivedStockLot | undefined {
  return listReceivedStockLots(product).find(({ id, variantId }) => id === lot.id && variantId === lot.variantId);
}

/**
 * Leaves out the remaining units, which sales change without anyone having touched the lot.
 */
function hasSameAmounts(lot: ReceivedStockLot, { quantity, cost, price }: StockLotValues): boolean {
  return lot.quantity === quantity && lot.cost === cost && lot.price === price;
}

function isSameIntake(lot: ReceivedStockLot, other: ReceivedStockLot): boolean {
  return hasSameAmounts(lot, other) && lot.createdAt === other.createdAt;
}

/** Returns whether the device had counted a sale that the cloud doesn't know yet. */
function hasUnsentSale(inCloud: ReceivedStockLot, onDevice: ReceivedStockLot): boolean {
  // With 6 units in the cloud and 4 on the device, 2 are sold but not yet reported. Fewer units in
  // the cloud only mean that others have sold some, which is no obstacle.
  return roundStock(inCloud.remaining - onDevice.remaining) > 0;
}

function readRevision({ stockAuditRevision, updatedAt }: ProductPatch): ProductPatch {
  return { stockAuditRevision, updatedAt };
}
