/*
 * Sends each chosen file to the reader for its format and ties every reading to the life of its
 * screen. Both analyze and scanNative go through follow, which gives them a controller of their
 * own and keeps it in a shared set until they settle. A ZIP is unpacked first, and its reader gets
 * a callback that treats an entry like a file chosen on its own. Photos and PDFs share one text
 * recogniser per call, which is disposed when that call ends.
 */
import { throwIfAborted, untilAborted } from "./cancellation";
import type { InvoiceAnalyzer, ReadingOptions } from "./invoiceAnalyzer";
import type { InvoiceDraft } from "./invoiceDraft";
import { validateInvoiceFile } from "./invoiceIntake";
import { analyzeInvoicePhoto } from "./invoicePhoto";
import { invoiceDirections } from "./limits";
import { type NativeScanner, scanInvoiceNatively } from "./nativeScan";
import { invoiceOcrAssets, nativeInvoiceScannerAdapter } from "./ocrAdapters";
import { prepareOfflineOcrAssets } from "./offlinePreparation";
import { analyzeInvoicePdf } from "./pdfInvoice";
import { createInvoiceOcrRecognizer, type InvoiceOcrRecognizer } from "./textRecognition";
import { readUblInvoiceFile } from "./ublInvoice";
import { analyzeInvoiceZip } from "./zipInvoice";

interface AnalyzerOptions {
  ocrAssets?: typeof invoiceOcrAssets;
  nativeAdapter?: NativeScanner;
}

export function createInvoiceAnalyzer({
  ocrAssets = invoiceOcrAssets,
  nativeAdapter = nativeInvoiceScannerAdapter,
}: AnalyzerOptions = {}): InvoiceAnalyzer {
  // The controllers of unfinished readings. It is what dispose aborts, so a reading has to be in
  // here while it runs.
  const running = new Set<AbortController>();

  /** Runs a reading with a signal of its own. It is aborted by the caller's signal, and when the screen closes. */
  async function follow<Options extends ReadingOptions, Result>(
    options: Options,
    read: (options: Options) => Promise<Result>,
  ): Promise<Result> {
    const reading = new AbortController();
    const abort = () => reading.abort();
    // A signal that is already aborted doesn't fire its event again, so the listener below would
    // miss it.
    if (options.signal?.aborted) abort();
    options.signal?.addEventListener("abort", abort);
    running.add(reading);
    try {
      const direction = options.direction === "outbound" ? options.direction : invoiceDirections.INBOUND;
      // The await matters: without it the finally block would run at once, and neither the
      // caller's signal nor dispose could reach the reading any more.
      return await read({ ...options, direction, signal: reading.signal });
    } finally {
      running.delete(reading);
      options.signal?.removeEventListener("abort", abort);
    }
  }

  return {
    prepareOfflineOcrAssets,
    async getNativeCapabilities() {
      const capabilities = await nativeAdapter.getCapabilities();
      // The cleanup runs in the background, and its failure must not hide the capabilities.
      if (capabilities.native) nativeAdapter.cleanupExpired().catch(() => {});
      return capabilities;
    },
    scanNative: (options = {}) => follow(options, (reading) => scanInvoiceNatively(nativeAdapter, reading)),
    async analyze(file, options = {}) {
      const { extension, mimeType } = validateInvoiceFile(file);
      const isZip = extension === "zip" || mimeType.includes("zip");
      return follow(options, async (reading) => {
        const recognizer = createInvoiceOcrRecognizer({ assets: ocrAssets, onProgress: reading.onProgress });
        const readEntry = (entry: File) => readSingleFile(entry, reading, recognizer);
        try {
          // The check comes first so that a withdrawn file gives a message that says what to do,
          // not an error from some parser.
          await untilAborted(reading.signal, assertStillThere(file));
          const draft = isZip ? analyzeInvoiceZip(file, reading, readEntry) : readEntry(file);
          // Waiting here keeps the recogniser alive until the draft is ready. An abort ends the
          // wait even if the reader itself doesn't respond to it.
          return await untilAborted(reading.signal, draft);
        } finally {
          recognizer.dispose();
        }
      });
    },
    dispose() {
      for (const reading of running) reading.abort();
    },
  };
}

/**
 * Throws when the file can't be read any more. Phones withdraw a chosen file when it changes, or when the application
 * that provided it ends.
 */
async function assertStillThere(file: File): Promise<void> {
  try {
    // One byte is enough to find out, whatever the size of the file.
    await file.slice(0, 1).arrayBuffer();
  } catch (cause) {
    throw new Error("El archivo ya no está disponible. Elígelo de nuevo.", { cause });
  }
}

/**
 * Entries of a ZIP arrive here without having been checked, so the file is validated again. The
 * order decides when extension and type disagree: a ".jpg" with the type of a PDF is read as a
 * PDF. A ZIP passes the validation but matches no reader, so it ends at the error below.
 */
async function readSingleFile(
  file: File,
  options: ReadingOptions,
  recognizer: InvoiceOcrRecognizer,
): Promise<InvoiceDraft> {
  const { extension, mimeType } = validateInvoiceFile(file);
  throwIfAborted(options.signal);
  if (extension === "xml" || mimeType.includes("xml")) return readUblInvoiceFile(file, options);
  if (extension === "pdf" || mimeType === "application/pdf") return analyzeInvoicePdf(file, options, recognizer);
  const isPhoto = ["jpg", "jpeg", "png", "webp"].includes(extension) || mimeType.startsWith("image/");
  if (isPhoto) return analyzeInvoicePhoto(file, options, recognizer);
  throw new Error("No fue posible reconocer el formato de la factura.");
}
