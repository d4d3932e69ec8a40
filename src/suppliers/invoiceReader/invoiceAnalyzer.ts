import type { InvoiceScannerCapabilities } from "../../core/native/invoiceScanner";
import type { InvoiceDraft } from "./invoiceDraft";
import type { InvoiceDirection } from "./limits";

/** What a person sees while an invoice is read. Each report brings only what changed. */
export interface ReadingProgress {
  phase: "zip" | "pdf" | "ocr" | "preprocess" | "quality" | "native";
  label: string;
  current: number;
  total: number;
  /** 0 to 1. */
  progress: number;
  scanId: string;
}

export interface ReadingOptions {
  direction?: InvoiceDirection;
  signal?: AbortSignal;
  onProgress?: (report: Partial<ReadingProgress>) => void;
}

/** Whether photos can be read without a network. */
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

/** Reads invoices on the device, one screen long. */
export interface InvoiceAnalyzer {
  analyze(file: File, options?: ReadingOptions): Promise<InvoiceDraft>;
  scanNative(options?: ReadingOptions & { allowGallery?: boolean }): Promise<InvoiceDraft>;
  getNativeCapabilities(): Promise<InvoiceScannerCapabilities>;
  prepareOfflineOcrAssets(): Promise<OfflineReadiness>;
  /** Ends what still runs. */
  dispose(): void;
}
