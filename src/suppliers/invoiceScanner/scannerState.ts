import { createStore, type StoreApi } from "zustand/vanilla";
import { drawRandomCharacters } from "../../core/rules/codes";
import { cashWallet } from "../../finance/wallets/paymentWallets";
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

/** The file of the invoice, once it is in the cloud. */
export interface KeptInvoiceOriginal extends Pick<InvoiceScan, "scanId"> {
  sourceId: string;
  path: string;
  fingerprint: string;
}

/** An invoice as somebody has confirmed it, without its file. */
export interface ReviewedInvoice extends InvoiceDraft {
  sourceId: string;
}

/** The choices about what the invoice does. */
export interface InvoiceApplication {
  mode: ApplicationMode;
  supplierId: string;
  accounting: "paid" | "credit" | "none";
  /** The day on which the debt is due. */
  dueDate: string;
  /** The account that pays the invoice. */
  walletId: string;
  /** The turn whose drawer does so, if somebody has chosen it. */
  shiftId?: string;
  reconcileTargetType: "sale" | "order";
  reconcileTargetId: string;
}

export interface OriginalsHistoryState {
  isOpen: boolean;
  isLoading: boolean;
  error: string;
  sources: readonly InvoiceScannerSource[];
  /** The position of the next page. Empty on the last one. */
  cursor: string;
  deletingId: string;
}

/** Everything that belongs to one invoice. The next invoice starts without any of it. */
interface ScanState {
  scan: InvoiceScan | null;
  /** The draft under review. A new object resets the editor. */
  draft: InvoiceDraft | null;
  original: KeptInvoiceOriginal | null;
  isOriginalDeleted: boolean;
  /**
   * The state of the cloud's reading. A photo that was read poorly can be sent there once, as long as nobody has
   * corrected the draft by hand.
   */
  cloud: "idle" | "local-edited" | "completed" | "failed";
  cloudMessage: string;
  reviewed: ReviewedInvoice | null;
  /** The product of each line, in the order of the lines. */
  mappings: readonly InvoiceLineMapping[];
  application: InvoiceApplication;
  result: AppliedInvoice | null;
  error: string;
}

export interface ScannerState extends ScanState {
  direction: InvoiceDirection;
  /** The step that is waiting for the cloud. Only one runs at a time. */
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
    walletId: cashWallet.id,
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

/** The scanner of one profile in one store. Its steps read the current shell when they need it. */
export interface InvoiceScanner extends ScannerSurroundings {
  store: StoreApi<ScannerState>;
  learned: LearnedAssociations;
}

interface ScannerSurroundings {
  getShell: () => InvoiceScannerPanelProps;
  /** Returns false once the scanner was closed. The person doesn't expect another page to open by itself then. */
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

/** Returns the id of the current invoice's original, even after the invoice was applied. */
export const getCurrentSourceId = ({ result, reviewed }: ScannerState): string =>
  result?.sourceId || reviewed?.sourceId || "";
