import { useEffect } from "react";
import { findEditable } from "../../ui/controls/findEditable";
import { readUndoKey } from "./undoKey";

interface UndoKeys {
  onUndo: () => void;
  onRedo: () => void;
}

/** A field that is being typed into has an undo of its own, and so has the studio for pictures. */
export function useUndoKeys({ onUndo, onRedo }: UndoKeys): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const key = readUndoKey(event);
      if (!key || event.defaultPrevented || findEditable(event.target)) return;
      event.preventDefault();
      if (key === "redo") onRedo();
      else onUndo();
    };
    window.addEventListener("keydown", press);
    return () => window.removeEventListener("keydown", press);
  }, [onUndo, onRedo]);
}
