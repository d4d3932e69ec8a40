import { isQuorviNativeAndroid } from "../native/nativeBridge";
import {
  activateNativeLiveUpdate,
  checkNativeApkUpdate,
  downloadNativeApkUpdate,
  downloadNativeLiveUpdate,
  installNativeApkUpdate,
  resetNativeLiveUpdateToBundled,
} from "../native/nativeUpdates";
import { withTimeout } from "../runtime/timeLimits";
import { reportClientError } from "./clientErrors";
import { dropStoredFiles } from "./freshFiles";
import { hasPendingLiveUpdate, isLiveUpdateDownloading, waitForLiveUpdateDownload } from "./liveUpdateStatus";
import { purgeCachesForRecovery } from "./runtimeCaches";
import { markUpdateInProgress } from "./updateMarks";
import { buildRecoveryAddress } from "./waysBack";

/**
 * What "Recargar Quorvi" does when the application doesn't work. No data of the shop is ever touched.
 *
 *   in a browser:         empty the caches ──> reload
 *   in the Android shell: a newer APK? ──no──> a newer web build? ──no──> the build that came with the installation
 *
 * Whatever fails on the way, the page is reloaded in the end.
 */
type ReportProgress = (text: string) => void;

const CLEARING_LIMIT_MS = 6_000;

export async function reloadQuorvi(path: string, report: ReportProgress): Promise<void> {
  const recoveryPath = path === "/beta" ? "/" : path;
  report("Buscando actualizacion segura...");
  try {
    markUpdateInProgress();
    if (isQuorviNativeAndroid()) {
      if (await installNewerApk(report)) return;
      const marker = (await activateNewerBuild(report)) ? Date.now() : await returnToBundledBuild(report);
      window.location.replace(buildRecoveryAddress(recoveryPath, `nativeRecovery=${marker}`));
    } else {
      await clearRuntimeCaches();
      window.location.replace(buildRecoveryAddress(recoveryPath, `recovery=${Date.now()}`));
    }
  } catch (error) {
    reportClientError(error, { source: "error-boundary-recovery", module: "system", severity: "warn" });
    report("Recargando Quorvi...");
    window.location.reload();
  }
}

/** Never fails nor takes long: what can't be emptied must not keep anybody from reloading. */
export async function clearRuntimeCaches(): Promise<void> {
  await withTimeout(dropStoredFiles(purgeCachesForRecovery), CLEARING_LIMIT_MS).catch(() => {});
}

/** True when Android took over, or will once the download is there: the page then stays as it is. */
async function installNewerApk(report: ReportProgress): Promise<boolean> {
  const update = await orNothing(checkNativeApkUpdate());
  if (!update?.updateAvailable) return false;
  report("Descargando la nueva APK de Quorvi...");
  const download = await orNothing(downloadNativeApkUpdate());
  if (download?.downloadPending) {
    report("La nueva APK sigue descargándose en segundo plano. Vuelve a abrir Quorvi cuando termine.");
    return true;
  }
  if (download?.downloaded || download?.pendingInstall || download?.readyToInstall) {
    report("Abriendo el instalador de la nueva APK...");
    const installation = await orNothing(installNativeApkUpdate());
    if (installation?.installerOpened || installation?.permissionRequired || installation?.pendingInstall) return true;
  }
  return Boolean(download?.installerOpened || download?.opened);
}

async function activateNewerBuild(report: ReportProgress): Promise<boolean> {
  let status = await orNothing(downloadNativeLiveUpdate());
  if (isLiveUpdateDownloading(status)) {
    report("Descargando actualizacion de Quorvi...");
    status = await waitForLiveUpdateDownload({ initialStatus: status });
  }
  if (!hasPendingLiveUpdate(status)) return false;
  report("Aplicando actualizacion de Quorvi...");
  await clearRuntimeCaches();
  await activateNativeLiveUpdate();
  await clearRuntimeCaches();
  return true;
}

async function returnToBundledBuild(report: ReportProgress): Promise<string> {
  report("Volviendo al paquete estable de Quorvi...");
  await orNothing(resetNativeLiveUpdateToBundled());
  await clearRuntimeCaches();
  return `bundled-${Date.now()}`;
}

/** A step that fails answers nothing, and the next one is tried. */
function orNothing<Answer>(step: Promise<Answer>): Promise<Answer | null> {
  return step.catch(() => null);
}
