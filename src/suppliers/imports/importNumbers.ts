import { parseDecimalInput } from "../../core/rules/money";
import { roundTo } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";

/** What somebody types for an import comes as plain decimals: a box of "12.125" kg weighs twelve kilograms, not tons. */
export function parseImportNumber(value: unknown): number {
  if (typeof value === "number") return Number.isFinite(value) ? value : 0;
  return parseDecimalInput(value);
}

export function parseImportQuantity(value: unknown): number {
  return Math.max(0, parseImportNumber(value));
}

/** Prices in dollars: the last mark begins the decimals, however many others there are. */
export function parseImportDecimal(value: unknown): number {
  const isNegative = toText(value).trim().startsWith("-");
  return parseImportQuantity(typeof value === "number" || isNegative ? value : sanitizeImportDecimalInput(value));
}

/** For a field, while somebody types: digits and at most one mark. */
export function sanitizeImportDecimalInput(typed: unknown): string {
  const text = toText(typed).replace(/[^\d.,]/g, "");
  const markAt = Math.max(text.lastIndexOf(","), text.lastIndexOf("."));
  if (markAt < 0) return text;
  const [whole, decimals] = [text.slice(0, markAt), text.slice(markAt + 1)];
  return `${whole.replace(/[.,]/g, "") || "0"}${text[markAt]}${decimals}`;
}

/** Quantities, weights, rates and percentages. */
export const readQuantity = (value: unknown) => roundTo(parseImportQuantity(value), 2);
export const readDollars = (value: unknown) => roundTo(parseImportDecimal(value), 6);
export const readPesos = (value: unknown) => Math.round(parseImportQuantity(value));
