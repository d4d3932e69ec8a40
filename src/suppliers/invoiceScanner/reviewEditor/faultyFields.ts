import type { InvoiceDraftIssue } from "../validateInvoiceDraft";
import type { EditedInvoiceDraft, EditedInvoiceLine } from "./editedDraft";

export type LineField = keyof EditedInvoiceLine;
type TotalsField = keyof EditedInvoiceDraft["totals"];

/** In which field of its line each finding is to be mended. */
const lineFields: Readonly<Record<string, LineField>> = {
  "line-total-mismatch": "lineTotal",
  "invalid-quantity": "quantity",
  "invalid-unit-price": "unitPrice",
  "invalid-line-discount": "discount",
  "invalid-line-tax": "tax",
  "invalid-line-total": "lineTotal",
  "missing-description": "description",
};

/** The others are about the invoice's totals. */
const totalsFields: Readonly<Record<string, TotalsField>> = {
  "subtotal-mismatch": "subtotal",
  "invalid-invoice-discount": "discount",
  "negative-invoice-total": "discount",
  "tax-total-mismatch": "tax",
  "invoice-total-mismatch": "total",
};

export const findLineField = ({ code }: InvoiceDraftIssue) => lineFields[code];
export const getLineFieldId = (lineId: string, field: LineField | "faults") => `invoice-line-${lineId}-${field}`;
export const getTotalsFieldId = (field: TotalsField) => `invoice-totals-${field}`;

/** Undefined for what no field can mend. */
export function findFaultyFieldId(issue: InvoiceDraftIssue, lines: readonly EditedInvoiceLine[]): string | undefined {
  const line = lines[issue.lineIndex ?? -1];
  const lineField = findLineField(issue);
  const totalsField = totalsFields[issue.code];
  if (line && lineField) return getLineFieldId(line.id, lineField);
  return totalsField && getTotalsFieldId(totalsField);
}
