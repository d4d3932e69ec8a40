import { askOverPort, BUILD_FAILED, BUILD_STARTED } from "../runtime/workerMessages";
import { BUILD_ID } from "../settings/buildInfo";
import { markUpdateInProgress } from "./updateMarks";

const ANSWER_LIMIT_MS = 2_000;

/**
 * The page shows its first screen: this build works on this device, and stands in for a later one that doesn't. Where the
 * shop runs, the screens that nobody has opened yet are fetched now.
 */
export function noteBuildStart({ runsShell }: { runsShell: boolean }): void {
  if (!BUILD_ID) return;
  void navigator.serviceWorker?.ready.then(({ active }) => {
    active?.postMessage({ type: BUILD_STARTED, buildId: BUILD_ID, runsShell });
  });
}

/** True when the page is loaded again, with the last build that did start here. */
export async function giveWayToLastBuild(): Promise<boolean> {
  const worker = navigator.serviceWorker?.controller;
  if (!BUILD_ID || !worker) return false;
  const question = { type: BUILD_FAILED, buildId: BUILD_ID };
  const givesWay = await askOverPort<boolean>(worker, question, ANSWER_LIMIT_MS).catch(() => false);
  if (!givesWay) return false;
  markUpdateInProgress();
  window.location.reload();
  return true;
}
