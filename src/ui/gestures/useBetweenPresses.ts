import { useEffect, useLayoutEffect, useState } from "react";
import { flushSync } from "react-dom";

/** The time that people take from one press to the next. */
const REST_MS = 1_000;

/** Infinity while a finger or a button is down. */
let pressedAt = -Infinity;
let isListening = false;

/**
 * The value as it was when somebody began to press, until they rest. For what comes by itself and moves the page: whoever
 * presses a button would meet its neighbour.
 */
export function useBetweenPresses<Value>(value: Value): Value {
  const [shown, setShown] = useState(value);
  useEffect(listenToPresses, []);
  useLayoutEffect(() => {
    if (shown !== value) return waitForRest(() => setShown(() => value));
  }, [shown, value]);
  return shown;
}

function waitForRest(change: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const check = () => {
    const restMs = Math.min(REST_MS, pressedAt + REST_MS - performance.now());
    // The page moves at once: a press that began just before would end beside its button.
    if (restMs > 0) timer = setTimeout(() => flushSync(check), restMs);
    else change();
  };
  check();
  return () => clearTimeout(timer);
}

/** Listens once for the whole page: a press may have begun before anything waits for its end. */
function listenToPresses(): void {
  if (isListening) return;
  isListening = true;
  const options = { capture: true, passive: true };
  const end = () => {
    pressedAt = performance.now();
  };
  window.addEventListener("pointerdown", () => (pressedAt = Infinity), options);
  for (const type of ["pointerup", "pointercancel"]) window.addEventListener(type, end, options);
}
