/*
 * Drives one scan from the capability check to the finished draft. Progress events and the final
 * result both supply the scan id, which cancelling and cleaning up share. The pages' text becomes
 * the draft, and the PDF is copied into a file that goes with it. Cleanup runs last, whether the
 * reading succeeded, failed or was cancelled, so the copy has to be complete by then.
 */
import type { InvoiceScanProgress, InvoiceScanResult } from "../../core/native/invoiceScanner";
import { createAbortError, throwIfAborted } from "./cancellation";
import { buildDocumentDraft } from "./documentDraft";
import type { ReadingOptions } from "./invoiceAnalyzer";
import { type InvoiceDraft, normalizeInvoiceDraft } from "./invoiceDraft";
import { invoiceReaderLimits } from "./limits";
import { type nativeInvoiceScannerAdapter, nativeScanToOcrPages } from "./ocrAdapters";

export type NativeScanner = typeof nativeInvoiceScannerAdapter;

interface NativeScanOptions extends ReadingOptions {
  allowGallery?: boolean;
}

/**
 * The Record type makes the compiler ask for a label as soon as the scanner gets another stage.
 */
const STAGE_LABELS: Record<InvoiceScanProgress["stage"], string> = {
  launching: "Abriendo cámara",
  capturing: "Capturando páginas",
  processing: "Mejorando documento",
  ocr: "Reconociendo texto",
  compressing: "Preparando PDF seguro",
  complete: "Escaneo listo",
  cancelled: "Escaneo cancelado",
};

const { maxPages, maxBytes } = invoiceReaderLimits;

/** Takes photos of an invoice with the Android application's scanner and reads their text. */
export async function scanInvoiceNatively(
  scanner: NativeScanner,
  { direction, signal, onProgress, allowGallery = true }: NativeScanOptions,
): Promise<InvoiceDraft> {
  const { supported, captureReady, ocrReady } = await scanner.getCapabilities();
  if (!supported || !captureReady || !ocrReady) {
    throw new Error("El escáner nativo no está disponible. Puedes cargar una foto, PDF, XML o ZIP.");
  }
  throwIfAborted(signal);
  // Empty until the first progress event or the result arrives. While it is empty, there is
  // nothing to cancel or clean up.
  let scanId = "";
  const cancelScan = () => {
    // Nobody waits for this call, so a failure is swallowed here instead of becoming an unhandled
    // rejection.
    if (scanId) scanner.cancel(scanId).catch(() => {});
  };
  signal?.addEventListener("abort", cancelScan);
  const unsubscribe = await scanner.subscribeProgress((progress) => {
    scanId = progress.scanId;
    const { stage, page: current, totalPages: total } = progress;
    onProgress?.({ phase: "native", label: STAGE_LABELS[stage], current, total, scanId });
  });
  try {
    const scan = await scanner.scan({ pageLimit: maxPages, allowGallery });
    // A result without an id keeps the one from the progress events, so the cleanup below still
    // finds the scan.
    scanId = scan.scanId || scanId;
    // An abort during the scan wins even if the scanner delivered good pages.
    throwIfAborted(signal);
    if (scan.cancelled) throw createAbortError();
    // The await matters: with a bare return, the finally block would delete the scan while its PDF
    // is still being copied.
    return await readScan(scan, { direction, signal });
  } finally {
    signal?.removeEventListener("abort", cancelScan);
    unsubscribe();
    // The photos are deleted, since they aren't needed on the device any more.
    if (scanId) scanner.cleanup(scanId).catch(() => {});
  }
}

async function readScan(scan: InvoiceScanResult, { direction, signal }: ReadingOptions): Promise<InvoiceDraft> {
  const pages = nativeScanToOcrPages(scan);
  if (pages.length === 0) throw new Error("El escáner nativo no devolvió páginas válidas.");
  // A failed copy doesn't fail the scan. It counts as no PDF, and the draft gets a warning
  // instead.
  const pdf = await copyNativeScanPdf(scan).catch(() => null);
  throwIfAborted(signal);
  const kind = { sourceKind: "native-mlkit", textMode: "ocr", direction, mimeType: "application/pdf" };
  const draft = await buildDocumentDraft(pages, pdf, { ...kind, fileName: "factura-escaneada.pdf" });
  if (pdf) return draft;
  const warning = "No fue posible copiar el PDF nativo; conserva una copia externa antes de confirmar.";
  return normalizeInvoiceDraft({ ...draft, warnings: [...draft.warnings, warning] });
}

/** Copies the scanner's PDF, because the original is deleted together with the scan. */
async function copyNativeScanPdf({ scanId, pdf }: InvoiceScanResult): Promise<File | null> {
  // An unstated size counts as 0 and passes. The limit is applied again below to the bytes that
  // really came.
  if (!pdf?.webPath || (pdf.sizeBytes ?? 0) > maxBytes) return null;
  const response = await fetch(pdf.webPath, { cache: "no-store" });
  const content = response.ok ? await response.blob() : null;
  if (!content?.size || content.size > maxBytes) return null;
  // The id "scan-1" gives "factura-escaneada-scan-1.pdf", and an empty id gives
  // "factura-escaneada-native.pdf".
  return new File([content], `factura-escaneada-${scanId.slice(0, 40) || "native"}.pdf`, { type: "application/pdf" });
}
