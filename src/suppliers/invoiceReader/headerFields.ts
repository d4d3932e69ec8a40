import { findCufe } from "./head/cufe";
import type { RowReading } from "./head/fieldReading";
import { findInvoiceNumber } from "./head/invoiceNumber";
import { findInvoiceIssueDate } from "./head/issueDate";
import { findIssuerName, findIssuerTaxId } from "./head/issuer";
import { findLabelledAmount, summaryLabels } from "./head/labelledAmounts";
import type { OcrRow } from "./textPage";
import { wholeWords } from "./wholeWords";

/** What an invoice says outside its table of products, each with the row that says it. */
export interface HeaderFields {
  documentNumber: RowReading<string>;
  issueDate: RowReading<string> & { ambiguous: boolean };
  issuerTaxId: RowReading<string>;
  issuerName: RowReading<string>;
  cufe: string;
  subtotal: RowReading<number | null>;
  discount: RowReading<number | null>;
  tax: RowReading<number | null>;
  total: RowReading<number | null>;
}

/** The recognition engine's own rows sometimes hold a number or a date together that the rows by height tear apart. */
export function readHeaderFields(rows: readonly OcrRow[], engineRows: readonly OcrRow[]): HeaderFields {
  const allRows = [...rows, ...engineRows];
  const issuerTaxId = findIssuerTaxId(rows);
  return {
    documentNumber: findInvoiceNumber(allRows),
    issueDate: findInvoiceIssueDate(allRows),
    issuerTaxId,
    issuerName: findIssuerName(rows, issuerTaxId.row),
    cufe: findCufe(rows),
    subtotal: findLabelledAmount(rows, summaryLabels.subtotal),
    discount: findLabelledAmount(rows, summaryLabels.discount),
    tax: findLabelledAmount(rows, summaryLabels.tax),
    total: findLabelledAmount(rows, summaryLabels.total),
  };
}

const DOLLARS = new RegExp(String.raw`${wholeWords("USD").source}|US\$`, "iu");
const EUROS = new RegExp(`${wholeWords("EUR").source}|€`, "iu");

export function findCurrency(text: string): string {
  if (DOLLARS.test(text)) return "USD";
  return EUROS.test(text) ? "EUR" : "COP";
}
