import { useEffect, useState } from "react";
import { removeStored } from "../../core/runtime/deviceStorage";
import { onPageHide } from "../../core/runtime/pageHide";
import type { EditorState } from "./editorState";
import { keepUnsavedProduct, type TypedProduct } from "./unsavedProduct";

/** Longer than from one letter to the next: with photos, a cheap phone stands still while it writes. */
const WRITE_PAUSE_MS = 600;

/**
 * Keeps what is typed of a new product when the person pauses, and at once when the form or the page goes away. Gives the
 * function that forgets it, for one that was saved or thrown away.
 */
export function useKeptForm(editor: EditorState, key: string): () => void {
  const { isOpen, opened, setAside, form, componentItemDraft } = editor;
  const [keeper] = useState(createFormKeeper);
  const isNew = isOpen && !opened && !setAside;
  useEffect(() => {
    if (isNew) keeper.keepSoon(key, { ...form, componentItemDraft });
    else keeper.write();
  }, [keeper, key, isNew, form, componentItemDraft]);
  useEffect(() => {
    const stopListening = onPageHide(keeper.write);
    return () => {
      stopListening();
      keeper.write();
    };
  }, [keeper]);
  return () => keeper.forget(key);
}

function createFormKeeper() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let unwritten: { key: string; typed: TypedProduct } | undefined;
  function write(): void {
    clearTimeout(timer);
    if (unwritten) keepUnsavedProduct(unwritten.key, unwritten.typed);
    unwritten = undefined;
  }
  return {
    write,
    keepSoon(key: string, typed: TypedProduct): void {
      clearTimeout(timer);
      unwritten = { key, typed };
      timer = setTimeout(write, WRITE_PAUSE_MS);
    },
    forget(key: string): void {
      unwritten = undefined;
      removeStored(key);
    },
  };
}
