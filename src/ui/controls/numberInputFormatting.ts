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

const wholeNumberStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 0, signDisplay: "negative" });

/** The last comma or point marks the decimals; any earlier one groups thousands. */
export function normalizeDecimalInputText(given: unknown, { allowNegative = false }: NumberOptions = {}): string {
  const text = toText(given).trim();
  if (!text) return "";
  const sign = allowNegative && text.startsWith("-") ? "-" : "";
  const digits = text.replaceAll("-", "");
  if (!digits) return sign;
  const markAt = Math.max(digits.lastIndexOf(","), digits.lastIndexOf("."));
  const whole = removeLeadingZeros(digits.slice(0, markAt < 0 ? undefined : markAt).replace(/\D/g, ""));
  return sign + whole + (markAt < 0 ? "" : `.${digits.slice(markAt + 1).replace(/\D/g, "")}`);
}

export function formatGroupedIntegerDigits(digits: string): string {
  return removeLeadingZeros(digits).replace(/\B(?=(\d{3})+$)/g, ".");
}

/** What the caller receives. */
export function normalizeQuorviNumberInputValue(given: unknown, options: NumberOptions = {}): string {
  const text = toText(given);
  if (!text || (text === "-" && options.allowNegative)) return text;
  if (options.allowDecimal) return normalizeDecimalInputText(text, options);
  const number = readWholeNumber(given, options);
  return Number.isFinite(number) ? String(number) : "";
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
  const text = pasted.replace(/[^\d.,-]/g, "");
  const separators = text.match(/[.,]/g) ?? [];
  const isGrouped = separators.length > 1 && new Set(separators).size === 1;
  return normalizeQuorviNumberInputValue(isGrouped ? text.replace(/[.,]/g, "") : text, options);
}

/** What a person reads. */
export function formatQuorviNumberInputValue(given: unknown, options: NumberOptions = {}): string {
  const text = toText(given);
  if (!text || (text === "-" && options.allowNegative)) return text;
  if (!options.allowDecimal) {
    const number = readWholeNumber(given, options);
    return Number.isFinite(number) ? wholeNumberStyle.format(number) : "";
  }
  const [, sign = "", whole = "", decimals] =
    /^(-?)(\d*)(?:\.(\d*))?$/.exec(normalizeDecimalInputText(text, options)) ?? [];
  return sign + formatGroupedIntegerDigits(whole) + (decimals === undefined ? "" : `,${decimals}`);
}

/** What a person edits: grouping in whole numbers only, since decimals may still be coming. */
export function formatEditableDraftValue(given: unknown, options: NumberOptions = {}): string {
  if (!options.allowDecimal) return formatQuorviNumberInputValue(given, options);
  return normalizeDecimalInputText(given, options).replace(".", ",");
}

/** The caret keeps its digit when the grouping around it moves: places are counted in digits, not in characters. */
export function countCaretTokens(text: string, caret: number, { allowDecimal }: NumberOptions = {}): number {
  return text.slice(0, caret).match(allowDecimal ? /[\d.,]/g : /\d/g)?.length ?? 0;
}

export function getCaretFromTokenCount(text: string, count: number, { allowDecimal }: NumberOptions = {}): number {
  if (count <= 0) return 0;
  const tokens = [...text.matchAll(allowDecimal ? /[\d.,]/g : /\d/g)];
  const token = tokens[count - 1];
  return token ? token.index + 1 : text.length;
}

/** A number is a number; only a text can be written in one way or the other. */
function readWholeNumber(given: unknown, { allowNegative }: NumberOptions): number {
  const number = Math.round(typeof given === "number" ? given : parseMoneyInput(given));
  return allowNegative ? number : Math.max(0, number);
}

function removeLeadingZeros(digits: string): string {
  return digits.replace(/^0+(?=\d)/, "") || "0";
}
