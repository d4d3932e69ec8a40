/*
 * Brings a newer installed application by one of two ways that the distribution policy decides:
 * through the store, or as an APK that is handed to Android's installer. The question comes first,
 * its confirmation starts the chosen way, and opening the installer is a separate step for a
 * downloaded file. Reports and failures of the APK go into the shared sheet state. Both starting
 * functions turn a failure into a message and null, so a caller needs no catch of its own.
 */
import { type ApkUpdateCheck, startApkDownload } from "../../core/native/apkUpdate";
import { BINARY_UPDATES, getDistributionPolicy } from "../../core/native/distributionPolicy";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { NativeApkUpdateState } from "../../core/native/nativeUpdateStates";
import { installNativeApkUpdate } from "../../core/native/nativeUpdates";
import { setConfirmDialog, showNotification } from "../services/notices";
import { applyApkInstallState, createApkUpdateState, failApkUpdate, useApkUpdateSheet } from "./apkUpdateSheetState";

/** A newer installed application, from the store or as a file of ours. In a browser, the first one. */
export async function startBinaryUpdate(): Promise<NativeApkUpdateState | null> {
  const policy = getDistributionPolicy();
  const hasSheet = policy.binaryUpdates === BINARY_UPDATES.SELF_HOSTED_APK && isQuorviNativeAndroid();
  // Opened before the request, so that the wait can be seen. The fresh state is spread first,
  // because open and stage must win over its values.
  if (hasSheet) useApkUpdateSheet.setState({ ...createApkUpdateState(), open: true, stage: "checking" });
  try {
    const report = await startApkDownload(policy);
    if (isFromStore(report)) {
      // The answer may name the store although the policy spoke of an own file; the sheet opened
      // above is then set back.
      useApkUpdateSheet.setState(createApkUpdateState());
      showNotification(
        report.upToDate
          ? "Quorvi ya esta actualizado en Google Play."
          : "Google Play se abrio para revisar la actualizacion de Quorvi.",
      );
    } else {
      applyApkInstallState(report);
      if (report.upToDate) showNotification("Quorvi ya esta actualizado en este dispositivo.");
    }
    return report;
  } catch {
    // The notice below appears in either case; the sheet is told only if it was opened here.
    if (hasSheet) failApkUpdate("No se pudo descargar la APK. Revisa la conexion e intenta nuevamente.");
    showNotification(
      policy.binaryUpdates === BINARY_UPDATES.GOOGLE_PLAY
        ? "No se pudo abrir Google Play. Intenta nuevamente."
        : "No se pudo iniciar la actualizacion APK. Revisa tu conexion e intenta de nuevo.",
      "error",
    );
    return null;
  }
}

/**
 * One hint is enough. A report with nothing but the destination "google_play" counts as the
 * store's even under another policy, and a report without any of the three fields is judged by the
 * policy alone.
 */
function isFromStore({ managedByPlay, binaryUpdates, destination }: NativeApkUpdateState): boolean {
  const named = [binaryUpdates, getDistributionPolicy().binaryUpdates];
  return managedByPlay === true || named.includes("google_play") || destination?.startsWith("google_play") === true;
}

/** Android's own installer, which asks the person once more. */
export async function openApkInstaller(): Promise<NativeApkUpdateState | null> {
  // The old error goes with the change of stage, or a second attempt would still show the first
  // one's message.
  useApkUpdateSheet.setState({ stage: "installing", error: "" });
  try {
    const report = await installNativeApkUpdate();
    // No report is treated like a rejected call: both end in the catch, and this text is never
    // shown.
    if (!report) throw new Error("native_apk_installer_unavailable");
    applyApkInstallState(report);
    return report;
  } catch {
    failApkUpdate("Android no pudo abrir el instalador. La APK sigue guardada para volver a intentarlo.");
    return null;
  }
}

/** Asks whether the newer application may come. */
export function promptBinaryUpdate(check: Omit<ApkUpdateCheck, "status" | "updateAvailable">): void {
  // Whether an update exists was decided by the caller, so the type leaves those two fields out.
  const { managedByPlay, manifest } = check;
  const notes = manifest.releaseNotes.trim();
  setConfirmDialog({
    title: managedByPlay ? "Actualizacion disponible" : "APK nueva disponible",
    msg: (
      <span className="whitespace-pre-line">
        {managedByPlay ? "Esta version de Quorvi necesita una actualizacion desde Google Play." : describeApk(check)}
        {notes && `\n\n${notes}`}
      </span>
    ),
    cancelText: "Luego",
    confirmText: managedByPlay ? "Abrir Google Play" : "Descargar APK",
    danger: false,
    action: startBinaryUpdate,
  });
}

/**
 * With versionName "2.4", versionCode 101 and currentBuild 100 this names "2.4 (build 101)"
 * against "build 100". A versionCode of 0 gives way to availableBuild, and without that to
 * "nuevo".
 */
function describeApk({ manifest, availableBuild, currentBuild }: Parameters<typeof promptBinaryUpdate>[0]): string {
  const build = `build ${manifest.versionCode || availableBuild || "nuevo"}`;
  const offered = manifest.versionName ? `${manifest.versionName} (${build})` : build;
  const installed = currentBuild ? `build ${currentBuild}` : "tu version instalada";
  return `Hay una nueva APK de Quorvi disponible: ${offered}. Tu APK actual es ${installed}. Android te pedira confirmar la instalacion despues de descargarla.`;
}
