import {
  getDecimalMark,
  getMoneyDecimals,
  parseMoneyInput,
  parseWrittenMoney,
  roundMoney,
} from "../../core/rules/money";
import { toText } from "../../core/rules/text";

/** How a field writes money that has decimals: "1.250,50", or "1,250.50" where the store's mark is the point. */
export interface CentsStyle {
  mark: string;
  /** The most decimals that can be typed. */
  places: number;
  /** The decimals that are always written. */
  leastPlaces: number;
  allowNegative?: boolean;
}

interface MoneyOptions {
  isMoney?: boolean;
  moneyDecimals?: number;
  allowNegative?: boolean;
}

/** The style for money with decimals. Undefined for any other number, and where the store's money is whole. */
export function getCentsStyle({ isMoney, moneyDecimals = 0, allowNegative }: MoneyOptions): CentsStyle | undefined {
  const leastPlaces = isMoney ? getMoneyDecimals() : 0;
  if (leastPlaces === 0) return undefined;
  return { mark: getDecimalMark(), places: Math.max(leastPlaces, moneyDecimals), leastPlaces, allowNegative };
}

/** The text that the caller keeps, such as "1250.5". Decimals beyond those that can be paid are rounded away. */
export function keepCents(given: unknown, { places, allowNegative }: CentsStyle): string {
  if (typeof given === "number" && !Number.isFinite(given)) return "";
  const text = toText(given).trim();
  if (!text || (text === "-" && allowNegative)) return text;
  const [, sign = "", whole, decimals = ""] = /^(-?)0*(\d*)(\.\d*)?$/.exec(text) ?? [];
  const isKept = whole !== undefined && decimals.length <= places + 1 && (allowNegative || !sign);
  if (isKept) return sign + (whole || "0") + decimals;
  const amount = roundMoney(typeof given === "number" ? given : parseMoneyInput(text), places);
  return String(allowNegative ? amount : Math.max(0, amount));
}

/** The text while a person edits it. */
export function writeTypedCents(given: unknown, style: CentsStyle): string {
  const [whole = "", decimals] = keepCents(given, style).split(".");
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, style.mark === "," ? "." : ",");
  return decimals === undefined ? grouped : grouped + style.mark + decimals;
}

/** The text to be read. It always has all decimals, so that nobody takes 12,50 for 1.250. */
export function writeCents(given: unknown, style: CentsStyle): string {
  const text = writeTypedCents(given, style);
  if (!/\d/.test(text)) return text;
  const [whole, decimals = ""] = text.split(style.mark);
  return whole + style.mark + decimals.padEnd(style.leastPlaces, "0");
}

/** Something came to what the field shows: a key, or a text as a whole. */
interface CentsChange {
  /** The field's text after the change. */
  raw: string;
  caret: number;
  key: string;
  /** Pasted, dropped, dictated or filled in. */
  arrived?: string;
  /** The decimals there follow the mark that isn't the store's. */
  hasOtherMark: boolean;
}

/**
 * Many keyboards have one mark alone, and not always the store's. Typed, it marks the decimals too, until a third one says that it was
 * meant for thousands: "12.50" becomes 12,50, and "1.250" stays one thousand two hundred and fifty.
 */
export function readCentsChange({ raw, caret, key, arrived, hasOtherMark }: CentsChange, style: CentsStyle) {
  const { mark, places, allowNegative } = style;
  const tail = raw.slice(caret);
  const isOtherMark = arrived === undefined && /[.,]$/.test(key) && !key.endsWith(mark) && !raw.includes(mark);
  let head = raw.slice(0, Math.max(0, caret - (isOtherMark ? 1 : (arrived?.length ?? 0))));
  if (isOtherMark) head += mark;
  if (arrived) head += writeTypedCents(readWrittenCents(arrived, style), style);

  const kept = mark === "," ? /[^\d,]/g : /[^\d.]/g;
  const [whole = "", ...rest] = (head + tail).replace(kept, "").split(mark);
  const decimals = rest.join("");
  const isGrouped = hasOtherMark && /^[1-9]\d{0,2}$/.test(whole) && decimals.length === 3;
  const sign = allowNegative && raw.trim().startsWith("-") ? "-" : "";
  const hasMark = rest.length > 0 && !isGrouped;
  const text = hasMark ? `${whole}.${decimals.slice(0, places)}` : whole + decimals;
  // "," becomes "0,", and the mark that was none is gone.
  const shift = (hasMark && !whole ? 1 : 0) - (isGrouped && head.includes(mark) ? 1 : 0);
  return {
    value: keepCents(sign + text, style),
    caretTokens: head.replace(kept, "").length + shift,
    hasOtherMark: hasMark && (isOtherMark || hasOtherMark),
  };
}

/**
 * The text after one more key, for an amount that isn't typed in a field. Undefined for keys that don't belong to it.
 */
export function typeCents(typed: string, key: string, style: CentsStyle): string | undefined {
  if (key === "Backspace") return typed.slice(0, -1);
  if (!/^[\d.,]$/.test(key)) return undefined;
  const raw = writeTypedCents(typed, style) + key;
  return readCentsChange({ raw, caret: raw.length, key, hasOtherMark: false }, style).value;
}

const readWrittenCents = (written: string, style: CentsStyle): string =>
  /\d/.test(written) ? keepCents(parseWrittenMoney(written, style.places), style) : "";
