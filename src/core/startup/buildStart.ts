import { askOverPort, BUILD_FAILED, BUILD_QUESTION, BUILD_STARTED, FETCH_SCREENS } from "../runtime/workerMessages";
import { BUILD_ID } from "../settings/buildInfo";
import { isStartupShellShown } from "./startupShell";
import { markUpdateInProgress } from "./updateMarks";

/** What the offline worker learns of this build: that the store opens with it on this device, or that it doesn't. */

/** A screen that breaks over the store's first data has been there for a moment too. */
const STANDS_AFTER_MS = 5_000;

const ANSWER_LIMIT_MS = 2_000;

/** The files are on the device: they need no line, only a phone that has time for them. */
const EMPTY_START_SECONDS = 30;

/** The store is open. Gives back how to say that it isn't any more. */
export function noteBuildStart(): () => void {
  const timer = setTimeout(() => tellNewestWorker(BUILD_STARTED), STANDS_AFTER_MS);
  // On a new phone, the line may have been lost before the files of screens that nobody has opened arrived.
  const fetchScreens = () => tellNewestWorker(FETCH_SCREENS);
  window.addEventListener("online", fetchScreens);
  return () => {
    clearTimeout(timer);
    window.removeEventListener("online", fetchScreens);
  };
}

async function tellNewestWorker(type: string): Promise<void> {
  const registration = await navigator.serviceWorker?.ready;
  // The one in charge may be too old to understand, and its successor deletes what it has kept.
  const newest = registration?.installing ?? registration?.waiting ?? registration?.active;
  newest?.postMessage({ type, buildId: BUILD_ID });
}

/**
 * Gives way to another build when this one's code is so broken that none of it runs. Only seconds count in which the
 * page is visible and idle: none pass while a slow phone works, another tab is open or the laptop is closed.
 */
export function giveWayAfterEmptyStart(): void {
  let seconds = 0;
  const timer = setInterval(() => {
    if (!isStartupShellShown()) clearInterval(timer);
    else if (!document.hidden) seconds += 1;
    if (seconds < EMPTY_START_SECONDS) return;
    clearInterval(timer);
    void giveWayToLastBuild();
  }, 1_000);
}

/** True when the page is loaded again, with the last build that did start here. */
export async function giveWayToLastBuild(): Promise<boolean> {
  // A public page says nothing about the store's build, and has its own way out of a failed start.
  if (!BUILD_ID || window.__quorviPublicStartupRouteKind) return false;
  if (!(await askWorker({ type: BUILD_FAILED, buildId: BUILD_ID }))) return false;
  markUpdateInProgress();
  window.location.reload();
  return true;
}

/** False for a newer build that has failed here and given way to another: changing to it would change nothing. */
export async function opensHere(buildId: string): Promise<boolean> {
  return (await askWorker({ type: BUILD_QUESTION, buildId })) ?? true;
}

/** Undefined without a worker that understands the question. */
async function askWorker(question: object): Promise<boolean | undefined> {
  const worker = navigator.serviceWorker?.controller;
  return worker ? askOverPort<boolean>(worker, question, ANSWER_LIMIT_MS).catch(() => undefined) : undefined;
}
