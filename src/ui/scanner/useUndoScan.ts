import { useEffect, useEffectEvent, useRef } from "react";
import { LONGEST_PAUSE_MS, useKeyboardWedgeScanner } from "./useKeyboardWedgeScanner";

/**
 * A code reader types into whatever listens to the keyboard. Keeps what was there at the first key of each burst, and puts
 * it back when the burst turns out to be a code.
 */
export function useUndoScan<Value>(read: () => Value, putBack: (value: Value) => void, isEnabled = true): void {
  const before = useRef<{ value: Value; typedAt: number }>(undefined);
  const remember = useEffectEvent(({ key, timeStamp: typedAt }: KeyboardEvent) => {
    if (key?.length !== 1) return;
    const burst = before.current && typedAt - before.current.typedAt <= LONGEST_PAUSE_MS ? before.current : undefined;
    before.current = { value: burst ? burst.value : read(), typedAt };
  });
  useEffect(() => {
    if (!isEnabled) return;
    const listen = (event: KeyboardEvent) => remember(event);
    window.addEventListener("keydown", listen, { capture: true });
    return () => window.removeEventListener("keydown", listen, { capture: true });
  }, [isEnabled]);
  useKeyboardWedgeScanner(() => {
    if (before.current) putBack(before.current.value);
    // The next code may follow at once.
    before.current = undefined;
  }, isEnabled);
}
