import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ImportReceiptContext, ProductForm } from "../productForm";

type FormFields = {
  [Field in keyof ProductForm]?: string extends ProductForm[Field] ? string | number : ProductForm[Field];
};

/** A product that was read from a catalog, a menu or an import: some fields of the form in which somebody completes it. */
export interface ImportedProductDraft extends FormFields {
  /** Of a category that the store may not have yet. */
  categoryName?: string;
  /**
   * Pictures by the addresses that stand for them in the fields. As texts, those of some hundred products would fill a
   * phone's memory: they become part of the form when it opens.
   */
  photoFiles?: ReadonlyMap<string, Blob>;
}

/** Why a draft isn't saved: its goods came in from another device while it waited. */
export const GOODS_ARRIVED = "imported-goods-arrived";

/** One that nobody has saved or left out yet. */
export interface WaitingDraft {
  key: string;
  storeId: string;
  /** In milliseconds: what was handed over last is looked through first. */
  receivedAt: number;
  /** Among those that came with it. */
  place: number;
  draft: ImportedProductDraft;
}

/** What the screen shows of it. */
export interface ImportReview {
  /** Says how many wait, while the editor is closed. */
  pendingText: string;
  /** Opens the first of them; with a number, somebody has just handed over so many. */
  start: (requested?: number) => Promise<void>;
  /** For `LeaveReviewDialog`, while the person is asked what becomes of the others. */
  leaving: LeavingReview | null;
}

export interface LeavingReview {
  waitingCount: number;
  stay: () => void;
  /** Decides nothing: all of them wait, the open one too. */
  postpone: () => void;
  skipCurrentImportDraft: () => Promise<void>;
  cancelImportReview: () => Promise<void>;
}

/** What its import learns of a product that isn't in the inventory. One that was saved is noted there in the same commit. */
export interface ImportDraftOutcome {
  context: ImportReceiptContext;
  outcome: "skipped" | "reverted";
  /** The one that was taken back. */
  product?: InventoryProduct;
  /** Of others of the same receipt that were left out together with it. */
  otherItemIds?: readonly string[];
}

/** The queue of products to look through. Its owner keeps it, whatever page or person comes next. */
export interface ImportReviewShell {
  /** In their order, the open one among them. */
  catalogImportDrafts: readonly WaitingDraft[];
  /** How many somebody has just handed over to look through now. */
  requestedImportDrafts: number;
  onImportReviewStarted: () => void;
  /** With what was typed so far. */
  keepImportDraft: (key: string, draft: ImportedProductDraft) => void;
  /** It was saved or left out. */
  forgetImportDraft: (key: string) => void;
  onCatalogImportDraftProcessed?: (processed: ImportDraftOutcome) => Promise<unknown>;
}
