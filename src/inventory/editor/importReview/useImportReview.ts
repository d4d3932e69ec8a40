import { type Dispatch, useState } from "react";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { EditorAction, EditorState } from "../editorState";
import type { ProductEditorInputs } from "../productEditor";
import type { ProductForm } from "../productForm";
import type { ImportDraftOutcome, ImportReview, WaitingDraft } from "./importDraft";
import { getImportReviewTexts } from "./importReviewTexts";
import { openImportDraft } from "./openImportDraft";

interface ReviewedEditor {
  editor: EditorState;
  dispatch: Dispatch<EditorAction>;
  inputs: ProductEditorInputs;
  /** Keeps what is in the form, to offer it the next time that somebody begins a product. */
  keepUnsaved: () => void;
}

interface EditorReview extends ImportReview {
  /** Closes the editor. If other products are waiting, it first asks what to do with them. */
  close: () => void;
  /** Opens the next product, because the open one is finished. */
  openNext: () => Promise<boolean>;
  /**
   * Undoes the creation of an imported product, and tells its import. Missing for other products, which are deleted in
   * the usual way.
   */
  undo?: (product: InventoryProduct) => Promise<void>;
}

/** Opens imported products in the editor one after the other, until each was saved or left out. */
export function useImportReview({ editor, dispatch, inputs, keepUnsaved }: ReviewedEditor): EditorReview {
  const { catalogImportDrafts, forgetImportDraft, showNotification } = inputs;
  const { form, importDraftKey } = editor;
  /** The key of the product whose form somebody wants to close while others are waiting. */
  const [leftKey, setLeftKey] = useState("");
  const texts = getImportReviewTexts(inputs.restaurantMode);
  const waiting = catalogImportDrafts.filter(({ key }) => key !== importDraftKey);
  const report = (draft: ReportedDraft, outcome: ImportDraftOutcome["outcome"], product?: InventoryProduct) =>
    reportImportDraftOutcome(draft, { outcome, product }, inputs);

  /** Returns false if the person is reading why the category is missing. No other notice should replace that one. */
  const open = async ({ key, draft }: WaitingDraft) => {
    const opened = await openImportDraft(draft, inputs);
    dispatch({ type: "open", form: opened.form, opened: null, importDraftKey: key });
    return !opened.lacksCategory;
  };
  const openNext = async () => {
    forgetImportDraft(importDraftKey);
    const [next] = waiting;
    if (next) return open(next);
    dispatch({ type: "close" });
    return false;
  };

  const leaving = {
    waitingCount: waiting.length,
    stay: () => setLeftKey(""),
    postpone() {
      setLeftKey("");
      dispatch({ type: "close" });
    },
    async skipCurrentImportDraft() {
      await report(form, "skipped");
      if (await openNext()) showNotification(texts.pending(waiting.length));
    },
    async cancelImportReview() {
      dispatch({ type: "close" });
      const left = [{ key: importDraftKey, draft: form }, ...waiting];
      for (const drafts of groupByReceipt(left)) {
        const [first, ...others] = drafts.map(({ draft }) => draft.__importReceiptContext);
        const otherItemIds = others.flatMap((context) => context?.importItemId ?? []);
        await reportImportDraftOutcome({ __importReceiptContext: first }, { outcome: "skipped", otherItemIds }, inputs);
        for (const { key } of drafts) forgetImportDraft(key);
      }
    },
  };
  return {
    pendingText: waiting.length > 0 && !editor.isOpen ? texts.pending(waiting.length) : "",
    async start(requested = 0) {
      const [first] = catalogImportDrafts;
      inputs.onImportReviewStarted();
      if (first && (await open(first)) && requested > 0) showNotification(texts.review(requested));
    },
    leaving: importDraftKey && importDraftKey === leftKey ? leaving : null,
    close() {
      if (importDraftKey && waiting.length > 0) return setLeftKey(importDraftKey);
      dispatch({ type: "close" });
      if (!importDraftKey) return;
      keepUnsaved();
      forgetImportDraft(importDraftKey);
      void report(form, "skipped");
    },
    openNext,
    undo:
      form.__importReceiptContext &&
      (async (product) => {
        if (!(await inputs.deleteProduct(product))) return;
        await report(form, "reverted", product);
        showNotification(texts.undone);
      }),
  };
}

type ReportedDraft = Pick<ProductForm, "__importReceiptContext">;

/** Groups the products by their receipt. Those without an import form a group too. */
function groupByReceipt<Left extends { draft: ReportedDraft }>(left: readonly Left[]): Left[][] {
  const groups = new Map<string, Left[]>();
  for (const each of left) {
    const { importId, receiptId } = each.draft.__importReceiptContext ?? {};
    const key = `${importId}:${receiptId}`;
    groups.set(key, [...(groups.get(key) ?? []), each]);
  }
  return [...groups.values()];
}

/** Reports to the import what became of its product. If that fails, the person can still continue. */
async function reportImportDraftOutcome(
  { __importReceiptContext: context }: ReportedDraft,
  outcome: Omit<ImportDraftOutcome, "context">,
  { onCatalogImportDraftProcessed }: ProductEditorInputs,
): Promise<void> {
  if (!context?.importId) return;
  try {
    await onCatalogImportDraftProcessed?.({ context, ...outcome });
  } catch (error) {
    console.error("The import didn't learn what became of its product:", error);
  }
}
