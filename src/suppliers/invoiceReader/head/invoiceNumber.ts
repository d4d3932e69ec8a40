import { isTableHeaderRow } from "../lines/tableHeader";
import { collapseOcrText, type OcrRow } from "../textPage";
import { wholeWords } from "../wholeWords";
import { type RowReading, rankReadings, type ScoredReading } from "./fieldReading";

/** Words that stand next to a number and are no prefix of it. */
export const invoiceNumberStopWords: ReadonlySet<string> = new Set([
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

/** "FE 1234": letters, a blank, and a number that may go on with letters. */
const PREFIXED_NUMBER = String.raw`[a-z]{1,10}\s+\d[a-z\d-]{0,30}`;
const SINGLE_NUMBER = String.raw`[a-z\d][a-z\d-]{1,39}`;

/** A prefix stays joined to its number: "# fe 0042:" is FE0042. */
export function cleanInvoiceNumberCandidate(text: unknown): string {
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

/** The first of a text that can be an invoice's number, or empty. */
export function pickInvoiceNumber(text: string): string {
  const written = collapseOcrText(text, 240);
  const candidates = [...(written.match(NUMBERS_WITH_PREFIX) ?? []), ...(written.match(SINGLE_NUMBERS) ?? [])];
  return candidates.map(cleanInvoiceNumberCandidate).find(isPlausibleInvoiceNumber) ?? "";
}

const INVOICE_WORD = wholeWords("factura|invoice");
const INVOICE_TITLE = wholeWords(String.raw`factura(?:\s+electr[oó]nica)?(?:\s+de\s+venta)?|invoice`);
const LABELLED_NUMBER = new RegExp(
  String.raw`(?:${wholeWords("no|nro|num|núm|numero|número").source}|(?<![\p{L}\p{N}_])n[°º]|#)` +
    String.raw`\s*[.:#-]*\s*(${PREFIXED_NUMBER}|${SINGLE_NUMBER})`,
  "giu",
);

/** In the same row as a label, after the invoice's title, or below it. */
export function findInvoiceNumber(rows: readonly OcrRow[]): RowReading<string> {
  const [best] = rankReadings(rows.flatMap((row, index) => listNumbers(row, rows.slice(index + 1, index + 3))));
  return best ? { value: best.value, row: best.row } : { value: "", row: null };
}

function listNumbers(row: OcrRow, rowsBelow: readonly OcrRow[]): ScoredReading[] {
  const labelled = toReadings(pickLabelledNumber(row.text), row, INVOICE_WORD.test(row.text) ? 120 : 100);
  const title = row.text.match(INVOICE_TITLE);
  if (!title) return labelled;

  const afterTitle = row.text.slice((title.index ?? 0) + title[0].length);
  const end = rowsBelow.findIndex((below) => below.page !== row.page || isTableHeaderRow(below));
  const below = rowsBelow.slice(0, end < 0 ? undefined : end).flatMap((next, index) => {
    const number = pickLabelledNumber(next.text);
    return number ? toReadings(number, next, 111 - index) : toReadings(pickInvoiceNumber(next.text), next, 87 - index);
  });
  return [...labelled, ...toReadings(pickInvoiceNumber(afterTitle), row, 75), ...below];
}

function pickLabelledNumber(text: string): string {
  const numbers = Array.from(text.matchAll(LABELLED_NUMBER), ([, number]) => cleanInvoiceNumberCandidate(number));
  return numbers.find(isPlausibleInvoiceNumber) ?? "";
}

/** A prefix makes a number more likely. */
function toReadings(value: string, row: OcrRow, score: number): ScoredReading[] {
  if (!value) return [];
  return [{ value, row, score: /[A-Z]/.test(value) ? score + 8 : score }];
}
