import type { PDFPageProxy } from "pdfjs-dist";
import { withTimeout } from "../../core/runtime/timeLimits";
import { throwIfAborted, untilAborted } from "./cancellation";
import { buildDocumentDraft } from "./documentDraft";
import type { ReadingOptions } from "./invoiceAnalyzer";
import type { InvoiceDraft } from "./invoiceDraft";
import { invoiceReaderLimits } from "./limits";
import type { OpenedPdf } from "./pdfReader";
import { assessPdfTextLayer } from "./pdfTextLayer";
import type { OcrPage, RawOcrItem } from "./textPage";
import type { InvoiceOcrRecognizer } from "./textRecognition";
import { drawOnWhite } from "./whitePage";

const CANT_OPEN = "No fue posible abrir el PDF. Confirma que no esté dañado ni protegido con contraseña.";

/** For each thing asked of the reader. It starts its worker and unpacks the pictures of scanned sheets, on old phones too. */
const STEP_LIMIT_MS = 30_000;
/** The text of a full page takes them a second or two, and for ever where it has no end. */
const TEXT_LIMIT_MS = 10_000;
/** Many times what stands on ten full pages. */
const MOST_TEXTS = 20_000;

/** 130 dots an inch for a page of the usual size. */
const OCR_SCALE = 1.8;
/** Some scanners call a sheet a metre high. */
const LONGEST_SIDE = 3_000;

export async function analyzeInvoicePdf(
  file: File,
  options: ReadingOptions,
  recognizer: InvoiceOcrRecognizer,
): Promise<InvoiceDraft> {
  const { openPdf } = await loadReader();
  const pdf = openPdf(new Uint8Array(await file.arrayBuffer()));
  try {
    const pages = await untilAborted(options.signal, readPages(pdf, options, recognizer));
    const textMode = pages.some(({ isRecognised }) => isRecognised) ? "hybrid" : "embedded";
    const kind = { sourceKind: "pdf", textMode, direction: options.direction, mimeType: "application/pdf" };
    return await buildDocumentDraft(
      pages.map(({ page }) => page),
      file,
      kind,
    );
  } finally {
    pdf.close();
  }
}

async function loadReader() {
  try {
    const reader = await import("./pdfReader");
    await reader.fetchPdfWorker();
    return reader;
  } catch (cause) {
    throw new Error("No se pudo cargar el lector de PDF. Conéctate a internet e inténtalo de nuevo.", { cause });
  }
}

interface ReadPage {
  page: OcrPage;
  /** As a picture, since its own text says too little. */
  isRecognised: boolean;
}

async function readPages(
  pdf: OpenedPdf,
  { signal, onProgress }: ReadingOptions,
  recognizer: InvoiceOcrRecognizer,
): Promise<ReadPage[]> {
  const document = await ask(pdf.document);
  const total = document.numPages;
  const { maxPages } = invoiceReaderLimits;
  if (total > maxPages) throw new Error(`La factura tiene ${total} páginas. El límite es ${maxPages}.`);
  const pages: ReadPage[] = [];
  for (let current = 1; current <= total; current += 1) {
    throwIfAborted(signal);
    onProgress?.({ phase: "pdf", current, total, label: `Leyendo página ${current} de ${total}` });
    const source = await ask(document.getPage(current));
    const items = await ask(readTextLayer(source), TEXT_LIMIT_MS);
    if (assessPdfTextLayer(items).reliable) {
      pages.push({ page: { pageNumber: current, items, yTolerance: 4 }, isRecognised: false });
    } else {
      onProgress?.({ phase: "ocr", current, total, label: `Reconociendo página ${current} de ${total}` });
      const picture = await renderPdfPageForOcr(source);
      throwIfAborted(signal);
      pages.push({ page: await recognizer.recognize(picture, current), isRecognised: true });
    }
    source.cleanup();
  }
  return pages;
}

/** What the reader can't do, or not within its time, no other try will. */
async function ask<Answer>(work: Promise<Answer>, limitMs = STEP_LIMIT_MS): Promise<Answer> {
  try {
    return await withTimeout(work, limitMs);
  } catch (cause) {
    throw new Error(CANT_OPEN, { cause });
  }
}

async function readTextLayer(page: PDFPageProxy): Promise<RawOcrItem[]> {
  const { height: pageHeight } = page.getViewport({ scale: 1 });
  const items: RawOcrItem[] = [];
  const parts = page.streamTextContent().getReader();
  for (let part = await parts.read(); !part.done; part = await parts.read()) {
    for (const { str = "", transform, width, height } of part.value.items) {
      if (!str.trim()) continue;
      const y = Math.max(0, pageHeight - transform[5] - Math.abs(height));
      items.push({ text: str, x: transform[4], y, width: Math.abs(width), height: Math.abs(height), confidence: 0.98 });
    }
    if (items.length > MOST_TEXTS) throw new Error("pdf-text-without-end");
  }
  return items;
}

export async function renderPdfPageForOcr(page: PDFPageProxy, wantedScale = OCR_SCALE): Promise<HTMLCanvasElement> {
  const { width, height } = page.getViewport({ scale: 1 });
  const scale = Math.min(wantedScale, LONGEST_SIDE / Math.max(width, height));
  const viewport = page.getViewport({ scale });
  const canvasContext = preparePaper(viewport);
  // As for a printer: drawing for the screen stands still while the person looks at something else.
  await ask(page.render({ canvas: null, canvasContext, viewport, intent: "print" }).promise);
  return canvasContext.canvas;
}

function preparePaper(size: { width: number; height: number }): CanvasRenderingContext2D {
  if (typeof document === "undefined") throw new Error("El OCR de PDF requiere un navegador compatible.");
  try {
    return drawOnWhite(null, size);
  } catch (cause) {
    throw new Error("No fue posible preparar la página para reconocimiento.", { cause });
  }
}
