import { collapseOcrText, countMatchingPatterns, type OcrItem } from "./textPage";

interface TextLayerVerdict {
  /** True when the page can be read from its own text, without recognising a picture of it. */
  reliable: boolean;
  textLength: number;
  itemCount: number;
  invoiceSignals: number;
  tableSignals: number;
  numericItems: number;
}

const INVOICE_SIGNALS = [
  /\b(factura|invoice|cuenta de cobro|nota (cr[ée]dito|d[ée]bito))\b/i,
  /\b(nit|cufe|cude|rut)\b/i,
  /\b(fecha|20\d\d[-/]\d{1,2}[-/]\d{1,2})\b/i,
  /\b((subtotal|iva|impuesto)\b|total\s+(a pagar\s+)?[a-z\d])/i,
];
const TABLE_SIGNALS = [
  /\b(descripci[óo]n|producto|concepto|detalle)\b/i,
  /\b(cantidad|cant|unidad)\b/i,
  /\b((valor|precio) unitario|vr\.? ?unitario)\b/i,
  /\b(importe|valor total|total)\b/i,
];
const NUMBER = /(^|\s)\d+([.,]\d{1,3})*(\s|$)/;

/**
 * Decides whether a page's own text contains the invoice. Scanned pages often carry only a few words, such as a stamp
 * or the scanner's name.
 */
export function assessPdfTextLayer(items: readonly Partial<Pick<OcrItem, "text" | "x" | "y">>[]): TextLayerVerdict {
  const texts = items.map(({ text }) => collapseOcrText(text)).filter(Boolean);
  const joined = texts.join(" ");
  const invoiceSignals = countMatchingPatterns(joined, INVOICE_SIGNALS);
  const tableSignals = countMatchingPatterns(joined, TABLE_SIGNALS);
  const numericItems = texts.filter((text) => NUMBER.test(text)).length;
  const placedItems = items.filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y)).length;
  const looksLikeInvoice = invoiceSignals >= 3 && numericItems >= 2;
  const looksLikeTable = tableSignals >= 3 && numericItems >= 3 && placedItems >= 6;
  return {
    reliable: joined.length >= 80 && texts.length >= 6 && (looksLikeInvoice || looksLikeTable),
    textLength: joined.length,
    itemCount: texts.length,
    invoiceSignals,
    tableSignals,
    numericItems,
  };
}
