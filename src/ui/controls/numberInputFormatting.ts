import { parseMoneyInput } from "../../core/rules/money";
import { toText } from "../../core/rules/text";
import { getCentsStyle, keepCents, readCentsChange, writeCents, writeTypedCents } from "./centsFormatting";

/**
 * A typed number has three forms: the value that the caller keeps ("1234.5"), the text to read ("1.234,5") and the text
 * to edit ("1234,5").
 */
export interface NumberOptions {
  allowDecimal?: boolean;
  allowNegative?: boolean;
  /**
   * The store's own money: where that has decimals, the field takes as many, with or without `allowDecimal`. Elsewhere a gram can cost
   * 12,5 with it. Yet "12.000" is twelve thousand, as in every other price; a weight of "12.000" is twelve.
   */
  isMoney?: boolean;
  /** Pieces: "12.000" is twelve thousand here too, and half a piece is "0,5". */
  isCount?: boolean;
  /** More than the store's money has, for what is never paid by itself, such as a gram. */
  moneyDecimals?: number;
}

/** The last comma or point marks the decimals; any earlier one groups thousands. */
function normalizeDecimalInputText(given: unknown, { allowNegative = false }: NumberOptions = {}): string {
  const text = (typeof given === "number" ? writeNumber(given) : toText(given)).trim();
  const sign = allowNegative && text.startsWith("-") ? "-" : "";
  const digits = text.replaceAll("-", "");
  if (!digits) return sign;
  const markAt = Math.max(digits.lastIndexOf(","), digits.lastIndexOf("."));
  const whole = digits.slice(0, markAt < 0 ? undefined : markAt).replace(/\D/g, "");
  const decimals = markAt < 0 ? "" : `.${digits.slice(markAt + 1).replace(/\D/g, "")}`;
  return sign + (whole.replace(/^0+(?=\d)/, "") || "0") + decimals;
}

/** The value that the caller receives. */
export function normalizeQuorviNumberInputValue(given: unknown, options: NumberOptions = {}): string {
  const cents = getCentsStyle(options);
  if (cents) return keepCents(given, cents);
  if (options.allowDecimal) return normalizeDecimalInputText(given, options);
  const text = toText(given);
  if (!text || (text === "-" && options.allowNegative)) return text;
  // A number is a number; only a text can be written in one way or the other.
  const number = Math.round(typeof given === "number" ? given : parseMoneyInput(text));
  return writeNumber(options.allowNegative ? number : Math.max(0, number));
}

/** Drops what can't be part of the number. */
function sanitizeEditableNumberText(raw: string, { allowDecimal, allowNegative }: NumberOptions = {}): string {
  const sign = allowNegative && raw.trim().startsWith("-") ? "-" : "";
  if (!allowDecimal) return sign + raw.replace(/\D/g, "");
  const text = raw.replace(/[^\d.,]/g, "");
  const markAt = text.search(/[.,]/);
  return sign + (markAt < 0 ? text : text.slice(0, markAt + 1) + text.slice(markAt + 1).replace(/[.,]/g, ""));
}

/** Written anywhere, in any way. With both separators the last one marks the decimals. */
function readWholeNumber(written: string, options: NumberOptions = {}): string {
  const text = written.replace(/[^\d.,-]/g, "").replace(/(?!^)-/g, "");
  const separators = text.match(/[.,]/g) ?? [];
  const hasBoth = new Set(separators).size === 2;
  const isGrouped = separators.length > 1 && !hasBoth;
  const isThousands = options.isCount && /^[1-9]\d{0,2}\.\d{3}$/.test(text);
  if (isGrouped || isThousands) return normalizeQuorviNumberInputValue(text.replace(/[.,]/g, ""), options);
  // A unit's cost that somebody has worked out elsewhere, "3833,3333", can't be thousands.
  const isCost =
    options.allowDecimal && options.isMoney && separators.length === 1 && !/^-?\d{1,3}[.,]\d{3}$/.test(text);
  if (hasBoth || isCost)
    return normalizeQuorviNumberInputValue(Number(normalizeDecimalInputText(text, options)), options);
  return normalizeQuorviNumberInputValue(options.isMoney && text ? parseMoneyInput(text) : text, options);
}

interface NumberChange {
  /** The value that the caller receives. */
  value: string;
  /** How many characters of the value stand before the caret. */
  caretTokens: number;
  /** Its decimals were typed after the mark that isn't the store's. */
  hasOtherMark?: boolean;
  /** What was typed after the comma of an amount without cents. */
  droppedCents?: string;
}

/** What the last change has left open: the digits behind a mark can still turn out to be thousands. */
export type OpenMark = Pick<NumberChange, "hasOtherMark" | "droppedCents">;

