/** Which Quorvi this is. The build gives every version of the code its own `BUILD_ID`; development has none. */
export const APP_NAME = "Quorvi";
export const APP_VERSION = "2026.09.14.1";
export const OBSERVABILITY_VERSION = "2026.06.10.1";

/** 12 lower-case hexadecimal digits, also in the offline worker and in `/login-version.json`. */
export const BUILD_ID = import.meta.env.VITE_BUILD_ID ?? "";

/** What this build's offline worker calls itself. */
export const SW_VERSION = `quorvi-sw-build-${BUILD_ID}`;

export const APP_BUILD_VERSION = BUILD_ID ? `${APP_VERSION}:${BUILD_ID}` : APP_VERSION;

/** Names the build in backups and reports, and marks what was prepared for it. */
export const appCacheTag = `quorvi-${BUILD_ID || "local"}`;

/** What the administration shows about this version and about the Android shell that belongs to it. */
export const appReleaseInfo = Object.freeze({
  webVersion: APP_VERSION,
  webUpdatedAt: import.meta.env.VITE_BUILD_DATE ?? "",
  androidVersion: "1.0.100",
  androidUpdatedAt: "2026-09-19T17:04:55.930Z",
});
