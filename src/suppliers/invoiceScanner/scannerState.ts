import { createStore, type StoreApi } from "zustand/vanilla";
import { drawRandomCharacters } from "../../core/rules/codes";
import type { InvoiceDraft } from "../invoiceReader/invoiceDraft";
import type { InvoiceDirection } from "../invoiceReader/limits";
import { createLearnedAssociations, type LearnedAssociations } from "./application/learnedAssociations";
import type { InvoiceScan } from "./originals/privateOriginals";
import type { AppliedInvoice, InvoiceLineMapping, InvoiceScannerPanelProps } from "./scannerPanel";
import type { ApplicationMode, InvoiceScannerSource } from "./scanRequests";

/*
 * capture ── a draft is ready ──▶ review ── confirmed, its file is kept ──▶ association ── applied ──▶ confirmation
 *    ▲                              │                                                                       │
 *    └───────── cancelled ──────────┴───────────────────────── another invoice ─────────────────────────────┘
 */

/** The invoice's file, once it is in the cloud. */
export interface KeptInvoiceOriginal extends Pick<InvoiceScan, "scanId"> {
  sourceId: string;
  path: string;
  fingerprint: string;
}

/** As somebody has confirmed it, without its file. */
export interface ReviewedInvoice extends InvoiceDraft {
  sourceId: string;
}

/** What the invoice is to do. */
export interface InvoiceApplication {
  mode: ApplicationMode;
  supplierId: string;
  accounting: "paid" | "credit" | "none";
  /** A day, for a debt. */
  dueDate: string;
  reconcileTargetType: "sale" | "order";
  reconcileTargetId: string;
}

export interface OriginalsHistoryState {
  isOpen: boolean;
  isLoading: boolean;
  error: string;
  sources: readonly InvoiceScannerSource[];
  /** Empty on the last page. */
  cursor: string;
  deletingId: string;
}

/** All that belongs to one invoice. The next one begins without any of it. */
interface ScanState {
  scan: InvoiceScan | null;
  /** What is looked through. A new object puts the editor back to it. */
  draft: InvoiceDraft | null;
  original: KeptInvoiceOriginal | null;
  isOriginalDeleted: boolean;
  /** A photo that was read poorly can be sent for one better reading, until somebody corrects it by hand. */
  cloud: "idle" | "local-edited" | "completed" | "failed";
  cloudMessage: string;
  reviewed: ReviewedInvoice | null;
  /** One for each of its lines, in their order. */
  mappings: readonly InvoiceLineMapping[];
  application: InvoiceApplication;
  result: AppliedInvoice | null;
  error: string;
}

export interface ScannerState extends ScanState {
  direction: InvoiceDirection;
  /** What waits for the cloud. Only one at a time. */
  busy: "" | "cloud-ocr" | "finalize" | "apply" | "delete-source";
  history: OriginalsHistoryState;
}

export const NO_SCAN: ScanState = {
  scan: null,
  draft: null,
  original: null,
  isOriginalDeleted: false,
  cloud: "idle",
  cloudMessage: "",
  reviewed: null,
  mappings: [],
  result: null,
  error: "",
  application: {
    mode: "inbound",
    supplierId: "",
    accounting: "paid",
    dueDate: "",
    reconcileTargetType: "sale",
    reconcileTargetId: "",
  },
};

export const CLOSED_HISTORY: OriginalsHistoryState = {
  isOpen: false,
  isLoading: false,
  error: "",
  sources: [],
  cursor: "",
  deletingId: "",
};

/** One scanner, of one profile in one store. Its steps read what is around it when they need it. */
export interface InvoiceScanner extends ScannerSurroundings {
  store: StoreApi<ScannerState>;
  learned: LearnedAssociations;
}

interface ScannerSurroundings {
  getShell: () => InvoiceScannerPanelProps;
  /** Whoever has closed it doesn't expect another page to open by itself. */
  isOpen: () => boolean;
}

export function createInvoiceScanner(surroundings: ScannerSurroundings): InvoiceScanner {
  const store = createStore<ScannerState>(() => ({
    ...NO_SCAN,
    direction: "inbound",
    busy: "",
    history: CLOSED_HISTORY,
  }));
  return { ...surroundings, store, learned: createLearnedAssociations(surroundings.getShell) };
}

export function createInvoiceScan(now = new Date()): InvoiceScan {
  return { scanId: `scan-${drawRandomCharacters(24)}`, storageYear: String(now.getFullYear()) };
}

export type ScannerStage = "capture" | "review" | "association" | "applied";

export function getScannerStage({ draft, reviewed, result }: ScannerState): ScannerStage {
  if (result) return "applied";
  if (reviewed) return "association";
  return draft ? "review" : "capture";
}

/** The original of what is on the screen, also after the invoice was applied. */
export const getCurrentSourceId = ({ result, reviewed }: ScannerState): string =>
  result?.sourceId || reviewed?.sourceId || "";
