import { subscribeNativeAppResume } from "../../core/native/appState";
import type { LiveUpdateStatus } from "../../core/native/nativeUpdateStates";
import {
  confirmNativeLiveUpdateReady,
  getNativeLiveUpdateStatus,
  resumeNativeApkUpdate,
  subscribeNativeApkUpdate,
  subscribeNativeLiveUpdate,
} from "../../core/native/nativeUpdates";
import { hasGuideJobProgress } from "../../core/runtime/guideJobProgress";
import {
  canAutoActivateLiveUpdate,
  hasPendingLiveUpdate,
  isLiveUpdateDownloading,
  waitForLiveUpdateDownload,
} from "../../core/startup/liveUpdateStatus";
import { applyNativeLiveUpdate } from "../../core/startup/webAppUpdate";
import { getModalEditableTarget } from "../../ui/modal/modalKeyboardGeometry";
import { isDialogOpen } from "../../ui/modal/openDialogs";
import { useBusyOverlay } from "../services/busyOverlay";
import { showNotification } from "../services/notices";
import { clearInstallOnNextStart, markInstallOnNextStart } from "../services/updateFlags";
import { useNavigation } from "../state/navigation";
import { applyApkInstallState, useApkUpdateSheet } from "./apkUpdateSheetState";
import { keepLiveUpdateStatus, useAppUpdate } from "./appUpdateState";
import { getAppUpdateBlockState } from "./updateBlock";

const POLL_MS = 900;

/** Hears what the Android shell does about a newer Quorvi, until the returned function is called. */
export function followNativeUpdates(): () => void {
  let isOver = false;
  const unlessOver =
    <Report>(hear: (report: Report) => void) =>
    (report: Report) => {
      if (!isOver) hear(report);
    };
  const subscriptions = [
    subscribeNativeLiveUpdate({ onState: unlessOver(hearLiveUpdate) }),
    subscribeNativeApkUpdate({
      onProgress: unlessOver((report) => applyApkInstallState({ ...report, downloadPending: true })),
      onInstallState: unlessOver(applyApkInstallState),
    }),
    subscribeNativeAppResume(unlessOver(returnToApkUpdate)),
  ];
  const stopFollowing = useAppUpdate.subscribe(() => {
    followDownload();
    installWhenReady();
  });
  void confirmStart().then(unlessOver(hearStart));
  void resumeApkUpdate();
  return () => {
    isOver = true;
    stopFollowing();
    for (const subscription of subscriptions) void subscription.then((unsubscribe) => unsubscribe());
  };
}

/** A build that never says this is taken back by the shell at the next start. */
async function confirmStart(): Promise<LiveUpdateStatus | null> {
  const confirmed = await confirmNativeLiveUpdateReady().catch(() => null);
  return confirmed ?? getNativeLiveUpdateStatus().catch(() => null);
}

function hearStart(status: LiveUpdateStatus | null): void {
  if (status?.pendingVersion) tellReady("Actualizacion lista. Usa Actualizar app cuando termines.");
  keepLiveUpdateStatus(status);
}

function hearLiveUpdate(status: LiveUpdateStatus): void {
  if (status.pendingVersion || status.downloaded) {
    tellReady("Actualizacion web descargada. Usa Actualizar app para aplicarla.");
  }
  keepLiveUpdateStatus(status);
}

/** Says that an update is ready, unless the build is installed by itself, or by the press that asked for it. */
function tellReady(text: string): void {
  const { isInstallDue, isRunning } = useAppUpdate.getState();
  if (!isInstallDue && !isRunning) showNotification(text);
}

async function resumeApkUpdate(): Promise<void> {
  applyApkInstallState(await resumeNativeApkUpdate().catch(() => null));
}

/**
 * Continues an update after a return from Android's settings, perhaps with the permission. Somebody who has chosen
 * "later" isn't asked at each return.
 */
function returnToApkUpdate(): void {
  const { open, isPutAside } = useApkUpdateSheet.getState();
  if (open || isPutAside) void resumeApkUpdate();
}

let isFollowingDownload = false;

/** The shell tells of the end of a download, and seldom how far it is. */
async function followDownload(): Promise<void> {
  const { liveUpdate, isRunning } = useAppUpdate.getState();
  if (isFollowingDownload || isRunning || !isLiveUpdateDownloading(liveUpdate)) return;
  isFollowingDownload = true;
  try {
    await waitForLiveUpdateDownload({
      initialStatus: liveUpdate,
      onStatus: keepLiveUpdateStatus,
      intervalMs: POLL_MS,
    });
  } catch {
    // A shell that doesn't answer any more must not keep "Actualizar app" from being pressed.
    useAppUpdate.setState({ liveUpdate: null, progress: null });
  } finally {
    isFollowingDownload = false;
  }
}

/** Takes a downloaded build over by itself, if that was arranged: at once or never, since people begin to work. */
function installWhenReady(): void {
  const { isInstallDue, isRunning, isApplying, liveUpdate } = useAppUpdate.getState();
  const isThere = hasPendingLiveUpdate(liveUpdate) && !isLiveUpdateDownloading(liveUpdate);
  if (!isInstallDue || isRunning || isApplying || !isThere) return;
  if (!canInstallNow(liveUpdate)) {
    postponeInstallation();
    showNotification(
      "Actualizacion descargada. Se aplicara en el proximo inicio para no interrumpir lo que estas haciendo.",
    );
    return;
  }
  useAppUpdate.setState({ isApplying: true });
  clearInstallOnNextStart();
  applyNativeLiveUpdate().catch(() => {
    postponeInstallation();
    showNotification("No se pudo aplicar la actualizacion. Quorvi volvera a intentarlo en el proximo inicio.", "error");
  });
}

function canInstallNow(status: LiveUpdateStatus | null): boolean {
  const userNavigated = useNavigation.getState().hasUserNavigated;
  const isBusy = useBusyOverlay.getState().runningCount > 0;
  return (
    canAutoActivateLiveUpdate({ status, userNavigated }) &&
    !hasGuideJobProgress() &&
    !isDialogOpen() &&
    !getModalEditableTarget(document.activeElement) &&
    !getAppUpdateBlockState({ syncing: isBusy })
  );
}

function postponeInstallation(): void {
  markInstallOnNextStart();
  useAppUpdate.setState({ isInstallDue: false, isApplying: false });
}
