/*
 * Waits a moment after the start, decides whether a check is due, and then looks first for a newer
 * installed application and after that for a newer web build. What is found goes into the shared
 * update state and is then put to the person, or downloaded at once if the installation was
 * already due. One abort signal accompanies the look and is read again after its awaits, so that a
 * cancelled look changes nothing more. The check is noted before the search begins and taken back
 * if that fails or is cancelled.
 */
import { resolveApkUpdateStatus } from "../../core/native/apkUpdate";
import { BINARY_UPDATES, getDistributionPolicy } from "../../core/native/distributionPolicy";
import type { LiveUpdateStatus } from "../../core/native/nativeUpdateStates";
import {
  checkNativeLiveUpdate,
  downloadNativeLiveUpdate,
  getNativeLiveUpdateStatus,
} from "../../core/native/nativeUpdates";
import { toPositiveInteger } from "../../core/rules/wholeNumbers";
import { appReleaseInfo, BUILD_ID } from "../../core/settings/buildInfo";
import { isLiveUpdateNewerThanBundle } from "../../core/startup/liveUpdateStatus";
import { setConfirmDialog, showNotification } from "../services/notices";
import {
  clearInstallOnNextStart,
  isOtherInstalledBuild,
  markInstallOnNextStart,
  noteUpdateCheck,
  wasCheckedLately,
} from "../services/updateFlags";
import { keepLiveUpdateStatus, useAppUpdate } from "./appUpdateState";
import { promptBinaryUpdate, startBinaryUpdate } from "./binaryUpdate";

const START_DELAY_MS = 1_200;
const OFFER_MS = 15_000;

/**
 * Looks for a newer Quorvi inside the Android shell: every 48 hours, and after another application was installed. Gives
 * what cancels it; a look that was cancelled or failed counts as none.
 */
export function scheduleNativeUpdateAutoCheck(): () => void {
  const cancelling = new AbortController();
  const { signal } = cancelling;
  const timer = setTimeout(() => void checkOnce(signal), START_DELAY_MS);
  // Both steps are needed: clearing the timer stops a look that hasn't begun, the signal one that
  // is waiting for an answer.
  return () => {
    clearTimeout(timer);
    cancelling.abort();
  };
}

async function checkOnce(signal: AbortSignal): Promise<void> {
  const status = await getNativeLiveUpdateStatus().catch(() => null);
  if (signal.aborted) return;
  // A missing status or a build number of zero becomes "unknown", so that there is still a text to
  // compare and to note.
  const installedBuild = String(toPositiveInteger(status?.nativeBuild) || "unknown");
  const hasNewInstallation = isOtherInstalledBuild(installedBuild);
  const isInstallDue = useAppUpdate.getState().isInstallDue;
  // A recent check holds back only a start with the same installed build and nothing due; the
  // status just read is still kept.
  if (!hasNewInstallation && !isInstallDue && wasCheckedLately()) {
    keepLiveUpdateStatus(status);
    return;
  }
  const forgetCheck = noteUpdateCheck(installedBuild);
  // A request that never settles reaches neither the catch nor the lines after it, so the signal
  // itself has to take the note back.
  signal.addEventListener("abort", forgetCheck, { once: true });
  try {
    await lookForUpdate({ signal, status, installsByItself: hasNewInstallation || isInstallDue });
  } catch {
    // If this stayed true, a build reported later would still be taken over without a question.
    if (!signal.aborted) useAppUpdate.setState({ isInstallDue: false });
    forgetCheck();
  }
  signal.removeEventListener("abort", forgetCheck);
}

interface Look {
  signal: AbortSignal;
  status: LiveUpdateStatus | null;
  installsByItself: boolean;
}

async function lookForUpdate({ signal, status, installsByItself }: Look): Promise<void> {
  const apk = await resolveApkUpdateStatus(getDistributionPolicy(), status);
  if (signal.aborted) return;
  keepLiveUpdateStatus(apk.status);
  if (apk.updateAvailable) {
    promptBinaryUpdate(apk);
    return;
  }
  const offered = await checkNativeLiveUpdate();
  if (signal.aborted || !offered) return;
  keepLiveUpdateStatus(offered);
  if (offered.nativeUpdateRequired) {
    offerBinaryUpdate();
    return;
  }
  const bundle = { bundledBuildId: BUILD_ID, bundledBuildDate: appReleaseInfo.webUpdatedAt };
  // The offer is no newer than the build this code belongs to, so an arranged installation has
  // lost its object.
  if (!isLiveUpdateNewerThanBundle({ status: offered, ...bundle })) {
    clearInstallOnNextStart();
    useAppUpdate.setState({ isInstallDue: false });
  } else if (installsByItself) {
    // Marked before the download, so that a start cut off halfway leaves the order to the next
    // one. isInstallDue must be true before the status is kept, because that change is what sets
    // off the installation.
    markInstallOnNextStart();
    useAppUpdate.setState({ isInstallDue: true });
    const started = await downloadNativeLiveUpdate();
    if (!signal.aborted) keepLiveUpdateStatus(started);
  } else {
    setConfirmDialog({
      title: "Actualización disponible",
      msg: "Mayor estabilidad y corrección de bugs.",
      cancelText: "Después",
      confirmText: "Actualizar ahora",
      danger: false,
      cancelAction: scheduleLiveUpdateForNextStart,
      action: async () => (await import("./runAppUpdate")).runAppUpdate(),
    });
  }
}

function offerBinaryUpdate(): void {
  const isOwnFile = getDistributionPolicy().binaryUpdates === BINARY_UPDATES.SELF_HOSTED_APK;
  showNotification(
    isOwnFile ? "Hay una APK nueva disponible para Quorvi." : "Hay una actualizacion disponible para Quorvi.",
    "success",
    {
      label: isOwnFile ? "Descargar APK" : "Abrir Google Play",
      onClick: startBinaryUpdate,
      durationMs: OFFER_MS,
    },
  );
}

/** The download begins now, and nobody is interrupted: this start goes on with the build that it has. */
async function scheduleLiveUpdateForNextStart(): Promise<void> {
  // isInstallDue stays false, so the finished download is left alone during this start. The mark
  // also survives a failed download, and the next start then looks again however recent the last
  // check is.
  markInstallOnNextStart();
  try {
    keepLiveUpdateStatus(await downloadNativeLiveUpdate());
    showNotification("La actualizacion se descargara y se instalara automaticamente en el proximo inicio de Quorvi.");
  } catch {
    showNotification("Quorvi volvera a buscar esta actualizacion en el proximo inicio.");
  }
}
