/*
 * Wraps the shell's scanner plugin and turns its loose answers into results with fixed fields. A
 * scan goes out with a bounded page count and comes back through `describeScan`, which adds
 * addresses that the page can load; progress events pass through `describeProgress` on their way
 * to the listener. The `scanId` in a result is what cancelling and cleaning up refer to. Short
 * questions run under a time limit, while scanning and cancelling don't.
 */
import { Capacitor, type PluginListenerHandle, registerPlugin } from "@capacitor/core";
import {
  callNativePlugin,
  isNativePluginNotImplemented,
  isQuorviNativeAndroid,
  subscribeToPlugin,
  withNativePluginTimeout,
} from "./nativeBridge";

/** Photographs a paper invoice and reads its text on the device. */
export interface InvoiceScannerCapabilities {
  supported: boolean;
  native: boolean;
  captureReady: boolean;
  ocrReady: boolean;
  platform: string;
  maxPages: number;
  maxRepresentationBytes: number;
  jpeg: boolean;
  pdf: boolean;
  reason?: string;
}

/**
 * Only the corner is certain. The extent may come as a size or as the opposite edges, so a reader
 * has to cope with either.
 */
interface TextBox {
  left: number;
  top: number;
  width?: number;
  right?: number;
  height?: number;
  bottom?: number;
}

interface RecognisedText {
  text?: string;
  confidence?: number;
  box?: TextBox;
}

interface PluginPage {
  uri?: string;
  imageUri?: string;
  text?: string;
  confidence?: number;
  blocks?: { lines?: (RecognisedText & { elements?: RecognisedText[] })[] }[];
}

interface PluginPdf {
  uri?: string;
  imageUri?: string;
  sizeBytes?: number;
}

/**
 * After `describeScan` both addresses hold the same value, or an empty string when the plugin gave
 * neither.
 */
export interface ScannedPage extends PluginPage {
  uri: string;
  imageUri: string;
  /** The address that the page can load. */
  webPath?: string;
}

export interface InvoiceScanResult {
  scanId: string;
  cancelled: boolean;
  native: true;
  pages: ScannedPage[];
  pdf: (PluginPdf & { webPath?: string }) | null;
  resultWebPath?: string;
}

/**
 * A list at run time as well as a type, because stages that arrive from the plugin are checked
 * against it.
 */
const PROGRESS_STAGES = [
  "launching",
  "capturing",
  "processing",
  "ocr",
  "compressing",
  "complete",
  "cancelled",
] as const;

export interface InvoiceScanProgress {
  scanId: string;
  stage: (typeof PROGRESS_STAGES)[number];
  page: number;
  totalPages: number;
}

interface PluginScan {
  scanId?: string;
  cancelled?: boolean;
  pages?: PluginPage[];
  pdf?: PluginPdf | null;
  resultUri?: string;
}

interface CancelAnswer {
  requested: boolean;
  scanId: string;
  requiresUserDismissal: boolean;
}

interface InvoiceScannerPlugin {
  getCapabilities(): Promise<InvoiceScannerCapabilities>;
  scanInvoiceDocument(options: { pageLimit: number; allowGallery: boolean }): Promise<PluginScan>;
  cancelInvoiceScan(options: { scanId: string }): Promise<CancelAnswer>;
  cleanupInvoiceScan(options: { scanId: string }): Promise<{ cleaned: boolean }>;
  cleanupExpiredInvoiceScans(options: { maxAgeMs: number }): Promise<{ cleaned: boolean; deleted: number }>;
  addListener(event: "invoiceScanProgress", listener: (progress: object) => void): Promise<PluginListenerHandle>;
}

const QuorviInvoiceScanner = registerPlugin<InvoiceScannerPlugin>("QuorviInvoiceScanner");

/**
 * Bounds the request and the progress counts alike, and is also the number reported when the
 * scanner isn't available.
 */
const MAX_PAGES = 10;
const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

export async function getNativeInvoiceScannerCapabilities(): Promise<InvoiceScannerCapabilities> {
  // The last argument is the answer for a missing scanner. Its `reason` separates a shell that
  // needs an update from a page in a browser.
  return callInTime("invoice-scanner-capabilities", () => QuorviInvoiceScanner.getCapabilities(), {
    supported: false,
    native: false,
    captureReady: false,
    ocrReady: false,
    platform: Capacitor.getPlatform() || "web",
    maxPages: MAX_PAGES,
    maxRepresentationBytes: 12 * 1024 * 1024,
    jpeg: false,
    pdf: false,
    reason: isQuorviNativeAndroid() ? "native_update_required" : "web_runtime",
  });
}

/** Without a time limit: the person is turning pages. */
export async function scanNativeInvoiceDocument({
  pageLimit = MAX_PAGES,
  allowGallery = true,
} = {}): Promise<InvoiceScanResult> {
  if (!isQuorviNativeAndroid()) throw createScannerError("native-android-required");
  // Fractions are cut off before the bounds apply: 2.9 gives 2, 25 gives 10 and -3 gives 1. For 0
  // and NaN the fallback applies first, so they give 10.
  const limit = Math.min(MAX_PAGES, Math.max(1, Math.trunc(pageLimit) || MAX_PAGES));
  try {
    return describeScan(await QuorviInvoiceScanner.scanInvoiceDocument({ pageLimit: limit, allowGallery }));
  } catch (error) {
    throw isNativePluginNotImplemented(error) ? createScannerError("native-update-required") : error;
  }
}

