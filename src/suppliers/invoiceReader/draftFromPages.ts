/*
 * Turns pieces of text with their places on the page into a normalized invoice draft. The pieces
 * are grouped into rows, from which the head and the product lines are read, and then the totals
 * are reconciled. This order matters: the printed subtotal helps to choose between two readings of
 * the lines, the lines help to complete the totals, and the completed total goes into the fields
 * and the fingerprint. What is missing or doubtful lowers the confidence and adds a warning, but
 * doesn't stop the reading.
 */
import { buildInvoiceFieldReading, type InvoiceDraftLine, type InvoiceFieldReading } from "./draftLine";
import { averageFieldConfidence, scoreInvoiceLines } from "./draftScore";
import { computeInvoiceFingerprint, type InvoiceIdentity } from "./fingerprint";
import type { RowReading } from "./head/fieldReading";
import { findCurrency, type HeaderFields, readHeaderFields } from "./headerFields";
import { type InvoiceDraft, type InvoiceHeadField, normalizeInvoiceDraft } from "./invoiceDraft";
import { type InvoiceDirection, invoiceReaderLimits } from "./limits";
import { extractInvoiceLinesFromRows } from "./lineTable";
import { reconcileTotals } from "./reconcileTotals";
import type { OcrPage, OcrRow } from "./textPage";
import { average, groupTextItemsIntoRows } from "./textRows";

interface PagesOfText {
  /**
   * Only the pieces of text are required. `readPages` fills in a missing page number from the
   * page's position and a missing `yTolerance` with 5.
   */
  pages: readonly (Pick<OcrPage, "items"> & Partial<OcrPage>)[];
  fileName?: string;
  mimeType?: string;
  /** The name of the reader that produced the pages. */
  sourceKind?: string;
  /**
   * The value "ocr" adds a warning that asks to confirm all data.
   */
  textMode?: string;
  direction?: InvoiceDirection;
  /**
   * These are hashed only when the invoice has no long enough CUFE and its number, issuer or date
   * is missing.
   */
  sourceBytes?: InvoiceIdentity["bytes"];
  originalFile?: File | null;
}

/**
 * Builds the draft of a printed invoice. All readers use this: the one for a PDF's own text, those for photos and
 * scans, and the cloud's.
 */
export async function buildInvoiceDraftFromPages({
  pages: givenPages,
  fileName = "factura",
  mimeType = "",
  sourceKind = "document-text",
  textMode = "embedded",
  direction = "inbound",
  sourceBytes = null,
  originalFile = null,
}: PagesOfText): Promise<InvoiceDraft> {
  const { pageNumbers, engineRows, rows, text } = readPages(givenPages);
  const head = readHeaderFields(rows, engineRows);
  // This takes the subtotal as printed. One completed from the lines would agree with whichever
  // lines it came from, and so couldn't tell the better reading.
  const lines = chooseLines(engineRows, rows, head.subtotal.value);
  const totals = reconcileTotals(head, lines);

  const fields = buildFieldReadings(head, totals.total, sourceKind);
  // The head and the lines count for half each, however many lines there are: 0.9 for the fields
  // and 0.8 for the lines give 0.85.
  const sureness = (averageFieldConfidence(fields) + average(lines.map((line) => line.confidence))) / 2;
  // Any of these limits the draft's confidence to 0.7, even if each value was read with certainty.
  // Otherwise the limit is 0.95.
  const needsAttention =
    totals.needAttention || !head.issueDate.value || head.issueDate.ambiguous || !head.documentNumber.value;

  const documentNumber = head.documentNumber.value;
  const issueDate = head.issueDate.value;
  const issuer = { taxId: head.issuerTaxId.value, name: head.issuerName.value };
  return normalizeInvoiceDraft({
    source: { kind: sourceKind, fileName, mimeType, pageCount: pageNumbers.length, textMode },
    direction,
    fingerprint: await computeInvoiceFingerprint({
      cufe: head.cufe,
      documentNumber,
      issuerTaxId: issuer.taxId,
      issueDate,
      total: totals.total,
      bytes: sourceBytes,
      text,
    }),
    documentType: head.documentType,
    documentNumber,
    issueDate,
    currency: findCurrency(text),
    cufe: head.cufe,
    issuer,
    lines,
    totals,
    confidence: Math.min(needsAttention ? 0.7 : 0.95, sureness),
    fields,
    warnings: [
      ...listDateWarnings(head.issueDate),
      ...totals.warnings,
      ...listMissingParts(lines, pageNumbers, documentNumber),
      ...(textMode === "ocr" ? ["El documento fue leído mediante OCR; confirma todos los datos antes de usarlo."] : []),
    ],
    originalFile,
  });
}

/**
 * No printed page has nearly as many pieces of text. Without this limit a malicious file could keep the device busy for
 * minutes.
 */
