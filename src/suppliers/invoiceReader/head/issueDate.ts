import type { TextBounds } from "../draftLine";
import { collapseOcrText, type OcrRow } from "../textPage";
import { findPrintedPlace, textBelow } from "../textRows";
import { wholeWords } from "../wholeWords";
import { type RowReading, rankReadings, type ScoredReading } from "./fieldReading";

const MONTHS = [
  "ene enero jan january",
  "feb febrero february",
  "mar marzo march",
  "abr abril apr april",
  "may mayo",
  "jun junio june",
  "jul julio july",
  "ago agosto aug august",
  "sep sept septiembre setiembre september",
  "oct octubre october",
  "nov noviembre november",
  "dic diciembre dec december",
];

/** The months by their names in Spanish and English. */
const invoiceMonthNumbers: Readonly<Record<string, number>> = Object.freeze(
  Object.fromEntries(MONTHS.flatMap((names, index) => names.split(" ").map((name) => [name, index + 1]))),
);

const BETWEEN = String.raw`\s*[-/.]\s*`;
const AROUND_MONTH = String.raw`[\s/-]+`;

/** Finds dates in a longer text. */
export const invoiceDatePattern = wholeWords(
  [
    String.raw`\d{4}${BETWEEN}\d{1,2}${BETWEEN}\d{1,2}`,
    String.raw`\d{1,2}${BETWEEN}\d{1,2}${BETWEEN}(?:\d{4}|\d{2})`,
    String.raw`\d{1,2}${AROUND_MONTH}(?:de )?[a-z]+\.?${AROUND_MONTH}(?:del? )?\d{4}`,
    String.raw`[a-z]+\.?\s+\d{1,2},?\s+\d{4}`,
  ].join("|"),
  "g",
);

/** Matches a text that is nothing but a date, after "de" and "del" were removed. */
const WRITTEN_DATES = [
  new RegExp(`^(?<year>\\d{4})${BETWEEN}(?<month>\\d{1,2})${BETWEEN}(?<day>\\d{1,2})$`),
  new RegExp(`^(?<day>\\d{1,2})${BETWEEN}(?<month>\\d{1,2})${BETWEEN}(?<year>\\d{4}|\\d{2})$`),
  new RegExp(`^(?<day>\\d{1,2})${AROUND_MONTH}(?<month>[a-z]+)\\.?${AROUND_MONTH}(?<year>\\d{4})$`),
  /^(?<month>[a-z]+)\.?\s+(?<day>\d{1,2}),?\s+(?<year>\d{4})$/,
];

/** Returns the date as yyyy-mm-dd, or an empty text. The day comes before the month, as is usual in Colombia. */
export function parseInvoiceDate(text: unknown): string {
  const written = collapseOcrText(text, 90)
    .toLowerCase()
    .replace(/\sdel?(?=\s)/g, "");
  const parts = WRITTEN_DATES.map((shape) => written.match(shape)?.groups).find(Boolean);
  if (!parts) return "";
  const year = Number(parts.year?.length === 2 ? `20${parts.year}` : parts.year);
  const month = invoiceMonthNumbers[parts.month ?? ""] ?? Number(parts.month);
  const day = Number(parts.day);
  const date = new Date(Date.UTC(year, month - 1, day));
  // A date such as 31 February would silently become a day in March.
  const exists = date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  return exists && year >= 1900 && year <= 2199 ? date.toISOString().slice(0, 10) : "";
}

const invoiceDateLabelPattern = wholeWords(
  String.raw`fecha(?:\s+y\s+hora)?(?:\s+del?)?\s+(?:emisi[oó]n|expedici[oó]n|factura|elaboraci[oó]n|generaci[oó]n)` +
    String.raw`|invoice\s+date|issue\s+date|fecha|date`,
  "g",
);

/** Words between a label and a date which show that it is another date than the one of issue. */
const nonIssueDateContextPattern =
  /vencimiento|vence|due|pago|payment|resoluci[oó]n|autorizaci[oó]n|validaci[oó]n|entrega|delivery|periodo/i;

const ISSUE_WORDS = /emisi|expedici|factura|elaboraci|generaci|invoice|issue/i;

interface IssueDateReading extends RowReading<string> {
  /** True when two different dates are equally likely. */
  ambiguous: boolean;
}

export function findInvoiceIssueDate(rows: readonly OcrRow[]): IssueDateReading {
  const [best, ...others] = rankReadings(
    rows.flatMap((row, index) => listLabelledDates(row, rows.slice(index + 1, index + 4))),
  );
  if (!best) return { value: "", row: null, ambiguous: false };
  const ambiguous = others.some(({ score, value }) => score === best.score && value !== best.value);
  return { value: best.value, row: best.row, ambiguous };
}

/** No printed row has as many labels. */
const MOST_LABELS = 10;

/** The text up to the next label belongs to each label. */
function listLabelledDates(row: OcrRow, rowsBelow: readonly OcrRow[]): ScoredReading[] {
  const labels = [...row.text.matchAll(invoiceDateLabelPattern)].slice(0, MOST_LABELS);
  return labels.flatMap((label, index) => {
    const segment = row.text.slice(label.index, labels[index + 1]?.index);
    const [date] = segment.matchAll(invoiceDatePattern);
    if (nonIssueDateContextPattern.test(segment.slice(0, date?.index))) return [];

    const score = ISSUE_WORDS.test(label[0]) ? 3 : 1;
    if (date) return toReadings(date[0], row, score);
    const place = findPrintedPlace(row, label.index, label.index + label[0].length);
    return readDateBelow(row, place, rowsBelow, score - 0.2);
  });
}

function toReadings(text: string, row: OcrRow, score: number): ScoredReading[] {
  const value = parseInvoiceDate(text);
  return value ? [{ value, row, score }] : [];
}

/** In forms, the date stands below its label. */
function readDateBelow(label: OcrRow, place: TextBounds | null, rowsBelow: readonly OcrRow[], score: number) {
  const reach = Math.max(48, 3 * (label.bounds?.height || 12));
  for (const row of rowsBelow) {
    const distance = row.y - label.y;
    if (row.page !== label.page || distance < 0 || distance > reach) break;
    const [reading] = toReadings(textBelow(place, row), row, score);
    if (reading) return [reading];
  }
  return [];
}
