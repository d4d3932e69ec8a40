/**
 * How the builds start on this device. One that doesn't gives way to the last one that did:
 *
 *   new build opens ──> the store stands open ──> it has started, and stands in for later ones
 *         └──> its page says that it can't start ──> the last one that started opens in its place, for a day
 *
 * Only the page can tell: a slow phone, a closed laptop and a person who reloads say nothing about a build.
 */
import { BUILD_ID } from "../settings/buildInfo";
import { findInBuild, findPage, listWholeBuilds, openBuildCache } from "./builds";

const START_NOTE = "/__quorvi/start-note.json";

/** After a day the build gets another chance: the fault may have been the device's. */
const FAILURE_LASTS_MS = 24 * 60 * 60_000;

/** Lies in the build's own cache, and goes with it. 0 is never. */
interface StartNote {
  startedAt: number;
  failedAt: number;
  /** When its worker came into charge. */
  tookOverAt?: number;
}

/**
 * Notes that the worker's own build has taken over: it opens without a network from now on, until another build has
 * started.
 */
export async function noteTakeover(): Promise<void> {
  await writeNote(BUILD_ID, { ...(await readNote(BUILD_ID)), tookOverAt: Date.now() });
}

export function noteStart(buildId: string): Promise<void> {
  return writeNote(buildId, { startedAt: Date.now(), failedAt: 0 });
}

/** Returns whether another build opens from now on. A build that has started here before never gives way. */
export async function noteFailure(buildId: string): Promise<boolean> {
  const { startedAt } = await readNote(buildId);
  if (startedAt) return false;
  await writeNote(buildId, { startedAt, failedAt: Date.now() });
  return Boolean(await findStandIn(buildId));
}

/** The last build that started, if this one has failed lately. Empty without one. */
export async function findStandIn(buildId: string): Promise<string> {
  const { failedAt } = await readNote(buildId);
  // A wrong clock may have put the failure into the future.
  const hasFailed = Math.abs(Date.now() - failedAt) < FAILURE_LASTS_MS;
  return hasFailed ? findLastStarted(buildId) : "";
}

/** The id of the last build that started, besides this one; empty if there is none. */
export async function findLastStarted(exceptId = ""): Promise<string> {
  let last = { buildId: "", startedAt: 0 };
  for (const buildId of await listWholeBuilds()) {
    const { startedAt } = await readNote(buildId);
    if (buildId !== exceptId && startedAt > last.startedAt) last = { buildId, startedAt };
  }
  return last.buildId;
}

/**
 * The page that opens without a network: the one of the build that was open last, since an older build might not
 * understand its data, or the worker's own when that has just taken over.
 */
export async function findStoredPage(): Promise<Response | undefined> {
  const { startedAt, failedAt, tookOverAt = 0 } = await readNote(BUILD_ID);
  const lastStarted = await findLastStarted();
  const isNews = !startedAt && (failedAt > 0 || tookOverAt >= (await readNote(lastStarted)).startedAt);
  const buildId = isNews ? await findStandIn(BUILD_ID) : lastStarted;
  return findPage(buildId || BUILD_ID);
}

async function readNote(buildId: string): Promise<StartNote> {
  const note = await findInBuild(buildId, START_NOTE);
  return note ? note.json() : { startedAt: 0, failedAt: 0 };
}

async function writeNote(buildId: string, note: StartNote): Promise<void> {
  await (await openBuildCache(buildId)).put(START_NOTE, Response.json(note));
}
