import { withinTolerance } from "../amounts";
import { isPossibleQuantity, parseDecimalQuantity, parseQuantityText } from "./lineText";

export interface LineAmounts {
  quantity: number | null;
  unitPrice: number | null;
  lineTotal: number | null;
  discount: number;
}

/** Returns the quantity times the price, less the discount. */
export function computeLineValue({ quantity, unitPrice, discount }: LineAmounts): number {
  return (quantity ?? 0) * (unitPrice ?? 0) - discount;
}

/** Returns true when quantity, price and discount give the total of the line. */
export function isConsistentLine(line: LineAmounts): boolean {
  return line.quantity !== null && line.unitPrice !== null && withinTolerance(computeLineValue(line), line.lineTotal);
}

/**
 * Reads a quantity whose separator is ambiguous: "1,250" can be 1250 or 1.25. The reading that comes closer to the
 * line's own total is used.
 */
export function chooseQuantity(text: string, withQuantity: (quantity: number | null) => LineAmounts): LineAmounts {
  const usual = withQuantity(parseQuantityText(text));
  const decimal = withQuantity(parseDecimalQuantity(text));
  return measureMistake(decimal) < measureMistake(usual) ? decimal : usual;
}

function measureMistake(line: LineAmounts): number {
  if (line.quantity === null || line.unitPrice === null || line.lineTotal === null) return Number.POSITIVE_INFINITY;
  return Math.abs(computeLineValue(line) - line.lineTotal);
}

export interface ReadAmounts extends LineAmounts {
  /** True when the column held several numbers, so that the wrong one may have been read. */
  hasNoisyQuantity?: boolean;
}

/** Computes missing amounts and corrects a quantity that can't be right. */
export function reconcileLineAmounts({ hasNoisyQuantity = false, ...line }: ReadAmounts): LineAmounts {
  const quantity = mendQuantity(line, hasNoisyQuantity);
  const { unitPrice, lineTotal, discount } = line;
  if (!quantity || quantity <= 0) return { ...line, quantity };
  return {
    quantity,
    unitPrice: unitPrice ?? (lineTotal === null ? null : (lineTotal + discount) / quantity),
    lineTotal: lineTotal ?? (unitPrice === null ? null : unitPrice * quantity - discount),
    discount,
  };
}

function mendQuantity(line: LineAmounts, isNoisy: boolean): number | null {
  const { quantity, unitPrice, lineTotal, discount } = line;
  if (unitPrice === null || lineTotal === null || unitPrice <= 0) return quantity;
  const implied = Math.round(((lineTotal + discount) / unitPrice) * 10_000) / 10_000;
  if (!isPossibleQuantity(implied)) return quantity;
  if (quantity === null) return implied;
  return isNoisy && !isConsistentLine(line) && Math.abs(quantity - implied) >= 1 ? implied : quantity;
}
