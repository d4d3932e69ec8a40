import type { InvoiceDraftIssue } from "../validateInvoiceDraft";
import type { EditedInvoiceDraft, EditedInvoiceLine } from "./editedDraft";

export type LineField = keyof EditedInvoiceLine;
type TotalsField = keyof EditedInvoiceDraft["totals"];

/** The field of the line in which each fault can be corrected. */
const lineFields: Readonly<Record<string, LineField>> = {
  "line-total-mismatch": "lineTotal",
  "invalid-quantity": "quantity",
  "invalid-unit-price": "unitPrice",
  "invalid-line-discount": "discount",
  "invalid-line-tax": "tax",
  "invalid-line-total": "lineTotal",
  "missing-description": "description",
};

/** The field of the totals in which each of the other faults can be corrected. */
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

/** Returns the id of the field in which a fault can be corrected, or undefined when there is none. */
export function findFaultyFieldId(issue: InvoiceDraftIssue, lines: readonly EditedInvoiceLine[]): string | undefined {
  const line = lines[issue.lineIndex ?? -1];
  const lineField = findLineField(issue);
  const totalsField = totalsFields[issue.code];
  if (line && lineField) return getLineFieldId(line.id, lineField);
  return totalsField && getTotalsFieldId(totalsField);
}
