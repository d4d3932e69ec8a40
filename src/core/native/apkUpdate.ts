import { toFields } from "../rules/cloudValues";
import { toText } from "../rules/text";
import { toPositiveInteger } from "../rules/wholeNumbers";
import { withTimeout } from "../runtime/timeLimits";
import { productAddress } from "../settings/deploymentSettings";
import { BINARY_UPDATES, type DistributionPolicy, openNativeDistributionUpdate } from "./distributionPolicy";
import { getNativeAppBuildInfo } from "./nativeApp";
import { isQuorviNativeAndroid } from "./nativeBridge";
import type { LiveUpdateStatus, NativeApkUpdateState } from "./nativeUpdateStates";
import { checkNativeApkUpdate, downloadNativeApkUpdate, getNativeLiveUpdateStatus } from "./nativeUpdates";

/** Which installed application is the newest, and how it gets onto the phone: from the store, or as a file of ours. */
interface ApkManifest {
  versionCode: number;
  versionName: string;
  releaseNotes: string;
  sizeBytes: number;
  apkUrl: string;
}

export interface ApkUpdateCheck {
  managedByPlay: boolean;
  manifest: ApkManifest;
  /** What the shell reported meanwhile about the web build that it runs. */
  status: LiveUpdateStatus | null;
  /** 0 when unknown. */
  currentBuild: number;
  availableBuild: number;
  updateAvailable: boolean;
}

const APK_NAME = "quorvi-android.apk";
const MANIFEST_LIMIT_MS = 15_000;

/** Inside the Android shell the page itself comes from the phone, and the site is elsewhere. */
const getDownloadAddress = (fileName: string) =>
  new URL(`/downloads/${fileName}`, isQuorviNativeAndroid() ? productAddress : location.origin).href;

export async function fetchApkManifest(): Promise<ApkManifest> {
  const address = `${getDownloadAddress("android-apk.json")}?t=${Date.now()}`;
  const answer = await fetch(address, { cache: "no-store", headers: { Accept: "application/json" } });
  if (!answer.ok) throw new Error(`apk_manifest_http_${answer.status}`);
  const manifest = toFields(await answer.json().catch(() => null));
  const versionCode = toPositiveInteger(manifest.versionCode);
  if (manifest.platform !== "android" || !versionCode) throw new Error("apk_manifest_invalid");
  return {
    versionCode,
    versionName: toText(manifest.versionName),
    releaseNotes: toText(manifest.releaseNotes),
    sizeBytes: toPositiveInteger(manifest.sizeBytes),
    apkUrl: chooseApkAddress(toText(manifest.apkUrl)),
  };
}

/** A file on another host is none of ours, whatever the manifest says. */
function chooseApkAddress(named: string): string {
  const own = getDownloadAddress(APK_NAME);
  return named.startsWith(own) ? named : own;
}

/** The store's answer, as the shell passes it on. Null when it names no available build. */
function normalizeNativeApkCheck(report: NativeApkUpdateState | null): ApkUpdateCheck | null {
  if (!report) return null;
  const availableBuild = toPositiveInteger(report.availableBuild || report.apkVersionCode || report.versionCode);
  if (!availableBuild) return null;
  const currentBuild = toPositiveInteger(report.nativeBuild || report.currentBuild);
  return {
    managedByPlay: report.managedByPlay !== false,
    manifest: {
      versionCode: availableBuild,
      versionName: report.apkVersionName || report.versionName || "",
      releaseNotes: report.releaseNotes ?? "",
      sizeBytes: toPositiveInteger(report.sizeBytes),
      apkUrl: getDownloadAddress(APK_NAME),
    },
    status: null,
    currentBuild,
    availableBuild,
    updateAvailable: report.updateAvailable ?? (currentBuild > 0 && availableBuild > currentBuild),
  };
}

/** Whether there is a newer installed application. Only inside the Android shell is there one to compare with. */
export async function resolveApkUpdateStatus(
  policy: DistributionPolicy,
  liveUpdate: LiveUpdateStatus | null = null,
): Promise<ApkUpdateCheck> {
  if (policy.binaryUpdates === BINARY_UPDATES.SELF_HOSTED_APK) return compareWithManifest(policy, liveUpdate);
  const check = normalizeNativeApkCheck(await checkNativeApkUpdate());
  if (!check) throw new Error("native_apk_check_unavailable");
  return check;
}

async function compareWithManifest(
  policy: DistributionPolicy,
  known: LiveUpdateStatus | null,
): Promise<ApkUpdateCheck> {
  const installed = await getNativeAppBuildInfo().catch(() => null);
  const liveUpdate = known ?? (await getNativeLiveUpdateStatus().catch(() => null));
  const manifest = await withTimeout(fetchApkManifest(), MANIFEST_LIMIT_MS, "apk_manifest_timeout");
  const builds = [installed?.build, liveUpdate?.nativeBuild, policy.nativeBuild];
  const currentBuild = builds.map(toPositiveInteger).find(Boolean);
  if (!currentBuild) throw new Error("native_apk_installed_build_unavailable");
  return {
    managedByPlay: false,
    manifest,
    status: { ...liveUpdate, nativeBuild: currentBuild },
    currentBuild,
    availableBuild: manifest.versionCode,
    updateAvailable: manifest.versionCode > currentBuild,
  };
}

/** Begins the update of the installed application; in a browser, its first installation. */
export async function startApkDownload(
  policy: DistributionPolicy,
): Promise<NativeApkUpdateState & { browserDownload?: boolean }> {
  if (!isQuorviNativeAndroid()) {
    await downloadInBrowser();
    return { browserDownload: true };
  }
  if (policy.binaryUpdates !== BINARY_UPDATES.SELF_HOSTED_APK) return openNativeDistributionUpdate();
  const report = await downloadNativeApkUpdate();
  if (!report) throw new Error("native_apk_download_unavailable");
  return report;
}

/** A site without the file answers with its own page, which would arrive under the file's name. */
export async function isApkPublished(): Promise<boolean> {
  const { ok, headers } = await fetch(getDownloadAddress(APK_NAME), { method: "HEAD", cache: "no-store" });
  return ok && !headers.get("Content-Type")?.includes("text/html");
}

async function downloadInBrowser(): Promise<void> {
  if (!(await isApkPublished())) throw new Error("apk_not_published");
  const link = document.createElement("a");
  Object.assign(link, {
    href: getDownloadAddress(APK_NAME),
    download: APK_NAME,
    target: "_blank",
    rel: "noopener",
  }).click();
}
