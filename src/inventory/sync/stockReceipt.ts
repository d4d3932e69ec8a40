/*
 * Works out what a patch with one new lot adds to its baseline, and adds just that to the current
 * product. The units go either to the variants or to the product itself, and on both ways they
 * have to add up to the lot's quantity. Afterwards the prices are settled over the older lots and
 * the new one together. Whatever doesn't fit raises a conflict with its own code, and then no
 * patch is returned.
 */
import { parseNonNegative } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { toText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch, ProductVariant, StockLot } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { moveStock, roundStock, sumStock } from "../../goods/stock/availableStock";
import { dropOldSoldLots } from "../../goods/stock/soldLots";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { reconcileStockLotPricing } from "../../goods/stock/stockLotPricing";
import { isStockedByComponents } from "../../goods/stock/stockLots";
import { mergeReceivedCodes } from "./mergedCodes";
import { getStockIncrease, getVariantIncreases, haveSameVariants, sumIncreases } from "./stockIncrease";

/** Finds the lot that a change adds after all others. Undefined if the change does anything else to the lots. */
export function findAppendedStockLot(baseline: ProductPatch, patch: ProductPatch): StockLot | undefined {
  const before = baseline.stockLots ?? [];
  // With one lot before and two now, the slice holds just the second. A further lot ends up in
  // `others` and rules the patch out.
  const [lot, ...others] = (patch.stockLots ?? []).slice(before.length);
  if (!lot || others.length > 0 || !keepsPriorLots(baseline, patch)) return undefined;
  const quantity = parseNonNegative(lot.quantity);
  // A lot that is empty or already partly sold isn't a plain receipt.
  const isWhole = quantity > 0 && parseNonNegative(lot.remaining) === quantity;
  return isWhole && toText(lot.id).trim() ? lot : undefined;
}

/**
 * Returns whether the earlier lots are unchanged as they came in. Their remaining units and prices may differ, since
 * sales and edits change them.
 */
export function keepsPriorLots(baseline: ProductPatch, patch: ProductPatch): boolean {
  const before = baseline.stockLots ?? [];
  // Cuts off the new lots. If an earlier one has been removed, the lists differ and the answer is
  // false.
  const after = (patch.stockLots ?? []).slice(0, before.length);
  const readIntake = ({ id, variantId, quantity, createdAt }: StockLot) => ({ id, variantId, quantity, createdAt });
  return hasSameContent(before.map(readIntake), after.map(readIntake));
}

/** Adds the units of a new lot to a product whose stock has changed since, instead of setting its stock. */
export function applyStockReceipt(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
): ProductPatch {
  if (isStockedByComponents(current) !== isStockedByComponents(baseline)) raiseStockEditConflict("ING-02");
  const lot = findAppendedStockLot(baseline, patch) ?? raiseStockEditConflict("ING-01");
  const lotsBefore = current.stockLots ?? [];
  // The product already has this lot, and adding it again would count its units twice.
  if (lotsBefore.some(({ id }) => id === lot.id)) raiseStockEditConflict("ING-03");

  // The current product decides which way is taken. If it has got variants that the baseline
  // lacks, `receiveVariants` refuses the patch.
  const received = getSelectableVariants(current).length
    ? receiveVariants(current, baseline, patch, roundStock(parseNonNegative(lot.quantity)))
    : receiveProduct(current, baseline, patch, roundStock(parseNonNegative(lot.quantity)));
  // The lot starts out waiting, and `reconcileStockLotPricing` decides from the increased stock
  // whether it sets the price already.
  const waitingLot: StockLot = { ...lot, status: "pending_price_activation", activatedAt: "" };
  const { stockLots = [], ...pricing } = reconcileStockLotPricing({
    ...current,
    ...received,
    stockLots: [...dropOldSoldLots(lotsBefore), waitingLot],
  });
  // An empty `activatedAt` counts as missing, hence `||` and not `??`.
  const activatedAt = lot.activatedAt || lot.createdAt || patch.updatedAt;
  const { stockAuditRevision, updatedAt } = patch;
  // The order matters: settled prices come after the received fields and win over them, and the
  // list of lots comes last.
  return {
    stockAuditRevision,
    updatedAt,
    ...received,
    ...pricing,
    stockLots: stockLots.map((stored) =>
      stored.id === lot.id && stored.status === "active_price" ? { ...stored, activatedAt } : stored,
    ),
  };
}

function receiveVariants(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
  quantity: number,
): ProductPatch {
  // All three products need the same variants. Otherwise an increase could belong to a variant
  // that the current product doesn't have.
  if (!haveSameVariants(current, baseline) || !haveSameVariants(baseline, patch)) raiseStockEditConflict("ING-06");
  const increases = getVariantIncreases(baseline, patch);
  // A loss in one variant could hide behind a gain in another: +6 and -1 pass the sum check for a
  // lot of 5.
  if ([...increases.values()].some((increase) => increase < 0)) raiseStockEditConflict("ING-07");
  const before = indexVariants(baseline);
  const after = indexVariants(patch);
  const variants = current.variants?.map((variant): ProductVariant => {
    const key = getVariantKey(variant);
    const increase = increases.get(key);
    // Variants that gain nothing stay exactly as the cloud has them, codes included.
    if (!increase) return variant;
    const received = after.get(key);
    const updatedAt = received?.updatedAt ?? variant.updatedAt;
    // Starts from the cloud's variant and changes only what came with the units. A first code is
    // filled in only where there is none yet.
    return {
      ...variant,
      stock: moveStock(variant, increase),
      barcodes: mergeReceivedCodes(variant, before.get(key), received?.barcodes),
      ...(!variant.barcode && received?.barcode && { barcode: received.barcode }),
      ...(updatedAt && { updatedAt }),
    };
  });
  if (sumIncreases(increases) !== quantity) raiseStockEditConflict("ING-08");
  // The total is summed from the new variant stocks, since the patch's total doesn't know of sales
  // made elsewhere.
  return { variants, stock: sumStock(getSelectableVariants({ variants })) };
}

function receiveProduct(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
  quantity: number,
): ProductPatch {
  const increase = getStockIncrease(baseline, patch);
  // For a lot of 5 on a stock of 10, the patch has to say 15.
  if (increase !== quantity) raiseStockEditConflict("ING-09");
  return {
    stock: moveStock(current, increase),
    barcodes: mergeReceivedCodes(current, baseline, patch.barcodes),
    ...receiveMainCode(current, baseline, patch),
  };
}

/** Sets the product's first code, which it gets together with the units that carry it. */
function receiveMainCode(current: ProductPatch, baseline: ProductPatch, patch: ProductPatch): ProductPatch {
  const read = ({ barcode }: ProductPatch) => toText(barcode).trim();
  const code = read(patch);
  // There is nothing to set if the patch has no code, hasn't changed it, or the product already
  // has the same one.
  if (!code || code === read(baseline) || code === read(current)) return {};
  // A product that has been given another first code meanwhile keeps it, and the patch is refused.
  return read(current) === read(baseline) ? { barcode: code } : raiseStockEditConflict("ING-10");
}

function indexVariants(product: ProductPatch): Map<string, ProductVariant> {
  return new Map(getSelectableVariants(product).map((variant) => [getVariantKey(variant), variant]));
}
