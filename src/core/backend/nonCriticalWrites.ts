/*
 * Runs optional cloud writes in the background, and turns an overload error into a stored pause of
 * ten minutes that later calls check first. Callers get neither a result nor an error.
 */
import { trackFirestoreWrite } from "../diagnostics/firestoreDebug/dataTrackers";
import { readStored, writeStored } from "../runtime/deviceStorage";
import { withTimeout } from "../runtime/timeLimits";
import { isOverloadError } from "./cloudErrors";

/** Writes that nobody waits for: who was here, repairs, counts. When the cloud is busy they stop, so that sales get through. */
const PAUSED_UNTIL_KEY = "quorvi-firestore-write-paused-until";
const PAUSE_MS = 600_000;
const WRITE_LIMIT_MS = 7_000;

export function isCloudWritePaused(): boolean {
  // Without a stored time this compares 0, so nothing is paused; the pause is over at the very
  // millisecond it names.
  return Number(readStored(PAUSED_UNTIL_KEY) ?? 0) > Date.now();
}

function pauseCloudWritesAfterError(error: unknown): void {
  if (isOverloadError(error)) writeStored(PAUSED_UNTIL_KEY, String(Date.now() + PAUSE_MS));
}

export function runNonCriticalWrite(moduleName: string, write: () => Promise<unknown>): void {
  if (isCloudWritePaused()) return;
  trackFirestoreWrite({ module: moduleName, operation: "non-critical-write" });
  // The timer lets the caller finish first, and calling write inside the try also catches what it
  // throws before returning a promise.
  setTimeout(async () => {
    try {
      await withTimeout(write(), WRITE_LIMIT_MS, `${moduleName} timeout`);
    } catch (error) {
      pauseCloudWritesAfterError(error);
      console.warn(`${moduleName} skipped:`, error);
    }
  });
}
