import { useEffect, useState } from "react";
import { removeStored } from "../../core/runtime/deviceStorage";
import { onPageHide } from "../../core/runtime/pageHide";
import type { EditorState } from "./editorState";
import type { ImportReviewShell } from "./importReview/importDraft";
import { keepUnsavedProduct } from "./unsavedProduct";

/** Longer than the pause between two letters. With photos, a cheap phone freezes while it writes. */
const WRITE_PAUSE_MS = 600;

/**
 * Keeps what is typed for a new product when the person pauses, and at once when the form or the page is closed.
 * Returns a function that deletes it, for a product that was saved or discarded. An imported product is kept with the
 * others that are waiting.
 */
export function useKeptForm(
  editor: EditorState,
  key: string,
  keepImportDraft: ImportReviewShell["keepImportDraft"],
): () => void {
  const { isOpen, opened, setAside, form, importDraftKey, componentItemDraft } = editor;
  const [keeper] = useState(createFormKeeper);
  const isNew = isOpen && !opened && !setAside;
  useEffect(() => {
    if (!isNew) keeper.write();
    else if (importDraftKey) keeper.keepSoon(() => keepImportDraft(importDraftKey, form));
    else keeper.keepSoon(() => keepUnsavedProduct(key, { ...form, componentItemDraft }));
  }, [keeper, key, isNew, form, importDraftKey, keepImportDraft, componentItemDraft]);
  useEffect(() => {
    const stopListening = onPageHide(keeper.write);
    return () => {
      stopListening();
      keeper.write();
    };
  }, [keeper]);
  return () => {
    keeper.forget();
    removeStored(key);
  };
}

function createFormKeeper() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let keepTyped: (() => void) | undefined;
  function write(): void {
    clearTimeout(timer);
    keepTyped?.();
    keepTyped = undefined;
  }
  return {
    write,
    keepSoon(keep: () => void): void {
      clearTimeout(timer);
      keepTyped = keep;
      timer = setTimeout(write, WRITE_PAUSE_MS);
    },
    forget(): void {
      keepTyped = undefined;
    },
  };
}
