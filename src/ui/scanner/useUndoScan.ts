import { useEffect, useEffectEvent } from "react";
import { undoScans } from "./keyboardReader";

/**
 * For what a key changes beside the text of the field that it is typed into. Keeps what was there before the first key of a
 * code, and puts it back when a reader turns out to have typed it.
 */
export function useUndoScan<Value>(read: () => Value, putBack: (value: Value) => void, isEnabled = true): void {
  const remember = useEffectEvent(read);
  const restore = useEffectEvent(putBack);
  useEffect(() => {
    if (!isEnabled) return;
    return undoScans(() => {
      const before = remember();
      return () => restore(before);
    });
  }, [isEnabled]);
}
