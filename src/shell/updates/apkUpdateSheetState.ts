import { create } from "zustand";
import type { NativeApkUpdateState } from "../../core/native/nativeUpdateStates";
import { clampPercent, toPositiveInteger } from "../../core/rules/wholeNumbers";

/**
 * A new installed application on its way onto the phone:
 *
 *   checking ──> downloading ──> permission ──> ready ──> installing
 *
 * The Android shell does it all and reports where it is; any step can end in an error. Android may skip the permission.
 */
export type ApkStage = "idle" | "checking" | "downloading" | "permission" | "ready" | "installing" | "error";

export interface ApkUpdateSheetState {
  open: boolean;
  stage: ApkStage;
  /** The progress as a percentage. */
  progress: number;
  downloadedBytes: number;
  totalBytes: number;
  versionCode: number;
  versionName: string;
  error: string;
  /** The download goes on out of sight, and the sheet comes back when a person is needed. */
  isPutAside: boolean;
}

export const createApkUpdateState = (): ApkUpdateSheetState => ({
  open: false,
  stage: "idle",
  progress: 0,
  downloadedBytes: 0,
  totalBytes: 0,
  versionCode: 0,
  versionName: "",
  error: "",
  isPutAside: false,
});

export const useApkUpdateSheet = create(createApkUpdateState);

export const isBusyStage = (stage: ApkStage) => stage === "checking" || stage === "downloading";

export function closeApkSheet(): void {
  useApkUpdateSheet.setState(({ stage }) =>
    isBusyStage(stage) ? { open: false, isPutAside: true } : createApkUpdateState(),
  );
}

export function failApkUpdate(error: string): void {
  useApkUpdateSheet.setState({ open: true, stage: "error", error, isPutAside: false });
}

/** Takes over what the shell reports. */
export function applyApkInstallState(report: NativeApkUpdateState | null): void {
  if (report) useApkUpdateSheet.setState((sheet) => foldApkReport(sheet, report));
}

export function foldApkReport(sheet: ApkUpdateSheetState, report: NativeApkUpdateState): ApkUpdateSheetState {
  if (report.upToDate) return createApkUpdateState();
  if (report.invalidCachedApk) {
    if (!sheet.open) return sheet;
    const error = "La descarga guardada no supero la validacion. Descargala nuevamente.";
    return { ...sheet, stage: "error", error };
  }
  const { downloadPending, downloaded, readyToInstall, installerOpened, pendingInstall } = report;
  if (!(downloadPending || downloaded || readyToInstall || installerOpened || pendingInstall)) return sheet;
  const totalBytes = toPositiveInteger(report.sizeBytes) || toPositiveInteger(report.totalBytes) || sheet.totalBytes;
  const next = {
    ...sheet,
    totalBytes,
    versionCode: toPositiveInteger(report.versionCode) || toPositiveInteger(report.availableBuild) || sheet.versionCode,
    versionName: report.versionName || sheet.versionName,
    error: "",
  };
  if (downloadPending) {
    const downloadedBytes = toPositiveInteger(report.downloadedBytes);
    const progress = clampPercent(report.progress);
    return { ...next, open: !sheet.isPutAside, stage: "downloading", progress, downloadedBytes };
  }
  const stage = chooseInstallStage(report);
  return { ...next, open: true, isPutAside: false, stage, progress: 100, downloadedBytes: totalBytes };
}

function chooseInstallStage({ permissionRequired, readyToInstall, installerOpened }: NativeApkUpdateState): ApkStage {
  if (permissionRequired) return "permission";
  return installerOpened && !readyToInstall ? "installing" : "ready";
}
