import { useEffect } from "react";
import { findEditable } from "../../ui/controls/findEditable";

interface UndoKeys {
  onUndo: () => void;
  onRedo: () => void;
}

/** Ctrl or Command with Z, Shift+Z or Y. A field that is being typed into has an undo of its own. */
export function useUndoKeys({ onUndo, onRedo }: UndoKeys): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      if (!(event.ctrlKey || event.metaKey) || event.altKey || findEditable(event.target)) return;
      const key = event.key.toLowerCase();
      if (key !== "z" && key !== "y") return;
      event.preventDefault();
      if (key === "y" || event.shiftKey) onRedo();
      else onUndo();
    };
    window.addEventListener("keydown", press);
    return () => window.removeEventListener("keydown", press);
  }, [onUndo, onRedo]);
}
