import type { InvoiceScannerCapabilities } from "../../core/native/invoiceScanner";
import type { InvoiceDraft } from "./invoiceDraft";
import type { InvoiceDirection } from "./limits";

/** The progress that the person sees while an invoice is read. Each report contains only the fields that changed. */
export interface ReadingProgress {
  phase: "zip" | "pdf" | "ocr" | "preprocess" | "quality" | "native";
  label: string;
  current: number;
  total: number;
  /** The progress from 0 to 1. */
  progress: number;
  scanId: string;
}

export interface ReadingOptions {
  direction?: InvoiceDirection;
  signal?: AbortSignal;
  onProgress?: (report: Partial<ReadingProgress>) => void;
}

/** Tells whether photos can be read without a network. */
export interface OfflineReadiness {
  supported: boolean;
  requested: boolean;
  ready?: boolean;
  serviceWorkerReady?: boolean;
  libraryReady?: boolean;
  cachedCount?: number;
  totalCount?: number;
  reason?: string;
}

/** Reads invoices on the device. One analyzer lives as long as its screen. */
export interface InvoiceAnalyzer {
  analyze(file: File, options?: ReadingOptions): Promise<InvoiceDraft>;
  scanNative(options?: ReadingOptions & { allowGallery?: boolean }): Promise<InvoiceDraft>;
  getNativeCapabilities(): Promise<InvoiceScannerCapabilities>;
  prepareOfflineOcrAssets(): Promise<OfflineReadiness>;
  /** Cancels the readings that are still running. */
  dispose(): void;
}
