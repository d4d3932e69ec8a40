import type { PDFDocumentProxy, PDFPageProxy } from "pdfjs-dist";
import { createTextReader, startTesseract } from "../../core/documents/ocrEngine";
import {
  askPdfReader,
  drawPdfPage,
  loadPdfReader,
  type PdfReader,
  readPdfTextLayer,
} from "../../core/documents/pdfPages";
import type { CatalogImportProgress, CatalogImportResult } from "./importResult";
import { readMenuPicture } from "./ocrLines";
import { buildReviewItemsFromPages, type CatalogPage } from "./parseCatalogText";
import { listPdfLines } from "./pdfColumns";
import { canvasToWebpDataUrl, extractPdfPageImages } from "./pdfImages";
import { separatePrices } from "./textLines";

const MAX_BYTES = 30 * 1_024 * 1_024;
const MOST_PAGES = 160;
/** The most pictures of a whole file. A page has a limit of its own. */
const MOST_IMAGES = 96;
/** A page with less text is a scanned picture. Its only letters are the page's number or the scanner's name. */
const LEAST_TEXT = 24;
const OCR_SCALE = 1.7;
const SCAN_QUALITY = 0.82;

type ReportProgress = (progress: CatalogImportProgress) => void;

/** Reads a catalog or menu on the device. */
export async function importCatalogPdf(
  file: File,
  onProgress: ReportProgress = () => {},
): Promise<CatalogImportResult> {
  if (file.type !== "application/pdf") throw new Error("Selecciona un archivo PDF valido.");
  if (file.size > MAX_BYTES) throw new Error("El PDF supera el limite seguro de 30 MB.");
  const reader = await loadPdfReader();
  const pdf = reader.openPdf(new Uint8Array(await file.arrayBuffer()));
  try {
    const document = await askPdfReader(pdf.document);
    const { numPages } = document;
    if (numPages > MOST_PAGES) {
      throw new Error(`El PDF tiene ${numPages} paginas. El limite por importacion es ${MOST_PAGES}.`);
    }
    const pages = await readPages(document, reader, onProgress);
    return buildReviewItemsFromPages(separatePrices(pages), file.name || undefined);
  } finally {
    pdf.close();
  }
}

async function readPages(
  document: PDFDocumentProxy,
  reader: PdfReader,
  onProgress: ReportProgress,
): Promise<CatalogPage[]> {
  const total = document.numPages;
  const pages: CatalogPage[] = [];
  const reportScan = (current: number) =>
    onProgress({ current, total, label: `Reconociendo texto escaneado en pagina ${pages.length + 1}` });
  const scans = createTextReader(() => startTesseract((fraction) => reportScan(pages.length + fraction)));
  let imageBudget = MOST_IMAGES;
  try {
    for (let pageNumber = 1; pageNumber <= total; pageNumber++) {
      onProgress({ current: pageNumber, total, label: `Leyendo pagina ${pageNumber} de ${total}` });
      const page = await askPdfReader(document.getPage(pageNumber));
      let lines = listPdfLines(await readPdfTextLayer(page));
      // Products without their photos are better than none.
      const images = imageBudget > 0 ? await extractPdfPageImages(reader, page).catch(() => []) : [];
      if (lines.join(" ").length < LEAST_TEXT) {
        reportScan(pageNumber);
        const picture = await renderPdfPageForOcr(page);
        lines = (await readMenuPicture(scans, picture)).text.split("\n");
        if (images.length === 0 && imageBudget > 0) images.push(await canvasToWebpDataUrl(picture, SCAN_QUALITY));
        // Phones limit the pixels that a page may use, and count those of canvases that are no longer needed.
        picture.width = 0;
      }
      pages.push({ pageNumber, lines, images: images.slice(0, imageBudget) });
      imageBudget -= images.length;
      page.cleanup();
    }
  } finally {
    scans.dispose();
  }
  return pages;
}

function renderPdfPageForOcr(page: PDFPageProxy): Promise<HTMLCanvasElement> {
  return drawPdfPage(page, OCR_SCALE, "No fue posible preparar la pagina para OCR.");
}
