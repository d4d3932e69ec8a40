import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ImportReceiptContext, ProductForm } from "../productForm";

type FormFields = {
  [Field in keyof ProductForm]?: string extends ProductForm[Field] ? string | number : ProductForm[Field];
};

/**
 * A product that was read from a catalog, a menu or an import. It has some fields of the form in which somebody
 * completes it.
 */
export interface ImportedProductDraft extends FormFields {
  /** The name of the category, which the store may not have yet. */
  categoryName?: string;
  /**
   * Pictures by the addresses that stand for them in the fields. As texts, the pictures of some hundred products would
   * fill a phone's memory, so they only become part of the form when it opens.
   */
  photoFiles?: ReadonlyMap<string, Blob>;
}

/** The reason why a draft isn't saved: another device has taken its goods in meanwhile. */
export const GOODS_ARRIVED = "imported-goods-arrived";

/** An imported product that nobody has saved or left out yet. */
export interface WaitingDraft {
  key: string;
  storeId: string;
  /** The time in milliseconds. What was handed over last is reviewed first. */
  receivedAt: number;
  /** The position among the products that were handed over together. */
  place: number;
  draft: ImportedProductDraft;
}

/** What the screen shows of the review. */
export interface ImportReview {
  /** The text that says how many products are waiting, while the editor is closed. */
  pendingText: string;
  /** Opens the first waiting product. `requested` is the number of products that somebody has just handed over. */
  start: (requested?: number) => Promise<void>;
  /** Given to `LeaveReviewDialog`, while the person is asked what to do with the other products. */
  leaving: LeavingReview | null;
}

export interface LeavingReview {
  waitingCount: number;
  stay: () => void;
  /** Decides nothing. All products go on waiting, including the open one. */
  postpone: () => void;
  skipCurrentImportDraft: () => Promise<void>;
  cancelImportReview: () => Promise<void>;
}

/**
 * What an import is told about a product that isn't in the inventory. A product that was saved needs no such report,
 * because it is noted in the same transaction.
 */
export interface ImportDraftOutcome {
  context: ImportReceiptContext;
  outcome: "skipped" | "reverted";
  /** The product whose creation was undone. */
  product?: InventoryProduct;
  /** The ids of other items of the same receipt that were left out together with this one. */
  otherItemIds?: readonly string[];
}

/** The queue of products to review. Its owner keeps it, whatever page or person comes next. */
export interface ImportReviewShell {
  /** The waiting products in their order, including the open one. */
  catalogImportDrafts: readonly WaitingDraft[];
  /** How many products somebody has just handed over for review. */
  requestedImportDrafts: number;
  onImportReviewStarted: () => void;
  /** Saves what was typed so far. */
  keepImportDraft: (key: string, draft: ImportedProductDraft) => void;
  /** Called when the product was saved or left out. */
  forgetImportDraft: (key: string) => void;
  onCatalogImportDraftProcessed?: (processed: ImportDraftOutcome) => Promise<unknown>;
}
