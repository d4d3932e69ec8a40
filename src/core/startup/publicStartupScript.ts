/**
 * Runs on its own, before and without the application's modules, on the pages for a store's buyers: it shows what is
 * loading, says so when that takes long, and offers the way out when a module doesn't arrive.
 */
import { dropStoredFiles } from "./freshFiles";
import { type PublicRouteKind, resolvePublicRouteKind } from "./publicRouteKind";
import { PUBLIC_STARTUP_LABELS, PUBLIC_STARTUP_MODULE_ERROR_EVENT } from "./publicStartupTexts";
import { purgeCachesForPublicRetry } from "./runtimeCaches";
import { findInStartupShell, offerRetry, paintStartupShell, setStartupLabel } from "./startupShell";

const SLOW_START_MS = 12_000;

/** The application's built modules, and its entry in development. */
const RUNTIME_MODULE_PATH = /^\/(assets\/|src\/(main|publicRouteStartup)\.)/;

const MODULE_FAILURE = /dynamically imported module|module script|chunkloaderror|loading chunk/i;

let slowTimer: ReturnType<typeof setTimeout> | undefined;
let pageObserver: MutationObserver | undefined;
let settled = false;
let recovering = false;

const routeKind = resolvePublicRouteKind(location);
if (routeKind) {
  window.__quorviPublicStartupRouteKind = routeKind;
  if (document.getElementById("root")) watchStartup(routeKind);
}

function watchStartup(kind: PublicRouteKind): void {
  const labels = PUBLIC_STARTUP_LABELS[kind];
  paintStartupShell(labels.loading);

  window.addEventListener(PUBLIC_STARTUP_MODULE_ERROR_EVENT, (event) => {
    if (showStartupRetry()) event.preventDefault();
  });
  // On the next turn, since the application can still mount in this one. Failed scripts are only seen while capturing.
  const recoverSoon = () => setTimeout(recoverStartupOnce);
  window.addEventListener("error", ({ target }) => isQuorviRuntimeModuleScript(target) && recoverSoon(), true);
  window.addEventListener("unhandledrejection", ({ reason }) => isModuleFailure(reason) && recoverSoon());

  pageObserver = new MutationObserver(() => isStartupSettled() && clearStartupWatchdog());
  pageObserver.observe(document.body, { attributes: true, attributeFilter: ["class"], childList: true, subtree: true });
  slowTimer = setTimeout(() => {
    if (isStartupSettled()) clearStartupWatchdog();
    else setStartupLabel(labels.slow);
  }, SLOW_START_MS);
}

function isStartupSettled(): boolean {
  return settled || document.body.classList.contains("quorvi-app-mounted") || !findInStartupShell("label");
}

function clearStartupWatchdog(): void {
  settled = true;
  clearTimeout(slowTimer);
  pageObserver?.disconnect();
}

function recoverStartupOnce(): void {
  if (!recovering) showStartupRetry();
}

/** Whether the person now has a way out. */
function showStartupRetry(): boolean {
  if (isStartupSettled()) {
    clearStartupWatchdog();
    return false;
  }
  if (!offerRetry(retry)) return false;
  clearTimeout(slowTimer);
  return true;
}

function retry(): void {
  recovering = true;
  void reloadWithFreshFiles();
}

async function reloadWithFreshFiles(): Promise<void> {
  const url = new URL(location.href);
  url.searchParams.set("reload", String(Date.now()));
  await dropStoredFiles(purgeCachesForPublicRetry).catch(() => {});
  location.replace(url);
}

function isQuorviRuntimeModuleScript(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLScriptElement) || target.type !== "module") return false;
  const { origin } = location;
  return target.src.startsWith(`${origin}/`) && RUNTIME_MODULE_PATH.test(target.src.slice(origin.length));
}

function isModuleFailure(reason: unknown): boolean {
  const { message, name } = (reason ?? {}) as Partial<Error>;
  return MODULE_FAILURE.test(String(message || name || reason));
}
