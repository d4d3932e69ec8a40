import { setMaxListeners } from "node:events";
import { setTimeout as wait } from "node:timers/promises";

/** Added to each wait, since a timer may end a moment before the clock has reached the time. */
const TIMER_MARGIN_MS = 20;

/** Waits until the whole time has passed by the clock, too, unless the signal ends the wait. */
export function waitFully(milliseconds: number, signal?: AbortSignal): Promise<void> {
  // Any number of waits may share this signal. Node warns about more than ten listeners, taking them for a mistake.
  if (signal) setMaxListeners(0, signal);
  return wait(milliseconds > 0 ? milliseconds + TIMER_MARGIN_MS : 0, undefined, { signal });
}
