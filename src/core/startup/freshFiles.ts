import { withTimeout } from "../runtime/timeLimits";

export const WORKER_PATH = "/sw.js";

const ANSWER_LIMIT_MS = 5_000;

/**
 * Removes the stored files before a reload that is to bring fresh ones. If the site doesn't answer they are all there
 * is to open the application with: then they stay, and this returns false.
 */
export async function dropStoredFiles(purgeCaches: () => Promise<void>): Promise<boolean> {
  if (!(await isSiteReachable())) return false;
  // The reloaded page registers a worker anew, and that one stores all files again.
  await unregisterOfflineWorkers();
  await purgeCaches();
  return true;
}

/** A device counts as online also where its network leads nowhere; and a site that is out of order brings no files. */
async function isSiteReachable(): Promise<boolean> {
  if (!navigator.onLine) return false;
  try {
    // The offline worker never answers for this file.
    const answer = fetch(`/login-version.json?check=${Date.now()}`, { cache: "no-store" });
    return (await withTimeout(answer, ANSWER_LIMIT_MS)).ok;
  } catch {
    return false;
  }
}

async function unregisterOfflineWorkers(): Promise<void> {
  const registrations = (await navigator.serviceWorker?.getRegistrations()) ?? [];
  await Promise.all(
    registrations.filter(isOfflineWorker).map((registration) => {
      registration.waiting?.postMessage({ type: "SKIP_WAITING" });
      return registration.unregister();
    }),
  );
}

export function isOfflineWorker({ active, waiting, installing }: ServiceWorkerRegistration): boolean {
  return [active, waiting, installing].some((worker) => worker?.scriptURL.includes(WORKER_PATH));
}
