import { hasSameContent } from "../../core/rules/fingerprint";
import { readCodeEntry } from "../../core/rules/productCodes";
import { asArray } from "../../core/rules/text";
import { type CodedUnits, listStoredCodeEntries } from "../../goods/model/productCodeEntries";
import type { ProductCodeEntry } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";

type Codes = readonly ProductCodeEntry[] | undefined;

/** Adds the units of a receipt to their codes, on top of the units that sales have left there since. */
export function mergeReceivedCodes(
  current: CodedUnits,
  baseline: CodedUnits = {},
  received: Codes = [],
): ProductCodeEntry[] {
  if (received.length === 0) return [...(current.barcodes ?? [])];
  const entriesBefore = listStoredCodeEntries(baseline);
  // The receipt may have given the product its first code. None of the older units has it.
  const entriesNow = listStoredCodeEntries({ ...current, barcode: baseline.barcode });
  const before = indexCodes(entriesBefore);
  const after = indexCodes(received);
  if ([...before.keys()].some((code) => !after.has(code))) {
    return hasSameCodes(entriesNow, entriesBefore) ? [...received] : raiseStockEditConflict("ING-04");
  }
  const merged = indexCodes(entriesNow);
  for (const [code, entry] of after) {
    const increase = roundStock(countUnits(entry) - countUnits(before.get(code)));
    if (!code || increase < 0) raiseStockEditConflict("ING-05");
    if (increase === 0) continue;
    const existing = merged.get(code);
    merged.set(code, { ...existing, ...entry, quantity: roundStock(countUnits(existing) + increase) });
  }
  return [...merged.values()];
}

/**
 * Returns the codes after a receipt was taken back. `restored` is the product before the receipt, `baseline` after it.
 */
export function takeBackReceivedCodes(
  current: CodedUnits,
  baseline: CodedUnits,
  restored: CodedUnits,
): readonly ProductCodeEntry[] {
  const { barcodes = [] } = current;
  if (hasSameCodes(barcodes, baseline.barcodes)) return restored.barcodes ?? [];
  const before = indexCodes(baseline.barcodes);
  const after = indexCodes(listStoredCodeEntries(restored));
  return barcodes.flatMap((entry) => {
    const { code, quantity } = readCodeEntry(entry);
    const received = roundStock(countUnits(before.get(code)) - countUnits(after.get(code)));
    if (received <= 0) return [entry];
    const left = Math.max(0, roundStock(quantity - received));
    return left > 0 || after.has(code) ? [{ ...entry, quantity: left }] : [];
  });
}

/**
 * Compares only what codes mean. A sale on this device fills in fields that older entries lack, but the same sale in
 * the cloud doesn't.
 */
export function hasSameCodes(codes: unknown, other: unknown): boolean {
  const read = (entries: unknown) => (asArray(entries) as ProductCodeEntry[]).map(readCodeEntry);
  return hasSameContent(read(codes), read(other));
}

/** Returns whether all earlier codes are still there, each with at least as many units. */
export function keepsAllCodes(baseline: Codes, edited: Codes): boolean {
  const after = indexCodes(edited);
  return [...indexCodes(baseline)].every(([code, entry]) => {
    const kept = after.get(code);
    return kept !== undefined && countUnits(kept) >= countUnits(entry);
  });
}

function indexCodes(entries: Codes = []): Map<string, ProductCodeEntry> {
  return new Map(entries.map((entry) => [readCodeEntry(entry).code, entry]));
}

function countUnits(entry: ProductCodeEntry | undefined): number {
  return entry ? readCodeEntry(entry).quantity : 0;
}
