import { readStored, removeStored, writeStored } from "../runtime/deviceStorage";
import { askOverPort } from "../runtime/workerMessages";
import { APP_BUILD_VERSION, SW_VERSION } from "../settings/buildInfo";
import { clearAppUpdateAvailable, flagAppUpdateAvailable } from "./appUpdateFlag";
import { reportClientError } from "./clientErrors";
import { WORKER_PATH } from "./freshFiles";
import { purgeStaleAppCaches } from "./runtimeCaches";

/**
 * The page's side of the offline worker, which keeps the application on the device.
 *
 *   new build deployed ──> new worker installs ──> waits ──> staff are told, and choose when to change
 *                                                      └──> buyers' pages change at once
 */
const VERSION_KEY = "quorvi-app-version";
const FORMER_VERSION_KEY = "velm-ork-app-version";
const LAST_CHECK_KEY = "quorvi-app-update-check-at";
const CHECK_INTERVAL_MS = 48 * 60 * 60_000;
/** How often a page checks whether it is time to look for an update. */
const REMINDER_MS = 60 * 60_000;
const ANSWER_LIMIT_MS = 2_000;

/** Raised on the window when a newer build waits. */
export const APP_UPDATE_EVENT = "quorvi:app-update-available";

export async function registerOfflineWorker(): Promise<void> {
  try {
    await purgeCachesOfOtherBuild();
    const address = `${WORKER_PATH}?v=${encodeURIComponent(APP_BUILD_VERSION)}`;
    const registration = await navigator.serviceWorker.register(address, { scope: "/", updateViaCache: "none" });
    checkOfflineWorkerUpdate(registration);
    if (registration.waiting) void offerUpdate(registration, registration.waiting);
    else clearAppUpdateAvailable();
    followUpdates(registration);
  } catch (error) {
    reportClientError(error, { source: "service-worker-register", module: "pwa", severity: "warn" });
    writeStored(VERSION_KEY, APP_BUILD_VERSION);
  }
}

/** Looks for an update at most once in 48 hours for all tabs of the device: the browser looks by itself too. */
function checkOfflineWorkerUpdate(registration: ServiceWorkerRegistration): void {
  const now = Date.now();
  // A wrong clock may have noted a look in the future.
  if (Math.abs(now - Number(readStored(LAST_CHECK_KEY))) < CHECK_INTERVAL_MS) return;
  writeStored(LAST_CHECK_KEY, String(now));
  registration.update().catch(() => {});
}

/** Buyers see no update notice, and have nothing to lose by a change. */
function skipWaitingOnPublicRoute({ waiting }: ServiceWorkerRegistration): boolean {
  if (!window.__quorviPublicStartupRouteKind || !waiting) return false;
  waiting.postMessage({ type: "SKIP_WAITING" });
  clearAppUpdateAvailable();
  return true;
}

/** Waits until all files of a new build are on the device, or until the limit has passed. */
export async function waitForInstallation({ installing }: ServiceWorkerRegistration, limitMs: number): Promise<void> {
  if (installing) await waitForState(installing, ["installed", "activated", "redundant"], limitMs);
}

/** True when a waiting worker was told to take over. Waits for it, but never for long. */
export async function activateWaitingServiceWorker({
  registration = null as ServiceWorkerRegistration | null,
  timeoutMs = 8_000,
}): Promise<boolean> {
  const limitMs = Math.max(1_000, timeoutMs / 2);
  if (registration) await waitForInstallation(registration, limitMs);
  const waiting = registration?.waiting;
  if (!waiting) return false;
  const isActive = waitForState(waiting, ["activated", "redundant"], limitMs);
  const hasChanged = new Promise((resolve) => {
    navigator.serviceWorker.addEventListener("controllerchange", resolve, { once: true });
  });
  waiting.postMessage({ type: "SKIP_WAITING" });
  await Promise.race([isActive, hasChanged]);
  return true;
}

async function purgeCachesOfOtherBuild(): Promise<void> {
  const lastVersion = readStored(VERSION_KEY) ?? readStored(FORMER_VERSION_KEY);
  if (lastVersion === APP_BUILD_VERSION || !("caches" in window)) return;
  // A worker in charge needs its files until its successor has stored its own, and then that one deletes them. Otherwise
  // a connection that breaks during the update would leave a shop that doesn't open offline.
  const registration = await navigator.serviceWorker.getRegistration("/");
  if (!registration?.active) await purgeStaleAppCaches();
  writeStored(VERSION_KEY, APP_BUILD_VERSION);
  removeStored(FORMER_VERSION_KEY);
}

function followUpdates(registration: ServiceWorkerRegistration): void {
  registration.addEventListener("updatefound", () => {
    const { installing } = registration;
    installing?.addEventListener("statechange", () => {
      // Without a controller this is the first worker, not an update.
      if (installing.state !== "installed" || !navigator.serviceWorker.controller) return;
      void offerUpdate(registration, installing);
    });
  });
  navigator.serviceWorker.addEventListener("controllerchange", clearAppUpdateAvailable, { once: true });
  window.addEventListener("focus", () => checkOfflineWorkerUpdate(registration));
  // At a counter the same page can stay in view for weeks.
  setInterval(() => checkOfflineWorkerUpdate(registration), REMINDER_MS);
  document.addEventListener("visibilitychange", () => {
    if (!document.hidden) checkOfflineWorkerUpdate(registration);
  });
}

async function offerUpdate(registration: ServiceWorkerRegistration, worker: ServiceWorker): Promise<void> {
  if (skipWaitingOnPublicRoute(registration)) return;
  const version = await readWorkerVersion(worker, "pending");
  // A page that was opened after a deployment has the new build already, and its worker is no news.
  if (version === SW_VERSION) return;
  flagAppUpdateAvailable(version);
  window.dispatchEvent(new CustomEvent(APP_UPDATE_EVENT, { detail: { version } }));
}

/** Whether the device has another build than the one that this page runs: waiting, or taken over by another window. */
export async function hasOtherBuild({ waiting, active }: ServiceWorkerRegistration): Promise<boolean> {
  const versions = [waiting && readWorkerVersion(waiting, "pending"), readWorkerVersion(active, SW_VERSION)];
  return (await Promise.all(versions)).some((version) => version && version !== SW_VERSION);
}

async function readWorkerVersion(worker: ServiceWorker | null, withoutAnswer: string): Promise<string> {
  if (!worker) return withoutAnswer;
  const answer = askOverPort<{ version: string }>(worker, { type: "GET_VERSION" }, ANSWER_LIMIT_MS);
  return answer.then(
    ({ version }) => version,
    () => withoutAnswer,
  );
}

function waitForState(worker: ServiceWorker, states: ServiceWorkerState[], limitMs: number): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (!states.includes(worker.state)) return;
      clearTimeout(limit);
      worker.removeEventListener("statechange", check);
      resolve();
    };
    const limit = setTimeout(resolve, limitMs);
    worker.addEventListener("statechange", check);
    check();
  });
}
