/*
 * Carries one press of "Actualizar app" through to its end, in the browser or inside the Android
 * shell. Work in progress turns the press away at the start, and it is asked about again right
 * before the page would change, since people go on working during the waits. Where nothing newer
 * is found, the store's data is refreshed instead and one notice tells both results. The running
 * and applying marks and the progress are shared through useAppUpdate.
 */
import { type ApkUpdateCheck, resolveApkUpdateStatus } from "../../core/native/apkUpdate";
import { getDistributionPolicy } from "../../core/native/distributionPolicy";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { LiveUpdateStatus } from "../../core/native/nativeUpdateStates";
import {
  checkNativeLiveUpdate,
  downloadNativeLiveUpdate,
  getNativeLiveUpdateStatus,
} from "../../core/native/nativeUpdates";
import { toLowerText } from "../../core/rules/text";
import { hasGuideJobProgress } from "../../core/runtime/guideJobProgress";
import { withTimeout } from "../../core/runtime/timeLimits";
import { appReleaseInfo, BUILD_ID } from "../../core/settings/buildInfo";
import { clearAppUpdateAvailable } from "../../core/startup/appUpdateFlag";
import {
  getLiveUpdateProgressPercent,
  hasPendingLiveUpdate,
  isLiveUpdateNewerThanBundle,
  waitForLiveUpdateDownload,
} from "../../core/startup/liveUpdateStatus";
import {
  activateWebAppUpdate,
  applyNativeLiveUpdate,
  checkWebAppUpdate,
  reloadForUpdate,
  waitForWebAppUpdate,
} from "../../core/startup/webAppUpdate";
import { isDialogOpen } from "../../ui/modal/openDialogs";
import { type RefreshStatus, refreshLocalData } from "../loading/manualRefresh";
import { countUntoldRemovals, describeRemovals, offerRecovery } from "../loading/removals";
import { useBusyOverlay } from "../services/busyOverlay";
import { showNotification } from "../services/notices";
import { isCloudSessionReady } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { useSyncStatus } from "../state/syncStatus";
import { isSendingChanges, withSettledOutbox } from "../sync/outboxSync";
import { keepLiveUpdateStatus, useAppUpdate } from "./appUpdateState";
import { promptBinaryUpdate } from "./binaryUpdate";
import { type AppUpdateBlockState, getAppUpdateBlockMessage, getAppUpdateBlockState } from "./updateBlock";

const SENDING_LIMIT_MS = 8_000;
const RELOAD_LIMIT_MS = 15_000;

/** "Actualizar app": a newer Quorvi if there is one, and otherwise the store's newest data. */
export async function runAppUpdate(): Promise<void> {
  // isRunning covers a run begun here; the mark on the window is set outside this function. Either
  // one ends the press silently.
  if (useAppUpdate.getState().isRunning || window.__quorviAppUpdateInProgress) return;
  if (hasGuideJobProgress()) {
    showNotification("Espera a que termine el PDF unificado de guías antes de actualizar Quorvi.", "warning");
    return;
  }
  const blockState = findInterrupted();
  if (blockState) {
    showNotification(getAppUpdateBlockMessage(blockState), "error");
    return;
  }
  // Nothing is awaited between the first check and this line, so a second press can't slip in. A
  // download already under way starts the display at its own percentage, otherwise at 0.
  useAppUpdate.setState(({ liveUpdate }) => ({
    isRunning: true,
    progress: getLiveUpdateProgressPercent(liveUpdate) ?? 0,
  }));
  try {
    // There is no catch here: an error from the browser's way reaches the caller once the marks
    // are set back.
    await (isQuorviNativeAndroid() ? updateInsideShell() : updateInBrowser());
  } finally {
    useAppUpdate.setState({ isRunning: false, progress: null });
  }
}

async function updateInBrowser(): Promise<void> {
  if (!(await checkWebAppUpdate())) {
    clearAppUpdateAvailable();
    await checkData("Quorvi ya esta actualizado.");
    return;
  }
  await waitForWebAppUpdate();
  // Sending gets 8 seconds at most, and neither a failure nor the end of that time stops the
  // update.
  await withTimeout(sendWaitingChanges(), SENDING_LIMIT_MS).catch(() => {});
  // Asked after each stretch of waiting. Here the new version isn't activated yet; after the
  // activation only the reload can still be held back.
  if (isInterrupting()) return;
  await activateWebAppUpdate();
  if (isInterrupting()) return;
  // The new page takes its time: what somebody began on this one would be lost.
  useAppUpdate.setState({ isApplying: true });
  reloadForUpdate();
  // Escape stops a page that is on its way, and whoever pressed it goes on working here.
  setTimeout(() => useAppUpdate.setState({ isApplying: false }), RELOAD_LIMIT_MS);
}

function findInterrupted(): AppUpdateBlockState {
  return getAppUpdateBlockState({ syncing: isSendingChanges() || useBusyOverlay.getState().runningCount > 0 });
}

/** The person may have gone on working meanwhile: an open window holds a payment half made, or a receipt not yet seen. */
function isInterrupting(): boolean {
  // Answering true also shows the notice, so this is to be called only where the update really
  // stops.
  if (!findInterrupted() && !isDialogOpen()) return false;
  showNotification("Actualizacion lista. Se aplicara cuando uses Actualizar app despues de guardar.");
  return true;
}

