import type { InvoiceDraftIssue } from "../validateInvoiceDraft";
import type { EditedInvoiceLine } from "./editedDraft";

export type LineField = keyof Pick<
  EditedInvoiceLine,
  "description" | "sku" | "barcode" | "quantity" | "unitPrice" | "discount" | "tax" | "lineTotal"
>;

/** Where a finding about a line is to be mended. */
const faultyFields: Readonly<Record<string, LineField>> = {
  "line-total-mismatch": "lineTotal",
  "invalid-quantity": "quantity",
  "invalid-unit-price": "unitPrice",
  "invalid-line-discount": "discount",
  "invalid-line-tax": "tax",
  "invalid-line-total": "lineTotal",
  "missing-description": "description",
};

export const findFaultyField = ({ code }: InvoiceDraftIssue) => faultyFields[code];

/** A finding leads there; "faults" is where the line's card says them. */
export const getLineFieldId = (lineId: string, field: LineField | "faults") => `invoice-${lineId}-${field}`;
