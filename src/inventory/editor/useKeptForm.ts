import { useEffect, useState } from "react";
import { removeStored } from "../../core/runtime/deviceStorage";
import { onPageHide } from "../../core/runtime/pageHide";
import type { EditorState } from "./editorState";
import type { ProductForm } from "./productForm";
import { keepUnsavedProduct } from "./unsavedProduct";

/** Longer than from one letter to the next: with photos, a cheap phone stands still while it writes. */
const WRITE_PAUSE_MS = 600;

/**
 * Keeps what is typed of a new product when the person pauses, and at once when the form or the page goes away. Gives the
 * function that forgets it, for one that was saved or thrown away.
 */
export function useKeptForm({ isOpen, opened, setAside, form }: EditorState, key: string): () => void {
  const [keeper] = useState(createFormKeeper);
  const typed = isOpen && !opened && !setAside ? form : null;
  useEffect(() => (typed ? keeper.keepSoon(key, typed) : keeper.write()), [keeper, key, typed]);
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
  let unwritten: { key: string; form: ProductForm } | undefined;
  function write(): void {
    clearTimeout(timer);
    if (unwritten) keepUnsavedProduct(unwritten.key, unwritten.form);
    unwritten = undefined;
  }
  return {
    write,
    keepSoon(key: string, form: ProductForm): void {
      clearTimeout(timer);
      unwritten = { key, form };
      timer = setTimeout(write, WRITE_PAUSE_MS);
    },
    forget(key: string): void {
      unwritten = undefined;
      removeStored(key);
    },
  };
}
