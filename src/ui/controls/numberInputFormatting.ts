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
  /** Colombian pesos, which have no cents whatever the store's money is. */
  isPesos?: boolean;
  /**
   * Goods, which are counted or weighed. Where it is true, "12.000" is twelve thousand here too, and half a piece is "0,5". It is only a
   * guess, since nobody knows whether flour is kept in kilograms or in grams: the field says how it reads such a number.
   */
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
  /** The comma of an amount without cents, and what follows it. It isn't part of the value, and shows until the field is left. */
  cents?: string;
  /** The value if a mark before three digits meant the other thing: decimals for thousands, or thousands for decimals. */
  otherwise?: string;
  /** Its digits, as long as all commas among them have turned out to group thousands. */
  grouped?: string;
}

/** What the last change has left open: the digits behind a mark can still turn out to be thousands. */
export type OpenMark = Partial<NumberChange>;

/** Reads the input's text after a change. `before` is the caller's value until then. */
export function readNumberChange(
  { value: raw, selectionStart }: HTMLInputElement,
  event: Event,
  options: NumberOptions = {},
  before: unknown = "",
  openMark: OpenMark = {},
): NumberChange {
  const caret = selectionStart ?? raw.length;
  const key = (event instanceof InputEvent && event.data) || "";
  const { hasOtherMark = false } = openMark;
  const cents = getCentsStyle(options);
  const arrived = readArrivedText(event, raw);
  if (cents) return readCentsChange({ raw, caret, key, arrived, hasOtherMark }, cents);
  const isTyped = arrived === undefined;
  // Pasted text is read by itself, and then put where it was inserted.
  const head = isTyped
    ? raw.slice(0, caret)
    : raw.slice(0, Math.max(0, caret - arrived.length)) + readWholeNumber(arrived, options);
  if ((options.isMoney || options.isPesos) && !options.allowDecimal)
    return readWholeMoney(head, raw.slice(caret), options, openMark);
  if (event instanceof InputEvent && event.inputType === "historyUndo") {
    // The input has shown it before: its points group.
    const value = normalizeDecimalInputText(raw.replaceAll(".", ""), options);
    return { value, caretTokens: countCaretTokens(raw, caret, options) };
  }
  const text = sanitizeEditableNumberText(head + raw.slice(caret), options);
  const value = normalizeQuorviNumberInputValue(text, options);
  // "," becomes "0,".
  const gainsZero = options.allowDecimal && /^-?[.,]/.test(text) ? 1 : 0;
  const isPoint = isTyped && key.endsWith(".") && !raw.includes(",");
  const joined = isTyped ? joinThousands({ value, before: toText(before), key, hasOtherMark }, options) : value;
  const written = isTyped ? value.replace(".", hasOtherMark ? "." : ",") : arrived;
  return {
    value: joined,
    otherwise: isTyped || arrived === raw ? readOtherwise(written, joined, options) : undefined,
    caretTokens: listTokens(sanitizeEditableNumberText(head, options), options).length + gainsZero,
    hasOtherMark: joined.includes(".") && (isPoint || (hasOtherMark && joined === value)),
  };
}

/**
 * "45.000,00" on an invoice is forty-five thousand, also for whoever types it: money has no cents here. They stay in sight until the
 * field is left, so that nobody who has hit the comma for a zero types on. Behind one to three digits, three more say that the comma was
 * meant for thousands: "1,500,000". Where it was, the point marks the cents.
 */
function readWholeMoney(
  before: string,
  tail: string,
  options: NumberOptions,
  { cents, grouped }: OpenMark,
): NumberChange {
  const isPoint = !tail && before.endsWith(".") && before.replace(/\D/g, "") === grouped;
  let head = isPoint ? `${before.slice(0, -1)},` : before;
  const commas = [...(head + tail)].filter((character) => character === ",").length;
  // A second comma marks nothing, nor does one among the digits.
  if (cents === undefined ? tail && commas > 0 : commas > 1) head = head.replace(/,$/, "");
  const [whole = "", decimals] = (head + tail).replace(/[^\d,]/g, "").split(",");
  const isGrouping =
    decimals !== undefined && decimals.length > 2 && (/^[1-9]\d{0,2}$/.test(whole) || whole === grouped);
  const hasCents = whole !== "" && decimals !== undefined && !isGrouping;
  const sign = options.allowNegative && head.trim().startsWith("-") ? "-" : "";
  const digits = isGrouping ? whole + decimals : whole;
  return {
    value: normalizeQuorviNumberInputValue(sign + digits, options),
    caretTokens: head.replace(hasCents ? /[^\d,]/g : /\D/g, "").length,
    cents: hasCents ? `,${decimals}` : undefined,
    grouped: isGrouping || (whole === grouped && !isPoint) ? digits : undefined,
  };
}

/** A number that didn't come key by key: pasted, dropped, dictated or filled in. Undefined for keys. */
function readArrivedText(event: Event, raw: string): string | undefined {
  if (!(event instanceof InputEvent)) return raw;
  const { inputType, data } = event;
  // On-screen keyboards send the whole number again with each key.
  return data && data.length > 1 && inputType !== "insertCompositionText" ? data : undefined;
}

interface TypedNumber {
  value: string;
  before: string;
  key: string;
  hasOtherMark: boolean;
}

/**
 * Money has no decimals here, and pieces are mostly whole: a third one says that the point was meant for thousands. What an
 * egg costs has them behind its comma. Of anything else a second point says so, "2.500.000", or a comma behind it, "2.500,5".
 * What something costs is written with commas too: "1,250,000".
 */
function joinThousands({ value, before, key, hasOtherMark }: TypedNumber, { isMoney, isCount }: NumberOptions): string {
  const mark = /[.,]$/.exec(key)?.[0];
  const isSecondMark = mark && /^[1-9]\d{0,2}\.\d{3}$/.test(value) && Number(before) === Number(value);
  if (isSecondMark && (hasOtherMark || isMoney)) {
    const isGroupingOn = mark === (hasOtherMark ? "." : ",");
    return value.replace(".", "") + (isGroupingOn ? "" : ".");
  }
  const gainsThirdDecimal = /^[1-9]\d*\.\d{3}$/.test(value) && !/\.\d{3}/.test(before);
  return hasOtherMark && (isMoney || isCount) && gainsThirdDecimal ? value.replace(".", "") : value;
}

/** Of goods a point before three digits can mean either, and of what a unit costs a comma can. */
function readOtherwise(written: string, value: string, { isMoney, isCount }: NumberOptions): string | undefined {
  const [, whole, mark, decimals] = /^[^\d-]*([1-9]\d{0,2})([.,])(\d{3})\D*$/.exec(written) ?? [];
  if (isMoney ? mark !== "," : isCount === undefined || mark !== ".") return undefined;
  return value === `${whole}${decimals}` ? writeNumber(Number(`${whole}.${decimals}`)) : `${whole}${decimals}`;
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
  // The points of a whole number group, and a comma there stands before cents.
  return [...text.matchAll(options.allowDecimal ? /[\d.,]/g : /[\d,]/g)];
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
