import { isTableHeaderRow } from "../lines/tableHeader";
import { collapseOcrText, type OcrRow } from "../textPage";
import { findPrintedPlace, textBelow } from "../textRows";
import { wholeWords } from "../wholeWords";
import { type RowReading, rankReadings, type ScoredReading } from "./fieldReading";
import { invoiceDatePattern, parseInvoiceDate } from "./issueDate";

/** Words that often stand next to a number without being its prefix. */
const invoiceNumberStopWords: ReadonlySet<string> = new Set([
  "ELECTRONICA",
  "ELECTRONICO",
  "FACTURA",
  "INVOICE",
  "VENTA",
  "DOCUMENTO",
  "NUMERO",
  "REMISION",
  "PEDIDO",
  "COMPRA",
]);

/** Matches numbers such as "FE 1234": letters, a blank, and a number that may end in letters. */
const PREFIXED_NUMBER = String.raw`[a-z]{1,10}\s+\d[a-z\d-]{0,30}`;
const SINGLE_NUMBER = String.raw`[a-z\d][a-z\d-]{1,39}`;

/** Cleans a number and joins it to its prefix: "# fe 0042:" becomes "FE0042". */
function cleanInvoiceNumberCandidate(text: unknown): string {
  const written = collapseOcrText(text, 80)
    .toUpperCase()
    .replace(/^[#.:\s-]+|[#.:\s-]+$/g, "");
  return /^[A-Z]{1,10} \d[A-Z\d-]*$/.test(written) ? written.replace(" ", "") : written;
}

export function isPlausibleInvoiceNumber(text: unknown): boolean {
  const number = cleanInvoiceNumberCandidate(text);
  if (number.length < 3 || number.length > 40 || !/\d/.test(number)) return false;
  if (invoiceNumberStopWords.has(number.replace(/[^A-Z]/g, ""))) return false;
  const isDate = /^(?:\d{4}[-/]\d{1,2}[-/]\d{1,2}|\d{1,2}[-/]\d{1,2}(?:[-/]\d{2,4})?)$/.test(number);
  const isYear = /^(?:19|20)\d{2}$/.test(number);
  return !isDate && !isYear && /^[A-Z\d][A-Z\d -]*$/.test(number);
}

const NUMBERS_WITH_PREFIX = wholeWords(PREFIXED_NUMBER, "g");
const SINGLE_NUMBERS = wholeWords(SINGLE_NUMBER, "g");

/** Matches amounts and tax ids. They are skipped, because the number of an invoice contains no points or commas. */
const GROUPED_DIGITS = /\d+(?:[.,]\d+)+/g;

/** Returns the first text that can be an invoice's number, or an empty text. */
export function pickInvoiceNumber(text: string): string {
  const written = collapseOcrText(text, 240)
    .replace(invoiceDatePattern, (date) => (parseInvoiceDate(date) ? " " : date))
    .replace(GROUPED_DIGITS, " ");
  const candidates = [...(written.match(NUMBERS_WITH_PREFIX) ?? []), ...(written.match(SINGLE_NUMBERS) ?? [])];
  return candidates.map(cleanInvoiceNumberCandidate).find(isPlausibleInvoiceNumber) ?? "";
}

const INVOICE_WORD = wholeWords("factura|invoice");
const INVOICE_TITLE = wholeWords(String.raw`factura(?:\s+electr[oó]nica)?(?:\s+de\s+venta)?|invoice`);
const LABELLED_NUMBER = new RegExp(
  String.raw`(?:${wholeWords("no|nro|num|núm|numero|número").source}|(?<![\p{L}\p{N}_])(?:n[°º*]|ne(?=\s\d))|(?<!#)#)` +
    String.raw`\s*[.:#-]*\s*(${PREFIXED_NUMBER}|${SINGLE_NUMBER})`,
  "giu",
);

/** Words before a label which show that it numbers something else, such as an order or a customer. */
const OTHER_THINGS = wholeWords(
  "resoluci[oó]n|autorizaci[oó]n|pedido|orden|remisi[oó]n|cotizaci[oó]n|gu[ií]a|cliente|afectada|referencia" +
    "|tel(?:[eé]fono)?|cel(?:ular)?",
);

/**
 * Matches the beginning of an address such as "Carrera 15 # 93-60", whose "#" isn't the label of an invoice's number.
 */
const STREET = new RegExp(
  wholeWords("calle|cll?|carrera|cra|kra?|avenida|av|diagonal|dg|transversal|tv|v[ií]a").source +
    String.raw`\.?\s*\d+\s?[a-z]{0,2}(?:\s(?:bis|sur|norte|este|oeste))?\s*$`,
  "iu",
);

/** Looks for the invoice's number behind a label, after the invoice's title, and below the title. */
export function findInvoiceNumber(rows: readonly OcrRow[]): RowReading<string> {
  const [best] = rankReadings(rows.flatMap((row, index) => listNumbers(row, rows.slice(index + 1, index + 3))));
  return best ? { value: best.value, row: best.row } : { value: "", row: null };
}

function listNumbers(row: OcrRow, rowsBelow: readonly OcrRow[]): ScoredReading[] {
  const labelled = toReadings(pickLabelledNumber(row.text), row, INVOICE_WORD.test(row.text) ? 120 : 100);
  const title = row.text.match(INVOICE_TITLE);
  if (!title) return labelled;

  const start = title.index ?? 0;
  const end = start + title[0].length;
  const afterTitle = toReadings(pickInvoiceNumber(row.text.slice(end)), row, 75);
  const place = findPrintedPlace(row, start, end);
  const stop = rowsBelow.findIndex((below) => below.page !== row.page || isTableHeaderRow(below));
  const below = rowsBelow.slice(0, stop < 0 ? undefined : stop).flatMap((next, index) => {
    const number = pickLabelledNumber(next.text);
    if (number) return toReadings(number, next, 111 - index);
    return afterTitle.length > 0 ? [] : toReadings(pickInvoiceNumber(textBelow(place, next)), next, 87 - index);
  });
  return [...labelled, ...afterTitle, ...below];
}

function pickLabelledNumber(text: string): string {
  let readUpTo = 0;
  for (const match of text.matchAll(LABELLED_NUMBER)) {
    const before = text.slice(readUpTo, match.index);
    readUpTo = match.index + match[0].length;
    const number = cleanInvoiceNumberCandidate(match[1]);
    if (isPlausibleInvoiceNumber(number) && !OTHER_THINGS.test(before) && !STREET.test(before)) return number;
  }
  return "";
}

/** A number with a prefix is more likely the invoice's. */
function toReadings(value: string, row: OcrRow, score: number): ScoredReading[] {
  if (!value) return [];
  return [{ value, row, score: /[A-Z]/.test(value) ? score + 8 : score }];
}
