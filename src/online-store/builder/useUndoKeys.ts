import { useEffect } from "react";
import { findEditable } from "../../ui/controls/findEditable";

interface UndoKeys {
  onUndo: () => void;
  onRedo: () => void;
  /** False while a dialog with an undo of its own is open. */
  isHeard?: boolean;
}

/**
 * Listens to the keys for undo and redo on the whole page, since a press beside all buttons leaves no element focused.
 * In a text field, the browser undoes the typing.
 */
export function useUndoKeys({ onUndo, onRedo, isHeard = true }: UndoKeys): void {
  useEffect(() => {
    if (!isHeard) return;
    const press = (event: KeyboardEvent) => {
      const step = readUndoKey(event);
      if (!step || event.defaultPrevented || findEditable(event.target)) return;
      event.preventDefault();
      if (step === "undo") onUndo();
      else onRedo();
    };
    window.addEventListener("keydown", press);
    return () => window.removeEventListener("keydown", press);
  }, [onUndo, onRedo, isHeard]);
}

/** Recognises Ctrl or Command with Z, Shift+Z or Y. */
function readUndoKey({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): "undo" | "redo" | undefined {
  if (!(ctrlKey || metaKey) || altKey) return undefined;
  const letter = key.toLowerCase();
  if (letter === "z") return shiftKey ? "redo" : "undo";
  return letter === "y" ? "redo" : undefined;
}
