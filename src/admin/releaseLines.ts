import { getNativeAppBuildInfo } from "../core/native/nativeApp";
import { isQuorviNativeAndroid } from "../core/native/nativeBridge";
import { isRecord } from "../core/rules/cloudValues";
import { toText } from "../core/rules/text";
import { appReleaseInfo } from "../core/settings/buildInfo";
import { androidPackageId, hostingDomain } from "../core/settings/deploymentSettings";

interface PublishedApk {
  version: string;
  updatedAt: string;
}

/** The Android version that was current when this build was made. */
export const builtApk: PublishedApk = {
  version: appReleaseInfo.androidVersion,
  updatedAt: appReleaseInfo.androidUpdatedAt,
};

/** Created once, because that takes longer than the rest of the page. */
const releaseDate = new Intl.DateTimeFormat("es-CO", { day: "numeric", month: "short", year: "numeric" });

export function formatReleaseDate(date: string): string {
  const time = Date.parse(date);
  return Number.isNaN(time) ? "Sin fecha" : releaseDate.format(time);
}

/** Returns the installed version. Outside the Android shell there is none, so the text is empty. */
export async function describeInstalledApk(): Promise<string> {
  if (!isQuorviNativeAndroid()) return "";
  const info = await getNativeAppBuildInfo().catch(() => null);
  return info?.version ? `${info.version} (build ${info.build})` : "No se pudo consultar";
}

/**
 * Reads which version can be installed now. Outside the Android shell, and when the answer is missing or belongs to
 * another application, it returns the version that was current at build time.
 */
export async function readPublishedApk(signal: AbortSignal): Promise<PublishedApk> {
  if (!isQuorviNativeAndroid()) return builtApk;
  try {
    const request = { cache: "no-store", headers: { Accept: "application/json" }, signal } as const;
    const answer = await fetch(`https://${hostingDomain}/downloads/android-apk.json`, request);
    const apk: unknown = answer.ok && (await answer.json());
    const isOurs = isRecord(apk) && apk.applicationId === androidPackageId && Number(apk.versionCode) > 0;
    return isOurs ? { version: toText(apk.versionName), updatedAt: toText(apk.updatedAt) } : builtApk;
  } catch {
    return builtApk;
  }
}
