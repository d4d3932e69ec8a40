import { withinTolerance } from "./amounts";
import { type InvoiceDraftLine, type InvoiceFieldReading, normalizeConfidence } from "./draftLine";
import { parseInvoiceDate } from "./head/issueDate";
import type { InvoiceDraft } from "./invoiceDraft";
import { isConsistentLine } from "./lines/lineAmounts";
import { average } from "./textRows";

/**
 * Rates how well the lines match their own totals and the subtotal. Of two readings, the one with the higher score is
 * used.
 */
export function scoreInvoiceLines(lines: readonly InvoiceDraftLine[], subtotal: number | null = null): number {
  if (lines.length === 0) return -400;
  const consistent = lines.filter(isConsistentLine).length;
  const score = Math.min(150, 10 * consistent) - ((lines.length - consistent) / lines.length) * 180;
  if (subtotal === null) return score;

  const sum = lines.reduce((total, line) => total + (line.lineTotal ?? 0), 0);
  if (withinTolerance(sum, subtotal)) return score + 100;
  return score - Math.min(100, (Math.abs(sum - subtotal) / Math.max(1, subtotal)) * 100);
}

/** Rates a reading of an invoice, so that readings by different readers can be compared. */
export function scoreInvoiceDraft(draft: InvoiceDraft | null | undefined): number {
  if (!draft) return -500;
  const { documentNumber, issueDate, issuer, lines, totals } = draft;
  const present = [documentNumber, parseInvoiceDate(issueDate), issuer.taxId, issuer.name].filter(Boolean).length;
  return scoreInvoiceLines(lines, totals.subtotal) + 10 * present + 20 * normalizeConfidence(draft.confidence);
}

/** Averages the certainty of the values that were found. Missing values don't lower it. */
export function averageFieldConfidence(fields: Readonly<Record<string, InvoiceFieldReading>>): number {
  const found = Object.values(fields).filter(({ value }) => value !== "" && value !== null);
  return average(found.map(({ confidence }) => confidence));
}
