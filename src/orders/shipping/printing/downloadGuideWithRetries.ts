import { getCarrierStatus } from "../../../core/backend/cloudErrors";
import { isNetworkError } from "../../../core/runtime/networkErrors";
import { withTimeout } from "../../../core/runtime/timeLimits";

/** Statuses after which the same request may succeed a moment later. */
const PASSING_STATUSES = [429, 500, 502, 503, 504];
const ATTEMPT_LIMIT_MS = 60_000;
const [PAUSE_MS, BUSY_CARRIER_PAUSE_MS] = [400, 2_000];
const TOO_MANY_REQUESTS = 429;

/** Ends a download that took too long: another attempt has to begin afresh. */
export class GuideDownloadTimeout extends Error {
  override message = "guide_batch_download_timeout";
}

/** Tries once more after what passes by itself. One that hangs isn't tried again: the other guides wait for it. */
export async function downloadGuideWithRetries(download: () => Promise<Blob>): Promise<Blob> {
  const attempt = () => withTimeout(download(), ATTEMPT_LIMIT_MS, new GuideDownloadTimeout());
  try {
    return await attempt();
  } catch (error) {
    const status = getCarrierStatus(error);
    const isPassing = isNetworkError(error) || PASSING_STATUSES.includes(status);
    if (error instanceof GuideDownloadTimeout || !isPassing) throw error;
    const pause = status === TOO_MANY_REQUESTS ? BUSY_CARRIER_PAUSE_MS : PAUSE_MS;
    await new Promise((resolve) => setTimeout(resolve, pause));
    return attempt();
  }
}