async function sendWaitingChanges(): Promise<void> {
  const session = useSession.getState();
  const storeId = getActiveStoreId(session);
  const canSend = session.isOnline && isCloudSessionReady(session) && storeId !== "";
  // The task is empty because only the settling is wanted; with nothing unsent the outbox isn't
  // touched.
  if (canSend && useSyncStatus.getState().unsentCount > 0) await withSettledOutbox(storeId, async () => {});
}

/** Updates the installed application first, since a newer web build may need it, and then the web build. */
async function updateInsideShell(): Promise<void> {
  showNotification("Buscando actualizaciones de Quorvi...");
  let apk: ApkUpdateCheck;
  try {
    // If this fails the run ends, because nobody knows then whether the web build would fit the
    // installed application.
    apk = await resolveApkUpdateStatus(getDistributionPolicy());
  } catch {
    showNotification(
      "No se pudo comprobar la version de la APK. Revisa la conexion y vuelve a tocar Actualizar app.",
      "error",
    );
    return;
  }
  keepLiveUpdateStatus(apk.status);
  if (apk.updateAvailable) {
    promptBinaryUpdate(apk);
    return;
  }
  try {
    await updateWebBuild(apk);
  } catch (error) {
    // The message is compared in lower case, so "Failed to fetch" matches. Such an error counts as
    // no published build, and the data is still checked.
    if (/manifest|failed to fetch/.test(toLowerText((error as Error | undefined)?.message))) {
      await checkData("No hay APK nueva.");
    } else {
      showNotification("No se pudo revisar la actualizacion. Intenta de nuevo con conexion estable.", "error");
    }
  }
}

async function updateWebBuild(apk: ApkUpdateCheck): Promise<void> {
  const offered = await checkNativeLiveUpdate();
  if (offered?.nativeUpdateRequired) {
    promptBinaryUpdate(apk);
    return;
  }
  const bundle = { bundledBuildId: BUILD_ID, bundledBuildDate: appReleaseInfo.webUpdatedAt };
  if (!isLiveUpdateNewerThanBundle({ status: offered, ...bundle })) {
    await checkData("Quorvi ya esta actualizado.");
    return;
  }
  const downloaded = await downloadWebBuild();
  // The order matters: a build that needs a newer application is never applied, even if it is
  // pending. The last case needs no else, since isInterrupting tells the person itself.
  if (downloaded?.nativeUpdateRequired) promptBinaryUpdate(apk);
  else if (!hasPendingLiveUpdate(downloaded)) await checkData("Quorvi ya esta actualizado.");
  else if (!isInterrupting()) await applyWebBuild();
}

/** Loads the new build. Nobody can begin anything on the page meanwhile. */
async function applyWebBuild(): Promise<void> {
  useAppUpdate.setState({ isApplying: true });
  try {
    await applyNativeLiveUpdate();
  } catch (error) {
    // Set back only after a failure, as success replaces the page. The error goes on to
    // updateInsideShell, which shows the message.
    useAppUpdate.setState({ isApplying: false });
    throw error;
  }
}

async function downloadWebBuild(): Promise<LiveUpdateStatus | null> {
  const started = await downloadNativeLiveUpdate();
  const final = await waitForLiveUpdateDownload({ initialStatus: started, onStatus: keepLiveUpdateStatus });
  // If the waiting yields no status, the shell is asked once more before the result is judged.
  const status = final ?? (await getNativeLiveUpdateStatus());
  keepLiveUpdateStatus(status);
  return status;
}

type Outcome = { text: string; type?: "error" };

const UNAVAILABLE: Outcome = {
  text: "No se pudo completar la comprobacion de datos en este momento.",
  type: "error",
};

/**
 * The Record type demands a text for each status, so a new RefreshStatus doesn't compile until it
 * has one.
 */
const DATA_OUTCOMES: Record<RefreshStatus, Outcome> = {
  success: { text: "Los datos sincronizados de la tienda fueron comprobados y actualizados." },
  partial: { text: "Los datos se actualizaron, pero algunos modulos quedaron pendientes.", type: "error" },
  running: { text: "La comprobacion de datos ya esta en curso." },
  offline: { text: "Conectate a internet para comprobar los datos de la tienda.", type: "error" },
  skipped: UNAVAILABLE,
  failed: UNAVAILABLE,
};

/**
 * Reads the store's data if there is no newer Quorvi: somebody who presses the button may be missing another device's
 * sales.
 */
async function checkData(finding: string): Promise<void> {
  const { status, removals } = await refreshData();
  const { text, type } = DATA_OUTCOMES[status];
  // After a full success the removals replace the general sentence; otherwise they follow it.
  // Without removals, trim takes off the space left at the end.
  const told = removals && status === "success" ? removals : `${text} ${removals}`.trim();
  showNotification(`${finding} ${told}`, type, removals ? offerRecovery() : undefined);
}

async function refreshData(): Promise<{ status: RefreshStatus; removals: string }> {
  if (!isCloudSessionReady()) return { status: "skipped", removals: "" };
  // Read before the refresh, so that the removals are counted for the store that was active when
  // it began.
  const storeId = getActiveStoreId(useSession.getState());
  const { status, remoteDeletionReports } = await refreshLocalData({ reason: "app-update", notify: false });
  // A partial refresh has read data too, so its removals must be told as well.
  const isRead = status === "success" || status === "partial";
  return {
    status,
    removals: isRead ? describeRemovals(await countUntoldRemovals(storeId, remoteDeletionReports)) : "",
  };
}
