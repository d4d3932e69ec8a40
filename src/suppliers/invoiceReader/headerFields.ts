import { findCufe } from "./head/cufe";
import type { RowReading } from "./head/fieldReading";
import { findInvoiceNumber } from "./head/invoiceNumber";
import { findInvoiceIssueDate } from "./head/issueDate";
import { findIssuerName, findIssuerTaxId } from "./head/issuer";
import { findLabelledAmount, listTaxAmounts, summaryLabels } from "./head/labelledAmounts";
import type { InvoiceDocumentType } from "./invoiceDraft";
import type { OcrRow } from "./textPage";
import { wholeWords } from "./wholeWords";

/** The values that an invoice gives outside its table of products, each with the row where it was found. */
export interface HeaderFields {
  documentType: InvoiceDocumentType;
  documentNumber: RowReading<string>;
  issueDate: RowReading<string> & { ambiguous: boolean };
  issuerTaxId: RowReading<string>;
  issuerName: RowReading<string>;
  cufe: string;
  subtotal: RowReading<number | null>;
  discount: RowReading<number | null>;
  tax: RowReading<number | null>;
  /** All tax amounts, for invoices that name several. */
  taxes: number[];
  total: RowReading<number | null>;
}

/**
 * Reads the head of an invoice. The rows of the recognition engine are used too, because they sometimes keep a number
 * or a date together that grouping by height splits.
 */
export function readHeaderFields(rows: readonly OcrRow[], engineRows: readonly OcrRow[]): HeaderFields {
  const allRows = [...rows, ...engineRows];
  const issuerTaxId = findIssuerTaxId(rows);
  return {
    documentType: findDocumentType(rows),
    documentNumber: findInvoiceNumber(allRows),
    issueDate: findInvoiceIssueDate(allRows),
    issuerTaxId,
    issuerName: findIssuerName(rows, issuerTaxId.row),
    cufe: findCufe(allRows),
    subtotal: findLabelledAmount(rows, summaryLabels.subtotal),
    discount: findLabelledAmount(rows, summaryLabels.discount),
    tax: findLabelledAmount(rows, summaryLabels.tax),
    taxes: listTaxAmounts(rows),
    total: findLabelledAmount(rows, summaryLabels.total),
  };
}

const TITLE = wholeWords(String.raw`factura|invoice|nota\s+(?:de\s+)?(?:cr[eé]d|d[eé]b)ito`);

/** Reads the type from the first title. A credit note names itself first, and then the invoice that it corrects. */
function findDocumentType(rows: readonly OcrRow[]): InvoiceDocumentType {
  const title = rows.map(({ text }) => text.match(TITLE)?.[0]).find(Boolean) ?? "";
  if (!/^nota/i.test(title)) return "invoice";
  return /cr[eé]dito$/i.test(title) ? "credit-note" : "debit-note";
}

const DOLLARS = new RegExp(String.raw`${wholeWords("USD").source}|US\$`, "iu");
const EUROS = new RegExp(`${wholeWords("EUR").source}|€`, "iu");

export function findCurrency(text: string): string {
  if (DOLLARS.test(text)) return "USD";
  return EUROS.test(text) ? "EUR" : "COP";
}
