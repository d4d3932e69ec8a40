import { useEffect } from "react";
import { findEditable } from "../../ui/controls/findEditable";
import { readUndoKey } from "./undoKey";

interface UndoKeys {
  onUndo: () => void;
  onRedo: () => void;
}

/** A field that is being typed into has an undo of its own, and so does a window above the designer. */
export function useUndoKeys({ onUndo, onRedo }: UndoKeys): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const step = readUndoKey(event);
      if (!step || event.defaultPrevented || findEditable(event.target)) return;
      event.preventDefault();
      if (step === "undo") onUndo();
      else onRedo();
    };
    window.addEventListener("keydown", press);
    return () => window.removeEventListener("keydown", press);
  }, [onUndo, onRedo]);
}
