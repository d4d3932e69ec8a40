import { useSyncExternalStore } from "react";

const MINUTE_MS = 60_000;
/** The longest delay with which a new minute is noticed. */
const LOOK_EVERY_MS = 5_000;

/** When the minute that runs has begun. What is drawn by it is drawn anew with the clock. */
export function useMinute(): number {
  return useSyncExternalStore(watchClock, () => Math.floor(Date.now() / MINUTE_MS) * MINUTE_MS);
}

export function watchClock(look: () => void): () => void {
  const timer = setInterval(look, LOOK_EVERY_MS);
  return () => clearInterval(timer);
}
