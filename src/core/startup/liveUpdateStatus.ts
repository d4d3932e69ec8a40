import type { LiveUpdateStatus } from "../native/nativeUpdateStates";
import { getNativeLiveUpdateStatus } from "../native/nativeUpdates";
import { clampPercent } from "../rules/wholeNumbers";
import { withTimeout } from "../runtime/timeLimits";

/** What the status of a live update, as the Android shell reports it, means for the page. */
type Status = LiveUpdateStatus | null;

const ANSWER_LIMIT_MS = 9_000;

export function isLiveUpdateDownloading(status: Status): boolean {
  return Boolean(status?.downloadPending) || status?.status === "downloading";
}

/** A build that was downloaded and waits to be activated. */
export function hasPendingLiveUpdate(status: Status): boolean {
  return Boolean(status?.pendingVersion || status?.downloaded) || status?.status === "pending";
}

/** Null when the shell doesn't tell. */
export function getLiveUpdateProgressPercent(status: Status): number | null {
  const { progress, downloadedBytes, totalBytes, sizeBytes, pendingVersion, downloaded } = status ?? {};
  if (progress !== undefined && Number.isFinite(Number(progress))) return clampPercent(progress);
  const share = Number(downloadedBytes) / Number(totalBytes || sizeBytes);
  if (Number.isFinite(share)) return clampPercent(share * 100);
  return pendingVersion || downloaded ? 100 : null;
}

export function isLiveUpdateNewerThanBundle({
  status = null as Status,
  bundledBuildId = "",
  bundledBuildDate = "",
}): boolean {
  if (!status?.updateAvailable) return false;
  const offeredBuildId = status.buildId?.trim();
  if (offeredBuildId && offeredBuildId === bundledBuildId.trim()) return false;
  if ((status.activeVersion || "bundled") !== "bundled") return true;
  const [offered, bundled] = [Date.parse(status.createdAt ?? ""), Date.parse(bundledBuildDate)];
  return Number.isNaN(offered) || Number.isNaN(bundled) || offered > bundled;
}

/** Swapping the build reloads the page, so only while nobody has begun to work in it. */
export function canAutoActivateLiveUpdate({
  status = null as Status,
  activationStarted = false,
  userNavigated = false,
}): boolean {
  return hasPendingLiveUpdate(status) && !isLiveUpdateDownloading(status) && !activationStarted && !userNavigated;
}

interface DownloadWait {
  initialStatus?: Status;
  getStatus?: () => Promise<Status>;
  /** Hears every status, the last one included. */
  onStatus?: (status: Status) => void;
  intervalMs?: number;
  timeoutMs?: number;
}

/** The status once the download is over. The shell downloads; the page can only ask. */
export async function waitForLiveUpdateDownload({
  initialStatus = null,
  getStatus = getNativeLiveUpdateStatus,
  onStatus = () => {},
  intervalMs = 700,
  timeoutMs = 20 * 60_000,
}: DownloadWait): Promise<Status> {
  const start = Date.now();
  let status = initialStatus;
  while (isLiveUpdateDownloading(status)) {
    onStatus(status);
    if (Date.now() - start >= timeoutMs) throw new Error("live-update-download-timeout");
    await new Promise((resolve) => setTimeout(resolve, intervalMs));
    status = await withTimeout(getStatus(), ANSWER_LIMIT_MS, "live-update-status-unavailable");
    if (!status) throw new Error("live-update-status-unavailable");
  }
  onStatus(status);
  return status;
}