const MOST_PIECES_PER_PAGE = 5_000;

/**
 * Groups each page into rows in two ways: as its reader suggests, and by height alone. Which one reads better depends
 * on the invoice.
 */
function readPages(givenPages: PagesOfText["pages"]) {
  // Pages beyond the limit are dropped here, so they count neither in `pageCount` nor in the
  // warning about pages without products.
  const pages = givenPages.slice(0, invoiceReaderLimits.maxPages).map((page, index) => ({
    pageNumber: page.pageNumber || index + 1,
    items: page.items.slice(0, MOST_PIECES_PER_PAGE),
    yTolerance: page.yTolerance ?? 5,
  }));
  // Each page is grouped on its own, since pieces at the same height on two pages don't belong to
  // one row.
  const engineRows = pages.flatMap(({ items, ...options }) => groupTextItemsIntoRows(items, options));
  // The tolerance is at least 8 here: a page with 5 gets 8, and one with 12 keeps it. The row keys
  // are ignored, so a reader's wrong grouping can't affect both readings.
  const rows = pages.flatMap(({ items, pageNumber, yTolerance }) =>
    groupTextItemsIntoRows(items, { pageNumber, yTolerance: Math.max(8, yTolerance), respectRowKeys: false }),
  );
  const text = engineRows.map((row) => row.text).join("\n");
  // The shortened text serves to find the currency and, as a last resort, to compute the
  // fingerprint. A different limit would change such fingerprints of long invoices.
  return {
    pageNumbers: pages.map(({ pageNumber }) => pageNumber),
    engineRows,
    rows,
    text: text.slice(0, invoiceReaderLimits.maxTextCharacters),
  };
}

/**
 * Reads the lines from both groupings and keeps those with the higher score. On a tie the reader's
 * own grouping wins. With a subtotal of 34.500, two consistent lines that add up to it score 20 +
 * 100 = 120, while a single line of 12.000 scores 10 − 65 = −55.
 */
function chooseLines(engineRows: OcrRow[], rows: OcrRow[], subtotal: number | null): InvoiceDraftLine[] {
  const engineLines = extractInvoiceLinesFromRows(engineRows);
  const lines = extractInvoiceLinesFromRows(rows);
  return scoreInvoiceLines(lines, subtotal) > scoreInvoiceLines(engineLines, subtotal) ? lines : engineLines;
}

function buildFieldReadings(
  head: HeaderFields,
  total: number | null,
  source: string,
): Record<InvoiceHeadField, InvoiceFieldReading> {
  // Passing `undefined` as the confidence selects the default, which is that of the row, or 0
  // without a row. The calls below use this to replace it only in doubtful cases.
  const read = ({ value, row }: RowReading<string | number | null>, confidence = row?.confidence ?? 0) =>
    buildInvoiceFieldReading(value, { confidence, source, page: row?.page, bounds: row?.bounds });
  // The total wasn't printed legibly but follows from the other sums. Its 0.55, like the 0.45 of
  // an ambiguous date, falls into the low level, which ends below 0.65, and also lowers the
  // average for the whole draft.
  const isRebuilt = head.total.value === null && total !== null;
  return {
    documentNumber: read(head.documentNumber),
    issueDate: read(head.issueDate, head.issueDate.ambiguous ? 0.45 : undefined),
    issuerTaxId: read(head.issuerTaxId),
    issuerName: read(head.issuerName),
    total: read({ value: total, row: head.total.row }, isRebuilt ? 0.55 : undefined),
  };
}

/**
 * Gives at most one warning, and a missing date comes before an ambiguous one.
 */
function listDateWarnings({ value, ambiguous }: HeaderFields["issueDate"]): string[] {
  if (!value) return ["No se detectó una fecha de emisión válida; revísala en la factura."];
  if (!ambiguous) return [];
  return ["Se encontraron fechas de emisión diferentes; confirma cuál corresponde a esta factura."];
}

function listMissingParts(lines: InvoiceDraftLine[], pageNumbers: number[], documentNumber: string): string[] {
  const warnings: string[] = [];
  if (lines.length === 0) {
    warnings.push("No se pudieron separar productos con confianza. Revísalos y agrégalos manualmente.");
  }
  // A page counts as empty when no line names it as its source. Products on the first of three
  // pages alone give "2, 3".
  const emptyPages = pageNumbers.filter((page) => !lines.some((line) => line.page === page));
  // On a single page this would only repeat the warning above. Several pages without any product
  // get both.
  if (pageNumbers.length > 1 && emptyPages.length > 0) {
    warnings.push(
      `No se detectaron productos en las paginas ${emptyPages.join(", ")}. Verifica que no falten lineas antes de confirmar.`,
    );
  }
  if (!documentNumber) warnings.push("No se detectó el número de factura.");
  return warnings;
}
