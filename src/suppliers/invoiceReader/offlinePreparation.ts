import { withTimeout } from "../../core/runtime/timeLimits";
import { askOverPort, PREPARE_INVOICE_OCR } from "../../core/runtime/workerMessages";
import type { OfflineReadiness } from "./invoiceAnalyzer";

/** On a first visit the service worker may still be installing. During development there is none. */
const WORKER_LIMIT_MS = 10_000;
/** The files have about fifteen megabytes. */
const DOWNLOAD_LIMIT_MS = 60_000;

type OcrFiles = Required<Pick<OfflineReadiness, "requested" | "ready" | "cachedCount" | "totalCount" | "reason">>;

/** Downloads the files that are needed to read photos and PDFs without a network. */
export async function prepareOfflineOcrAssets(): Promise<OfflineReadiness> {
  if (!navigator.serviceWorker) return { supported: false, requested: false };
  const registration = await withTimeout(navigator.serviceWorker.ready, WORKER_LIMIT_MS).catch(() => null);
  const worker = navigator.serviceWorker.controller ?? registration?.active ?? registration?.waiting;
  if (!worker) return { supported: true, requested: false };

  const [files, ...libraries] = await Promise.all([
    requestOfflineOcrCache(worker),
    hasWorked(import("tesseract.js")),
    hasWorked(loadPdfReader()),
  ]);
  const libraryReady = libraries.every(Boolean);
  const ready = files.ready && libraryReady;
  const reason = files.ready && !libraryReady ? "libraries_incomplete" : files.reason;
  return { ...files, supported: true, serviceWorkerReady: files.ready, libraryReady, ready, reason };
}

/** Loads the files so that the service worker caches them. */
async function loadPdfReader(): Promise<void> {
  const { pdfReaderFiles } = await import("../../core/documents/pdfReader");
  const answers = await Promise.all(pdfReaderFiles.map((address) => fetch(address, { cache: "reload" })));
  if (!answers.every(({ ok }) => ok)) throw new Error("pdf-worker-offline-cache-failed");
}

const hasWorked = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  );

export async function requestOfflineOcrCache(
  worker: Parameters<typeof askOverPort>[0],
  { timeoutMs = DOWNLOAD_LIMIT_MS } = {},
): Promise<OcrFiles> {
  const none = { requested: true, ready: false, cachedCount: 0, totalCount: 0 };
  try {
    const question = { type: PREPARE_INVOICE_OCR };
    const answer = await askOverPort<Partial<OcrFiles>>(worker, question, Math.max(1_000, timeoutMs));
    const { cachedCount = 0, totalCount = 0 } = answer;
    const ready = Boolean(answer.ready) && totalCount > 0 && cachedCount >= totalCount;
    return { requested: true, ready, cachedCount, totalCount, reason: ready ? "" : "assets_incomplete" };
  } catch (error) {
    // Sending the message throws this error when the worker no longer exists.
    if (error instanceof DOMException) return { ...none, requested: false, reason: "service_worker_message_failed" };
    return { ...none, reason: "service_worker_timeout" };
  }
}