export async function subscribeNativeInvoiceScanProgress(
  listener: (progress: InvoiceScanProgress) => void,
): Promise<() => void> {
  // Returns a function that does nothing, so callers can unsubscribe without asking where they
  // run.
  if (!isQuorviNativeAndroid()) return () => {};
  return subscribeToPlugin(() =>
    QuorviInvoiceScanner.addListener("invoiceScanProgress", (progress) => listener(describeProgress(progress))),
  );
}

export function cancelNativeInvoiceScan(scanId: string): Promise<CancelAnswer> {
  const neutral = { requested: false, scanId: "", requiresUserDismissal: false };
  return callNativePlugin(() => QuorviInvoiceScanner.cancelInvoiceScan({ scanId }), neutral);
}

export function cleanupNativeInvoiceScan(scanId: string): Promise<{ cleaned: boolean }> {
  // Held in a constant because it has one field more than the declared answer, which TypeScript
  // would refuse in an object written straight into the call.
  const neutral = { cleaned: false, scanId };
  return callInTime("invoice-scanner-cleanup", () => QuorviInvoiceScanner.cleanupInvoiceScan({ scanId }), neutral);
}

export function cleanupExpiredNativeInvoiceScans(maxAgeMs = DAY_MS): Promise<{ cleaned: boolean; deleted: number }> {
  // Kept between one minute and seven days: 1,000 ms becomes 60,000, and 0 or NaN also gives a
  // minute. The neutral answer below repeats the age as it was asked for, not this one.
  const age = Math.min(7 * DAY_MS, Math.max(MINUTE_MS, maxAgeMs || MINUTE_MS));
  const call = () => QuorviInvoiceScanner.cleanupExpiredInvoiceScans({ maxAgeMs: age });
  const neutral = { cleaned: false, deleted: 0, maxAgeMs };
  return callInTime("invoice-scanner-cleanup-expired", call, neutral);
}

/** A scanner that hangs is a failure to tell; the neutral answer would call it missing. */
function callInTime<Answer>(label: string, call: () => Promise<Answer>, neutral: NoInfer<Answer>): Promise<Answer> {
  // The limit sits inside the call, so running out of time reaches `callNativePlugin` as an error
  // of the call. Passing undefined leaves the length of the limit to the helper.
  return callNativePlugin(() => withNativePluginTimeout(call(), undefined, label), neutral);
}

function createScannerError(reason: string): Error {
  // The reason "native-update-required" gives the message "invoice-scan-native-update-required"
  // and the code "invoice_scan_native_update_required".
  const message = `invoice-scan-${reason}`;
  return Object.assign(new Error(message), { code: message.replaceAll("-", "_") });
}

function describeScan({ scanId = "", cancelled, pages, pdf, resultUri }: PluginScan): InvoiceScanResult {
  // Pages that came with a cancelled scan are dropped, but the `scanId` stays so that the scan can
  // still be cleaned up.
  if (cancelled) return { scanId, cancelled: true, native: true, pages: [], pdf: null };
  return {
    scanId,
    cancelled: false,
    native: true,
    pages: (pages ?? []).map((page) => {
      // An empty `imageUri` falls back to `uri` too, which is why this isn't `??`.
      const address = page.imageUri || page.uri || "";
      // The plugin's page is spread first, so that the chosen address replaces both of its own.
      return { ...page, uri: address, imageUri: address, ...convertAddress(address) };
    }),
    pdf: pdf ? { ...pdf, ...convertAddress(pdf.uri || pdf.imageUri) } : null,
    resultWebPath: convertAddress(resultUri).webPath ?? "",
  };
}

/** A page can't load the addresses of the device's own files. */
function convertAddress(address = ""): { webPath?: string } {
  // Other addresses, and a missing one, give an empty object, so the spread adds no `webPath` at
  // all. `resultWebPath` is the exception and becomes an empty string.
  return address.startsWith("content://") ? { webPath: Capacitor.convertFileSrc(address) } : {};
}

function describeProgress({ scanId, stage, page, totalPages }: Partial<Record<string, unknown>>): InvoiceScanProgress {
  // Makes a whole number from 0 to 10 of whatever arrives: "3" gives 3, 12 gives 10, and -1 or
  // text that isn't a number gives 0.
  const count = (value: unknown) => Math.min(MAX_PAGES, Math.max(0, Math.trunc(Number(value)) || 0));
  // An unknown stage is shown as "processing", so listeners meet only the stages in the list.
  return {
    scanId: String(scanId ?? ""),
    stage: PROGRESS_STAGES.find((known) => known === stage) ?? "processing",
    page: count(page),
    totalPages: count(totalPages),
  };
}
