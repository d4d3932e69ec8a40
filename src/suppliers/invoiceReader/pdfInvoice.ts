/*
 * Reads a PDF invoice page by page and builds a draft from the text. Each page's own text layer is
 * tried first, and only if that isn't reliable is the page drawn and given to the recognizer.
 * Pages are handled one after another, with the abort signal checked in between, and the opened
 * PDF is closed however the reading ends.
 */
import type { PDFPageProxy } from "pdfjs-dist";
import { askPdfReader, drawPdfPage, loadPdfReader, readPdfTextLayer } from "../../core/documents/pdfPages";
import type { OpenedPdf } from "../../core/documents/pdfReader";
import { throwIfAborted, untilAborted } from "./cancellation";
import { buildDocumentDraft } from "./documentDraft";
import type { ReadingOptions } from "./invoiceAnalyzer";
import type { InvoiceDraft } from "./invoiceDraft";
import { invoiceReaderLimits } from "./limits";
import { refuseForeignScripts } from "./pdfScripts";
import { assessPdfTextLayer } from "./pdfTextLayer";
import type { OcrPage, RawOcrItem } from "./textPage";
import type { InvoiceOcrRecognizer } from "./textRecognition";

/** The scale at which a page is drawn for text recognition. It gives 130 dots per inch for a page of the usual size. */
const OCR_SCALE = 1.8;

export async function analyzeInvoicePdf(
  file: File,
  options: ReadingOptions,
  recognizer: InvoiceOcrRecognizer,
): Promise<InvoiceDraft> {
  const { openPdf } = await loadPdfReader();
  const pdf = openPdf(new Uint8Array(await file.arrayBuffer()));
  try {
    // The loop inside looks at the signal only between its steps. This wrapper is there for an
    // abort that comes during one.
    const pages = await untilAborted(options.signal, readPages(pdf, options, recognizer));
    // A single recognised page is enough to make the whole document "hybrid".
    const textMode = pages.some(({ isRecognised }) => isRecognised) ? "hybrid" : "embedded";
    const kind = { sourceKind: "pdf", textMode, direction: options.direction, mimeType: "application/pdf" };
    // The await keeps the PDF open until the draft is built or has failed.
    return await buildDocumentDraft(
      pages.map(({ page }) => page),
      file,
      kind,
    );
  } finally {
    pdf.close();
  }
}

interface ReadPage {
  page: OcrPage;
  /** True when the text was recognised from a picture of the page, because the PDF's own text wasn't sufficient. */
  isRecognised: boolean;
}

async function readPages(
  pdf: OpenedPdf,
  { signal, onProgress }: ReadingOptions,
  recognizer: InvoiceOcrRecognizer,
): Promise<ReadPage[]> {
  const document = await askPdfReader(pdf.document);
  const total = document.numPages;
  const { maxPages } = invoiceReaderLimits;
  // Checked before any page is loaded, so a document that is too long costs little time.
  if (total > maxPages) throw new Error(`La factura tiene ${total} páginas. El límite es ${maxPages}.`);
  await refuseForeignScripts(document);
  const pages: ReadPage[] = [];
  // PDF.js counts pages from 1, so the same number serves for the request, the progress and the
  // result.
  for (let current = 1; current <= total; current += 1) {
    throwIfAborted(signal);
    onProgress?.({ phase: "pdf", current, total, label: `Leyendo página ${current} de ${total}` });
    const source = await askPdfReader(document.getPage(current));
    // The document was checked once before the loop. Each page has its own check, which must pass
    // before its text is read or it is drawn.
    await refuseForeignScripts(source);
    const items = await readItems(source);
    if (assessPdfTextLayer(items).reliable) {
      pages.push({ page: { pageNumber: current, items, yTolerance: 4 }, isRecognised: false });
    } else {
      onProgress?.({ phase: "ocr", current, total, label: `Reconociendo página ${current} de ${total}` });
      const picture = await renderPdfPageForOcr(source);
      // Drawing can take a while, so an abort in the meantime is noticed before the recognition
      // starts.
      throwIfAborted(signal);
      pages.push({ page: await recognizer.recognize(picture, current), isRecognised: true });
    }
    // Releases what PDF.js holds for this page before the next is loaded. If a step above throws,
    // closing the whole PDF takes its place.
    source.cleanup();
  }
  return pages;
}

async function readItems(page: PDFPageProxy): Promise<RawOcrItem[]> {
  // At scale 1 the page's height is in the same units as the text positions, which the subtraction
  // below needs.
  const { height: pageHeight } = page.getViewport({ scale: 1 });
  return (await readPdfTextLayer(page)).map((piece) => {
    // The transform has six numbers, and the last two are the place of the text.
    const [x = 0, y = 0] = piece.transform.slice(4);
    const [width, height] = [Math.abs(piece.width), Math.abs(piece.height)];
    // PDF heights count up from the bottom, while the items count down from the top. On a page 800
    // high, a text at 700 with a height of 12 gets y = 88. Text that reaches over the top edge is
    // set to 0.
    return { text: piece.str, x, y: Math.max(0, pageHeight - y - height), width, height, confidence: 0.98 };
  });
}

async function renderPdfPageForOcr(page: PDFPageProxy): Promise<HTMLCanvasElement> {
  // This is the browser's document, not the PDF that readPages calls by the same name. Without it
  // there is no canvas to draw on.
  if (typeof document === "undefined") throw new Error("El OCR de PDF requiere un navegador compatible.");
  return drawPdfPage(page, OCR_SCALE, "No fue posible preparar la página para reconocimiento.");
}
