import { useEffect, useEffectEvent } from "react";

/** A reader types its code far faster than a person, and ends with Enter. */
export const LONGEST_PAUSE_MS = 95;
const LONGEST_BURST_MS = 1_600;
const SHORTEST_CODE = 4;
const LONGEST_CODE = 48;

/** Tells each code from a reader that is connected as a keyboard, wherever on the page the focus is. */
export function useKeyboardWedgeScanner(onCode: (code: string) => void, isEnabled = true): void {
  const deliver = useEffectEvent(onCode);
  useEffect(() => {
    if (!isEnabled) return;
    let typed = "";
    let firstAt = 0;
    let lastAt = 0;

    const finish = (event: KeyboardEvent, now: number) => {
      const code = typed.trim();
      typed = "";
      if (code.length < SHORTEST_CODE || now - firstAt > LONGEST_BURST_MS) return;
      event.preventDefault();
      deliver(code);
    };
    const handleKey = (event: KeyboardEvent) => {
      if (event.ctrlKey || event.altKey || event.metaKey) return;
      // When it was pressed: a page that is busy with the last sale gets the keys later.
      const now = event.timeStamp;
      if (event.key === "Enter") return finish(event, now);
      // A form that fills itself in raises events without a key.
      if (event.key?.length !== 1) return;
      if (event.repeat) {
        // A person holds the key, for the zeros of an amount. Readers press each anew.
        typed = "";
        return;
      }
      if (!typed || now - lastAt > LONGEST_PAUSE_MS) {
        typed = "";
        firstAt = now;
      }
      typed += event.key;
      lastAt = now;
      if (typed.length > LONGEST_CODE) typed = "";
    };
    window.addEventListener("keydown", handleKey, { capture: true });
    return () => window.removeEventListener("keydown", handleKey, { capture: true });
  }, [isEnabled]);
}
