import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

const SWITCH_KEY = "quorviDebugGestures";

/** Support turns it on with `?debugGestures=1` in the address, and off with 0; the device remembers. */
export function isGestureDebugEnabled(): boolean {
  const asked = new URLSearchParams(location.search).get("debugGestures");
  if (asked === "1") writeStored(SWITCH_KEY, "1");
  if (asked === "0") removeStored(SWITCH_KEY);
  return readStored(SWITCH_KEY) === "1";
}

/** Reports on the console, and to listeners, why a gesture did what it did. */
export function emitGestureDebug(source: string, fields: object): void {
  if (!isGestureDebugEnabled()) return;
  const detail = {
    id: `${Date.now()}-${Math.random().toString(16).slice(2)}`,
    at: new Date().toISOString(),
    now: Math.round(performance.now()),
    source,
    ...fields,
  };
  window.dispatchEvent(new CustomEvent("quorvi:gesture-debug", { detail }));
  console.info("[Quorvi gestures]", detail);
}
