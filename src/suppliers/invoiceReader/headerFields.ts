import { findCufe } from "./head/cufe";
import type { RowReading } from "./head/fieldReading";
import { findInvoiceNumber } from "./head/invoiceNumber";
import { findInvoiceIssueDate } from "./head/issueDate";
import { findIssuerName, findIssuerTaxId } from "./head/issuer";
import { findLabelledAmount, listTaxAmounts, summaryLabels } from "./head/labelledAmounts";
import type { InvoiceDocumentType } from "./invoiceDraft";
import type { OcrRow } from "./textPage";
import { wholeWords } from "./wholeWords";

/** What an invoice says outside its table of products, each with the row that says it. */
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
  /** Of an invoice that names several, each one. */
  taxes: number[];
  total: RowReading<number | null>;
}

/** The recognition engine's own rows sometimes hold a number or a date together that the rows by height tear apart. */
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

/** A credit note names itself first, and then the invoice that it takes back. */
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