/** Reads the input's text after a change. `before` is the caller's value until then. */
export function readNumberChange(
  { value: raw, selectionStart }: HTMLInputElement,
  event: Event,
  options: NumberOptions = {},
  before: unknown = "",
  { hasOtherMark = false, droppedCents }: OpenMark = {},
): NumberChange {
  const caret = selectionStart ?? raw.length;
  const key = (event instanceof InputEvent && event.data) || "";
  const cents = getCentsStyle(options);
  if (options.isMoney && !options.allowDecimal && !cents && caret === raw.length) {
    const dropped = dropTypedCents(raw, key, normalizeQuorviNumberInputValue(before, options), droppedCents);
    if (dropped) return dropped;
  }
  if (cents) {
    return readCentsChange({ raw, caret, key, arrived: readArrivedText(event, raw), hasOtherMark }, cents);
  }
  if (event instanceof InputEvent && event.inputType === "historyUndo") {
    // The input has shown it before: its points group.
    const value = normalizeDecimalInputText(raw.replaceAll(".", ""), options);
    return { value, caretTokens: countCaretTokens(raw, caret, options) };
  }
  const arrived = readArrivedText(event, raw);
  const isTyped = arrived === undefined;
  // Pasted text is read by itself, and then put where it was inserted.
  const head = isTyped
    ? raw.slice(0, caret)
    : raw.slice(0, Math.max(0, caret - arrived.length)) + readWholeNumber(arrived, options);
  const text = sanitizeEditableNumberText(head + raw.slice(caret), options);
  const value = normalizeQuorviNumberInputValue(text, options);
  // "," becomes "0,".
  const gainsZero = options.allowDecimal && /^-?[.,]/.test(text) ? 1 : 0;
  const isPoint = isTyped && key.endsWith(".") && !raw.includes(",");
  const joined = isTyped && hasOtherMark ? joinThousands(value, toText(before), options) : value;
  return {
    value: joined,
    caretTokens: countCaretTokens(head, head.length, options) + gainsZero,
    hasOtherMark: joined.includes(".") && (isPoint || hasOtherMark),
  };
}

/**
 * "45.000,00" on an invoice is forty-five thousand, also for whoever types it. Behind a comma, two digits are cents, and money has
 * none here; a third one says that the comma was meant for thousands.
 */
function dropTypedCents(raw: string, key: string, before: string, dropped?: string): NumberChange | undefined {
  const caretTokens = before.length;
  const added = raw.replace(/\D/g, "").length - before.length;
  if (before && added === 0 && key.endsWith(",")) return { value: before, caretTokens, droppedCents: "" };
  if (dropped === undefined || added !== 1 || !/\d$/.test(key)) return undefined;
  const digits = dropped + key.slice(-1);
  if (digits.length < 3) return { value: before, caretTokens, droppedCents: digits };
  return { value: before + digits, caretTokens: caretTokens + digits.length };
}

/** A number that didn't come key by key: pasted, dropped, dictated or filled in. Undefined for keys. */
function readArrivedText(event: Event, raw: string): string | undefined {
  if (!(event instanceof InputEvent)) return raw;
  const { inputType, data } = event;
  // On-screen keyboards send the whole number again with each key.
  return data && data.length > 1 && inputType !== "insertCompositionText" ? data : undefined;
}

/**
 * Money has no decimals here, and pieces are mostly whole: a third one says that the point was meant for thousands. What an
 * egg costs has them behind its comma.
 */
function joinThousands(value: string, before: string, { isMoney, isCount }: NumberOptions): string {
  const gainsThirdDecimal = /^[1-9]\d*\.\d{3}$/.test(value) && !/\.\d{3}/.test(before);
  return (isMoney || isCount) && gainsThirdDecimal ? value.replace(".", "") : value;
}

/** The text to be read. */
export function formatQuorviNumberInputValue(given: unknown, options: NumberOptions = {}): string {
  const cents = getCentsStyle(options);
  if (cents) return writeCents(given, cents);
  const [whole = "", decimals] = normalizeQuorviNumberInputValue(given, options).split(".");
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ".");
  return decimals === undefined ? grouped : `${grouped},${decimals}`;
}

/** The text while a person edits it. Only whole numbers are grouped, since decimals may still follow. */
export function formatEditableDraftValue(given: unknown, options: NumberOptions = {}): string {
  const cents = getCentsStyle(options);
  if (cents) return writeTypedCents(given, cents);
  if (!options.allowDecimal) return formatQuorviNumberInputValue(given, options);
  return normalizeDecimalInputText(given, options).replace(".", ",");
}

/** The caret keeps its digit when the grouping around it moves: places are counted in digits, not in characters. */
function countCaretTokens(text: string, caret: number, options: NumberOptions = {}): number {
  return listTokens(text.slice(0, caret), options).length;
}

export function getCaretFromTokenCount(text: string, count: number, options: NumberOptions = {}): number {
  // The caret stays behind the sign: a digit typed before it would remove it.
  if (count <= 0) return text.startsWith("-") ? 1 : 0;
  const token = listTokens(text, options)[count - 1];
  return token ? token.index + 1 : text.length;
}

function listTokens(text: string, options: NumberOptions): RegExpExecArray[] {
  const cents = getCentsStyle(options);
  if (cents) return [...text.matchAll(cents.mark === "," ? /[\d,]/g : /[\d.]/g)];
  const { allowDecimal } = options;
  return [...text.matchAll(allowDecimal ? /[\d.,]/g : /\d/g)];
}

const plainStyle = new Intl.NumberFormat("en", {
  useGrouping: false,
  maximumFractionDigits: 20,
  signDisplay: "negative",
});

/** Writes all digits: a rest of a subtraction, such as 5e-17, must not be read as 5. */
function writeNumber(number: number): string {
  return Number.isFinite(number) ? plainStyle.format(number) : "";
}
