import { extractAmounts, lastAmount } from "../amounts";
import type { OcrRow } from "../textPage";
import { wholeWords } from "../wholeWords";
import type { RowReading } from "./fieldReading";

/** Text recognition confuses some letters with digits that look like them, so the patterns accept both. */
const SUBTOTAL = "sub[-\\s]?[t7][o0]tal";
export const TAXES = "impue[s5]t[o0]s?";
const GRAND_TOTAL = String.raw`t[o0]tal\s+(?:a\s+pagar|factura|neto)`;

/** Finds where the text of the next amount begins. */
const summaryKeywordPattern = wholeWords(
  `${SUBTOTAL}|descuentos?|retenciones|${TAXES}|total\\s+iva|${GRAND_TOTAL}|t[o0]tal`,
);

const RATE = String.raw`\d+(?:[.,]\d+)?\s*%`;
const AMOUNT_AHEAD = String.raw`(?=(?:COP|USD|EUR)?\s*[$€]?\s*\d)`;

/** The labels of each amount, the most reliable one first. */
export const summaryLabels = {
  subtotal: [wholeWords(SUBTOTAL), wholeWords(String.raw`total\s+bruto`)],
  discount: [wholeWords("descuentos?|discount")],
  tax: [
    wholeWords(String.raw`total\s+iva`),
    wholeWords(TAXES),
    new RegExp(String.raw`(?:^|\s)iva(?:\s+${RATE})?\s*[:$]`, "i"),
    new RegExp(String.raw`(?:^|\s)iva\s+${RATE}\s+${AMOUNT_AHEAD}`, "i"),
    new RegExp(String.raw`^iva\s+${AMOUNT_AHEAD}(?=\D*[\d.,]+$)`, "i"),
    wholeWords(String.raw`tax(?!\s+id)`),
  ],
  total: [
    wholeWords(GRAND_TOTAL),
    /(?:^|\s)(?:importe\s+)?total\s*[:#-]/i,
    new RegExp(String.raw`(?:^|\s)(?:importe\s+)?total\s+${AMOUNT_AHEAD}`, "i"),
  ],
} satisfies Record<string, readonly RegExp[]>;

/**
 * Finds an amount by its label. It can stand behind the label, beside it in a row of its own, or be the only amount of
 * the label's row.
 */
export function findLabelledAmount(rows: readonly OcrRow[], labels: readonly RegExp[]): RowReading<number | null> {
  for (const label of labels) {
    for (const row of rows) {
      if (!label.test(row.text)) continue;
      const value = amountAfterLabel(row.text, label);
      if (value !== null) return { value, row };
      const beside = findAmountBesideLabel(rows, row);
      if (beside.row) return beside;
      const [only = null, ...more] = extractAmounts(row.text);
      if (only !== null && more.length === 0) return { value: only, row };
    }
  }
  return { value: null, row: null };
}

const TAX_NAMES = wholeWords(`iva|inc|${TAXES}`);

/** Lists the tax amounts, since "IVA 19%", "IVA 5%" and "INC 8%" may each have their own row. */
export function listTaxAmounts(rows: readonly OcrRow[]): number[] {
  return rows.map(({ text }) => amountAfterLabel(text, TAX_NAMES)).filter((amount) => amount !== null);
}

export function amountAfterLabel(text: string, label: RegExp): number | null {
  const found = text.match(label);
  if (!found) return null;
  const after = text.slice((found.index ?? 0) + found[0].length);
  const next = after.search(summaryKeywordPattern);
  return extractAmounts(next > 0 ? after.slice(0, next) : after)[0] ?? null;
}

/**
 * Finds an amount that stands a little higher or lower than its label, as happens on photos, and was read as a row of
 * its own.
 */
function findAmountBesideLabel(rows: readonly OcrRow[], label: OcrRow): RowReading<number | null> {
  const place = label.bounds;
  if (!place) return { value: null, row: null };
  const reach = Math.max(10, Math.min(22, 1.25 * place.height));
  const left = place.x + place.width - Math.max(8, 0.08 * place.width);
  const beside = rows.filter(
    (row) =>
      row !== label &&
      row.page === label.page &&
      Math.abs(row.y - label.y) <= reach &&
      row.bounds &&
      row.bounds.x >= left,
  );
  const nearest = beside.toSorted(
    (one, other) =>
      Math.abs(one.y - label.y) - Math.abs(other.y - label.y) || (one.bounds?.x ?? 0) - (other.bounds?.x ?? 0),
  );
  const row = nearest.find(({ text }) => lastAmount(text) !== null);
  return row ? { value: lastAmount(row.text), row } : { value: null, row: null };
}
