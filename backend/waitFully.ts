import { setTimeout as wait } from "node:timers/promises";

/** A timer may ring a moment before the clock is there. */
const TIMER_MARGIN_MS = 20;

/** So long by the clock too, unless the signal ends it. */
export const waitFully = (milliseconds: number, signal: AbortSignal): Promise<void> =>
  wait(milliseconds > 0 ? milliseconds + TIMER_MARGIN_MS : 0, undefined, { signal });
