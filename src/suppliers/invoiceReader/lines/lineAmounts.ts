import { withinTolerance } from "../amounts";
import { isPossibleQuantity, parseDecimalQuantity, parseQuantityText } from "./lineText";

export interface LineAmounts {
  quantity: number | null;
  unitPrice: number | null;
  lineTotal: number | null;
  discount: number;
}

/** Quantity times price, less the discount. */
export function computeLineValue({ quantity, unitPrice, discount }: LineAmounts): number {
  return (quantity ?? 0) * (unitPrice ?? 0) - discount;
}

/** Whether quantity, price and discount give the total that the line names. */
export function isConsistentLine(line: LineAmounts): boolean {
  return line.quantity !== null && line.unitPrice !== null && withinTolerance(computeLineValue(line), line.lineTotal);
}

/**
 * "1,250" is a thousand and a quarter to one printer, and a kilogram and a quarter to the next. The line's own total tells:
 * one of the two comes near it.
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
  /** Its column held more than one number, so that the wrong one may have been read. */
  hasNoisyQuantity?: boolean;
}

/** Works out what is missing, and mends a quantity that can't be right. */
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
