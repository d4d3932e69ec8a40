import { isDeviceOnline } from "../native/deviceNetwork";
import { withTimeout } from "../runtime/timeLimits";

const WRITE_LIMIT_MS = 20_000;

/**
 * For writes that go straight to the cloud while a person waits. The SDK never answers a write without a network, so it is
 * refused at once, and one that hangs fails after a while: it can still arrive later.
 */
export async function awaitCloudWrite<Result>(write: () => Promise<Result>, limitMs = WRITE_LIMIT_MS): Promise<Result> {
  if (!isDeviceOnline()) throw new Error("Sin conexión a internet.");
  return withTimeout(write(), limitMs);
}
