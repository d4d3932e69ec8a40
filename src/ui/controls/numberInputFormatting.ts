import { parseMoneyInput } from "../../core/rules/money";
import { toText } from "../../core/rules/text";

/**
 * A typed number has three forms: the value that the caller keeps ("1234.5"), the text to read ("1.234,5") and the text
 * to edit ("1234,5").
 */
export interface NumberOptions {
  allowDecimal?: boolean;
  allowNegative?: boolean;
}

/** The last comma or point marks the decimals; any earlier one groups thousands. */
export function normalizeDecimalInputText(given: unknown, { allowNegative = false }: NumberOptions = {}): string {
  const text = (typeof given === "number" ? writeNumber(given) : toText(given)).trim();
  const sign = allowNegative && text.startsWith("-") ? "-" : "";
  const digits = text.replaceAll("-", "");
  if (!digits) return sign;
  const markAt = Math.max(digits.lastIndexOf(","), digits.lastIndexOf("."));
  const whole = digits.slice(0, markAt < 0 ? undefined : markAt).replace(/\D/g, "");
  const decimals = markAt < 0 ? "" : `.${digits.slice(markAt + 1).replace(/\D/g, "")}`;
  return sign + (whole.replace(/^0+(?=\d)/, "") || "0") + decimals;
}

/** What the caller receives. */
export function normalizeQuorviNumberInputValue(given: unknown, options: NumberOptions = {}): string {
  if (options.allowDecimal) return normalizeDecimalInputText(given, options);
  const text = toText(given);
  if (!text || (text === "-" && options.allowNegative)) return text;
  // A number is a number; only a text can be written in one way or the other.
  const number = Math.round(typeof given === "number" ? given : parseMoneyInput(text));
  return writeNumber(options.allowNegative ? number : Math.max(0, number));
}

/** Drops what can't be part of the number. */
export function sanitizeEditableNumberText(raw: string, { allowDecimal, allowNegative }: NumberOptions = {}): string {
  const sign = allowNegative && raw.trim().startsWith("-") ? "-" : "";
  if (!allowDecimal) return sign + raw.replace(/\D/g, "");
  const text = raw.replace(/[^\d.,]/g, "");
  const markAt = text.search(/[.,]/);
  return sign + (markAt < 0 ? text : text.slice(0, markAt + 1) + text.slice(markAt + 1).replace(/[.,]/g, ""));
}

/** With both separators the last one marks the decimals; one that is repeated groups thousands. */
export function readPastedNumber(pasted: string, options: NumberOptions = {}): string {
  const text = pasted.replace(/[^\d.,-]/g, "").replace(/(?!^)-/g, "");
  const separators = text.match(/[.,]/g) ?? [];
  const hasBoth = new Set(separators).size === 2;
  const isGrouped = separators.length > 1 && !hasBoth;
  if (isGrouped) return normalizeQuorviNumberInputValue(text.replace(/[.,]/g, ""), options);
  const value = hasBoth && !options.allowDecimal ? Number(normalizeDecimalInputText(text, options)) : text;
  return normalizeQuorviNumberInputValue(value, options);
}

/** What a person reads. */
export function formatQuorviNumberInputValue(given: unknown, options: NumberOptions = {}): string {
  const [whole = "", decimals] = normalizeQuorviNumberInputValue(given, options).split(".");
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ".");
  return decimals === undefined ? grouped : `${grouped},${decimals}`;
}

/** What a person edits: grouping in whole numbers only, since decimals may still be coming. */
export function formatEditableDraftValue(given: unknown, options: NumberOptions = {}): string {
  if (!options.allowDecimal) return formatQuorviNumberInputValue(given, options);
  return normalizeDecimalInputText(given, options).replace(".", ",");
}

/** The caret keeps its digit when the grouping around it moves: places are counted in digits, not in characters. */
export function countCaretTokens(text: string, caret: number, options: NumberOptions = {}): number {
  return listTokens(text.slice(0, caret), options).length;
}

export function getCaretFromTokenCount(text: string, count: number, options: NumberOptions = {}): number {
  // Behind the sign: a digit before it would take it away.
  if (count <= 0) return text.startsWith("-") ? 1 : 0;
  const token = listTokens(text, options)[count - 1];
  return token ? token.index + 1 : text.length;
}

function listTokens(text: string, { allowDecimal }: NumberOptions): RegExpExecArray[] {
  return [...text.matchAll(allowDecimal ? /[\d.,]/g : /\d/g)];
}

const plainStyle = new Intl.NumberFormat("en", {
  useGrouping: false,
  maximumFractionDigits: 20,
  signDisplay: "negative",
});

/** All its digits: what a subtraction leaves, such as 5e-17, must not be read as 5. */
function writeNumber(number: number): string {
  return Number.isFinite(number) ? plainStyle.format(number) : "";
}
