import { toFields } from "../../../core/rules/cloudValues";
import { withTimeout } from "../../../core/runtime/timeLimits";

const ATTEMPT_LIMIT_MS = 60_000;
const [PAUSE_MS, BUSY_CARRIER_PAUSE_MS] = [400, 2_000];
const TOO_MANY_REQUESTS = 429;

/** It was given up: whoever tries again has to ask afresh. */
export class GuideDownloadTimeout extends Error {
  override message = "guide_batch_download_timeout";
}

/** Tries once more after what passes by itself. One that hangs isn't tried again: the other guides wait for it. */
export async function downloadGuideWithRetries(
  download: () => Promise<Blob>,
  isTransient: (error: unknown) => boolean,
  limitMs = ATTEMPT_LIMIT_MS,
): Promise<Blob> {
  const attempt = () => withTimeout(download(), limitMs, new GuideDownloadTimeout());
  try {
    return await attempt();
  } catch (error) {
    if (error instanceof GuideDownloadTimeout || !isTransient(error)) throw error;
    const pause = readProviderStatus(error) === TOO_MANY_REQUESTS ? BUSY_CARRIER_PAUSE_MS : PAUSE_MS;
    await new Promise((resolve) => setTimeout(resolve, pause));
    return attempt();
  }
}

/** What 99Envios answered, as the cloud passes it on; 0 when it didn't. */
export function readProviderStatus(error: unknown): number {
  const { providerStatus, status } = toFields(toFields(error).details);
  return Number(providerStatus || status) || 0;
}
