import { toNullableNumber } from "./draftLine";
import { collapseOcrText } from "./textPage";

/** The difference in pesos that the rounding on printed invoices can cause. */
const ROUNDING_TOLERANCE = 2;

const CURRENCY_MARKS = /COP|COL\$|US\$|USD|EUR|[$€]/gi;

/** Reads an amount with the separators of any country: "$ 1.234,56" and "1,234.56" give the same number. */
export function parseInvoiceAmount(text: unknown): number | null {
  const written = collapseOcrText(text, 80)
    .replace(CURRENCY_MARKS, "")
    .replace(/[^\d.,-]/g, "")
    .replace(/(?!^)-/g, "");
  if (!/\d/.test(written)) return null;
  const decimals = hasDecimals(written) ? written.slice(findLastSeparator(written) + 1) : "";
  const whole = written.slice(0, decimals ? -decimals.length : undefined).replace(/[.,]/g, "");
  return Number(`${whole}.${decimals}`);
}

function hasDecimals(written: string): boolean {
  const last = findLastSeparator(written);
  if (last < 0) return false;
  if (written.includes(".") && written.includes(",")) return true;
  const digits = written.length - last - 1;
  if (digits === 1 || digits === 2) return true;
  // Groups of thousands have three digits and don't follow a zero. So "1.0000" boxes are one, and "0,500" kg are half a
  // kilogram.
  const isOnlySeparator = findLastSeparator(written.slice(0, last)) < 0;
  return isOnlySeparator && (digits > 3 || /^-?0?[.,]/.test(written));
}

function findLastSeparator(written: string): number {
  return Math.max(written.lastIndexOf("."), written.lastIndexOf(","));
}

const PERCENTAGE = /-?(?<!\d)\d+(?:[.,]\d+)?\s*%/g;
const AMOUNT = /-?(?:\d{1,3}(?:[.,\s]\d{3})+|\d+)(?:[.,]\d{1,2})?/g;
/**
 * A blank may stand for a separator that was lost in reading, but not between two numbers that have their own
 * separators.
 */
const BLANK_BETWEEN_AMOUNTS = /(?<=[.,]\d{3})\s(?=\d{3}[.,])/;

/** Lists the amounts of a row in order, without its percentages. */
export function extractAmounts(text: string): number[] {
  const amounts = collapseOcrText(text, 2_000)
    .replace(PERCENTAGE, "")
    .replace(/(?<=\d)\s?([.,])\s?(?=\d)/g, "$1")
    .match(AMOUNT);
  return (amounts ?? [])
    .flatMap((amount) => amount.split(BLANK_BETWEEN_AMOUNTS))
    .map(parseInvoiceAmount)
    .filter((amount) => amount !== null);
}

export function lastAmount(text: string): number | null {
  return extractAmounts(text).at(-1) ?? null;
}

/** Returns true when two values that were read can be the same one. A missing value matches nothing. */
export function withinTolerance(first: unknown, second: unknown): boolean {
  const [one, other] = [toNullableNumber(first), toNullableNumber(second)];
  return one !== null && other !== null && Math.abs(one - other) <= ROUNDING_TOLERANCE;
}

/** The small addition is needed because 1.005 is stored slightly too low, and must still round to 1.01. */
export function roundToCents(value: number): number {
  return Math.round((value + Number.EPSILON) * 100) / 100;
}
