import { activateNativeLiveUpdate } from "../native/nativeUpdates";
import { withTimeout } from "../runtime/timeLimits";
import { BUILD_ID } from "../settings/buildInfo";
import { clearAppUpdateAvailable } from "./appUpdateFlag";
import { opensHere } from "./buildStart";
import { activateWaitingServiceWorker, hasOtherBuild, waitForInstallation } from "./offlineWorkerRegistration";
import { clearRuntimeCaches } from "./recoveryActions";
import { clearUpdateMarks, markUpdateInProgress } from "./updateMarks";
import { fetchDeployedBuildId } from "./webBuildWatcher";

/**
 * How a page changes to a newer web build when a person wants it to:
 *
 *   look ──> wait for its files ──> activate it ──> reload
 *
 * Whoever asked checks before the last two that nobody is interrupted, and may stop there: another window, or the same
 * person a minute later, finds the same new build.
 */
const LOOK_LIMIT_MS = 3_500;
const DOWNLOAD_LIMIT_MS = 60_000;

/** A mark that outlives a reload that never came would silence "leave this page?" for good. */
const MARKS_LIMIT_MS = 120_000;

/** True if the device already has a newer build, or if only the site has one. */
export async function checkWebAppUpdate(): Promise<boolean> {
  const registration = await findOfflineWorker();
  const [deployedId] = await Promise.all([
    fetchDeployedBuildId(AbortSignal.timeout(LOOK_LIMIT_MS)).catch(() => ""),
    registration && withTimeout(registration.update(), LOOK_LIMIT_MS).catch(() => {}),
  ]);
  if (deployedId !== "" && deployedId !== BUILD_ID) return opensHere(deployedId);
  return registration !== null && hasOtherBuild(registration);
}

/**
 * Waits for the new build's files. On a slow line they take a while, and reloading before that would bring the old
 * build again.
 */
export async function waitForWebAppUpdate(): Promise<void> {
  const registration = await findOfflineWorker();
  if (registration) await waitForInstallation(registration, DOWNLOAD_LIMIT_MS);
}

/** The device opens the new build from now on; this page goes on with the old one until it is loaded anew. */
export async function activateWebAppUpdate(): Promise<void> {
  await activateWaitingServiceWorker({ registration: await findOfflineWorker() }).catch(() => {});
}

export function reloadForUpdate(location: Pick<Location, "href" | "replace"> = window.location): void {
  markUpdateInProgress();
  setTimeout(clearUpdateMarks, MARKS_LIMIT_MS);
  clearAppUpdateAvailable();
  const address = new URL(location.href);
  if (address.pathname === "/" && !address.searchParams.has("open")) address.searchParams.set("open", "app");
  address.searchParams.set("reload", String(Date.now()));
  location.replace(address.href);
}

/**
 * Changes to the web build that the Android shell has downloaded. False when a change is under way already; a failure
 * leaves everything as it was.
 */
export async function applyNativeLiveUpdate(location: Pick<Location, "replace"> = window.location): Promise<boolean> {
  if (window.__quorviAppUpdateInProgress) return false;
  markUpdateInProgress();
  try {
    await activateNativeLiveUpdate();
  } catch (error) {
    clearUpdateMarks();
    throw error;
  }
  clearAppUpdateAvailable();
  // Files of the old build would be served in place of the new ones.
  await clearRuntimeCaches();
  location.replace(`/?nativeLiveUpdate=${Date.now()}`);
  return true;
}

async function findOfflineWorker(): Promise<ServiceWorkerRegistration | null> {
  return (await navigator.serviceWorker?.getRegistration("/").catch(() => null)) ?? null;
}
