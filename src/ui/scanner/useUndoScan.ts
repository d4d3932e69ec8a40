import { useEffect, useEffectEvent } from "react";
import { undoScans } from "./keyboardReader";

/**
 * Keeps what a key may change beside the text of its field, as it was before the first key of a code. If a reader turns
 * out to have typed the code, that state is restored.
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
