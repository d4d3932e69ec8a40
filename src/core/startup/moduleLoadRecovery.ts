import { readStored, removeStored, writeStored } from "../runtime/deviceStorage";
import { dropStoredFiles } from "./freshFiles";
import { purgeCachesAfterModuleFailure } from "./runtimeCaches";
import { markUpdateInProgress } from "./updateMarks";

/** After a deployment an open page may ask for files that are gone. One reload brings the new ones. */
const FAILED_LOAD =
  /failed to fetch dynamically imported module|error loading dynamically imported module|importing a module script failed|loading (css )?chunk \S+ failed|chunkloaderror|unable to preload css/i;

export function isDynamicModuleLoadError(error: unknown): boolean {
  const { message, name } = (error ?? {}) as { message?: unknown; name?: unknown };
  return FAILED_LOAD.test(typeof error === "string" ? error : String(message || name || ""));
}

/** True when a reload was started: at most one for each build and tab, so that a lasting failure is shown. */
export async function recoverFromDynamicModuleError(error: unknown, { buildId = "" } = {}): Promise<boolean> {
  // Buyers' pages have a start-up screen that offers its own retry.
  if (!isDynamicModuleLoadError(error) || window.__quorviPublicStartupRouteKind) return false;
  const key = `quorvi:dynamic-module-recovery:${buildId || "unknown"}`;
  const now = String(Date.now());
  if (readStored(key, "sessionStorage")) return false;
  // Without this note the page could reload for ever.
  if (!writeStored(key, now, "sessionStorage")) return false;
  if (!(await dropStoredFiles(purgeCachesAfterModuleFailure).catch(() => false))) {
    removeStored(key, "sessionStorage");
    return false;
  }
  markUpdateInProgress();
  const address = new URL(window.location.href);
  address.searchParams.set("reload", now);
  window.location.replace(address.href);
  return true;
}
