import { collapseText } from "./importText";

interface CatalogPrice {
  amount: number;
  currency: "COP" | "USD" | "EUR";
}

const MARK = String.raw`(?:COP|COL\$|US\$|USD|EUR|€|\$)`;
/** The currency's code has to end here, because "6 copas" isn't a price. */
const CODE = String.raw`(?:COP|USD|EUR(?:OS?)?)\b`;

/** The marks that can separate the millions, as in "1'250.000". */
export const APOSTROPHES = "'’´";

/**
 * Matches the thousands in "12.500", "12 500" and "1,234.56". A number after a gap can also be another amount, as in
 * "12.500 20.000".
 */
const THOUSANDS = String.raw`(?:(?: \d{3}\b)+|(?: ?[.,${APOSTROPHES}] ?\d{3}\b)+)`;
const AMOUNT = String.raw`(?:\d{1,3}${THOUSANDS}(?:[.,]\d{1,2}\b)?|\d[\d.,]{0,24})`;

/** An amount that says its currency: "$ 6.000" or "12 USD". */
export const WRITTEN_PRICE = `(?:${MARK}\\s*${AMOUNT}(?:\\s*${CODE})?|${AMOUNT}\\s*${CODE})`;

/** An amount after a plus is added to a price, and isn't a price itself, as in "grande + $ 2.000". */
const NOT_ADDED = String.raw`(?<!\+\s?(?:US|COL|[\d.,]+)?)`;
export const OWN_PRICE = NOT_ADDED + WRITTEN_PRICE;

const FIRST_AMOUNT = new RegExp(AMOUNT);
const GAPS = new RegExp(`[ ${APOSTROPHES}]`, "g");
const HAS_PRICE = new RegExp(`${NOT_ADDED}(?:${MARK}\\s*\\d|\\d[\\d.,]*\\s*${CODE})`, "i");

/** The words that introduce an add-on. They also count inside longer words, as in "adicionales". */
export const ADDON_WORD = String.raw`(?:opcional|adicional|agrega|añade|incluye\s+por|disponible\s+con|personaliza)`;
const NAMES_ADDON = new RegExp(ADDON_WORD, "i");

/** Returns whether the line has the price of a product. The price of an add-on doesn't count. */
export function isPriceLine(line: string): boolean {
  return HAS_PRICE.test(line) && !NAMES_ADDON.test(line);
}

/** Returns the first amount in the text, written the Colombian or the international way. Returns 0 if there is none. */
export function parseCatalogPrice(text: unknown): CatalogPrice {
  const line = collapseText(text, 120);
  const written = FIRST_AMOUNT.exec(line)?.[0].replace(GAPS, "") ?? "";
  return { amount: Number(toPlainDecimal(written)) || 0, currency: findCurrency(line) };
}

function findCurrency(line: string): CatalogPrice["currency"] {
  if (/USD|US\$/i.test(line)) return "USD";
  return /EUR|€/i.test(line) ? "EUR" : "COP";
}

/**
 * Turns a written amount into a plain decimal number. If it has only one kind of mark, the marks separate thousands,
 * unless one or two digits follow the last one.
 */
function toPlainDecimal(written: string): string {
  const [mark, other] = written.lastIndexOf(",") > written.lastIndexOf(".") ? [",", "."] : [".", ","];
  const decimals = written.length - written.lastIndexOf(mark) - 1;
  if (!written.includes(other) && decimals !== 1 && decimals !== 2) return written.replaceAll(mark, "");
  return written.replaceAll(other, "").replace(mark, ".");
}
