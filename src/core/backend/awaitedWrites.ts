import { isDeviceOnline } from "../native/deviceNetwork";
import { withTimeout } from "../runtime/timeLimits";

const WRITE_LIMIT_MS = 20_000;

/**
 * Waits for a write that goes straight to the cloud while a person watches. Without a network the SDK never answers a
 * write, so it is refused at once. One that hangs fails after a while, and may still arrive later.
 */
export async function awaitCloudWrite<Result>(write: () => Promise<Result>, limitMs = WRITE_LIMIT_MS): Promise<Result> {
  if (!isDeviceOnline()) throw new Error("Sin conexión a internet.");
  return withTimeout(write(), limitMs);
}
