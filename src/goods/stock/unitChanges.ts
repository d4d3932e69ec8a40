import { parseNonNegative } from "../../core/rules/cloudValues";
import { type BarcodeEntry, getProductBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import type { ProductCodeEntry } from "../model/productRecord";
import { roundStock } from "./availableStock";

/** A product or a variant, as far as it holds units. */
interface UnitHolder {
  stock?: number;
  barcodes?: ProductCodeEntry[];
}

/** What a plan has returned to and taken from one place so far. */
export interface UnitChange {
  uncoded: number;
  codes: Map<string, number>;
}

export function createUnitChange(): UnitChange {
  return { uncoded: 0, codes: new Map() };
}

export function getTotalChange({ uncoded, codes }: UnitChange): number {
  return [...codes.values()].reduce((total, change) => total + change, uncoded);
}

export function countUnitsOfCode({ code, quantity }: ProductCodeEntry, { codes }: UnitChange): number {
  return Math.max(0, quantity + (codes.get(code) ?? 0));
}

export function changeCode({ codes }: UnitChange, code: string, amount: number): void {
  codes.set(code, (codes.get(code) ?? 0) + amount);
}

/**
 * Takes units that nobody chose a code for. A product gives those without a code first; a variant gives its coded ones
 * first, but before them what the same plan returned: an edit that changes no line must change no stock.
 */
export function takeUnits(holder: UnitHolder, change: UnitChange, amount: number, isVariant: boolean): void {
  const entries = getProductBarcodeEntries(holder);
  const storedUncoded = isVariant ? 0 : parseNonNegative(holder.stock) - sumQuantities(entries);
  const uncodedFirst = Math.min(amount, Math.max(0, storedUncoded + change.uncoded));
  let missing = amount - uncodedFirst;
  for (const entry of entries) {
    const taken = Math.min(missing, countUnitsOfCode(entry, change));
    if (taken > 0) changeCode(change, entry.code, -taken);
    missing -= taken;
  }
  change.uncoded -= uncodedFirst + missing;
}

/** The figures that a holder ends up with. Codes that are switched off stay as they were, behind the others. */
export function applyUnitChange(
  holder: UnitHolder,
  change: UnitChange,
  storedStock = parseNonNegative(holder.stock),
): { stock: number; barcodes: ProductCodeEntry[] } {
  const before = getProductBarcodeEntries(holder);
  const after: BarcodeEntry[] = before.map((entry) => ({
    ...entry,
    quantity: roundStock(countUnitsOfCode(entry, change)),
  }));
  const stock = storedStock + change.uncoded + sumQuantities(after) - sumQuantities(before);
  const hidden = (holder.barcodes ?? []).filter((entry) => entry.active === false);
  return { stock: Math.max(0, roundStock(stock)), barcodes: [...after, ...hidden] };
}
