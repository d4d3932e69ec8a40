import { setMaxListeners } from "node:events";
import { setTimeout as wait } from "node:timers/promises";

/** A timer may ring a moment before the clock is there. */
const TIMER_MARGIN_MS = 20;

/** So long by the clock too, unless the signal ends it. */
export function waitFully(milliseconds: number, signal: AbortSignal): Promise<void> {
  // Any number may wait at once. Node takes more than ten for a mistake.
  setMaxListeners(0, signal);
  return wait(milliseconds > 0 ? milliseconds + TIMER_MARGIN_MS : 0, undefined, { signal });
}
