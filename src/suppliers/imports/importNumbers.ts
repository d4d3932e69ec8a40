import { parseDecimalInput } from "../../core/rules/money";
import { roundTo } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";

/**
 * Reads a number that somebody typed. Its mark begins the decimals: a box of "12.125" kg weighs twelve kilograms, not
 * twelve tons.
 */
export function parseImportNumber(value: unknown): number {
  if (typeof value === "number") return Number.isFinite(value) ? value : 0;
  return parseDecimalInput(value);
}

export function parseImportQuantity(value: unknown): number {
  return Math.max(0, parseImportNumber(value));
}

/** Reads a price in dollars. The last comma or point begins the decimals, and the ones before it are ignored. */
export function parseImportDecimal(value: unknown): number {
  const isNegative = toText(value).trim().startsWith("-");
  return parseImportQuantity(typeof value === "number" || isNegative ? value : sanitizeImportDecimalInput(value));
}

/** Cleans what is being typed in a field. Only digits and at most one comma or point remain. */
export function sanitizeImportDecimalInput(typed: unknown): string {
  const text = toText(typed).replace(/[^\d.,]/g, "");
  const markAt = Math.max(text.lastIndexOf(","), text.lastIndexOf("."));
  if (markAt < 0) return text;
  const [whole, decimals] = [text.slice(0, markAt), text.slice(markAt + 1)];
  return `${whole.replace(/[.,]/g, "") || "0"}${text[markAt]}${decimals}`;
}

/** Reads quantities, weights, rates and percentages. */
export const readQuantity = (value: unknown) => roundTo(parseImportQuantity(value), 2);
export const readDollars = (value: unknown) => roundTo(parseImportDecimal(value), 6);
export const readPesos = (value: unknown) => Math.round(parseImportQuantity(value));
