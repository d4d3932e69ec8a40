/**
 * How the builds start on this device. One that doesn't gives way to the last one that did:
 *
 *   new build opens ──> first screen ──> it has started, and stands in for later ones
 *         └──> none, twice, or it says itself that it can't ──> the last one that started opens in its place, for a day
 */
import { listWholeBuilds, openBuildCache } from "./builds";

const START_NOTE = "/__quorvi/start-note.json";

/** A person may once have reloaded before the first screen was there. */
const ALLOWED_FAILURES = 1;
/** Then the build gets another chance: what was wrong may have been the device's. */
const FAILURE_LASTS_MS = 24 * 60 * 60_000;

/** Lies in the build's own cache, and goes with it. */
interface StartNote {
  /** 0 until the build has shown its first screen here. */
  startedAt: number;
  failures: number;
  openedAt: number;
}

const NEVER_OPENED: StartNote = { startedAt: 0, failures: 0, openedAt: 0 };

/** Counts as a failure until the first screen is there. */
export async function noteOpening(buildId: string): Promise<void> {
  const note = await readNote(buildId);
  if (!note.startedAt) await writeNote(buildId, { ...note, failures: note.failures + 1, openedAt: Date.now() });
}

export function noteStart(buildId: string): Promise<void> {
  return writeNote(buildId, { ...NEVER_OPENED, startedAt: Date.now() });
}

/** True when another build opens from now on. */
export async function noteFailure(buildId: string): Promise<boolean> {
  const { startedAt } = await readNote(buildId);
  if (startedAt) return false;
  await writeNote(buildId, { startedAt, failures: ALLOWED_FAILURES + 1, openedAt: Date.now() });
  return Boolean(await findStandIn(buildId));
}

/** The last build that started, if this one doesn't. Empty without one. */
export async function findStandIn(buildId: string): Promise<string> {
  const { startedAt, failures, openedAt } = await readNote(buildId);
  const hasFailed = !startedAt && failures > ALLOWED_FAILURES && Date.now() - openedAt < FAILURE_LASTS_MS;
  return hasFailed ? findLastStarted(buildId) : "";
}

/**
 * What opens without a network: the build that was open last, whose data an older one might not understand, or the
 * worker's own when that one has just taken over.
 */
export async function chooseStoredBuild(ownId: string): Promise<string> {
  const { startedAt } = await readNote(ownId);
  return (startedAt ? await findLastStarted() : await findStandIn(ownId)) || ownId;
}

/** Empty when there is none besides this one. */
export async function findLastStarted(exceptId = ""): Promise<string> {
  let last = { buildId: "", startedAt: 0 };
  for (const buildId of await listWholeBuilds()) {
    const { startedAt } = await readNote(buildId);
    if (buildId !== exceptId && startedAt > last.startedAt) last = { buildId, startedAt };
  }
  return last.buildId;
}

async function readNote(buildId: string): Promise<StartNote> {
  const note = await (await openBuildCache(buildId)).match(START_NOTE);
  return note ? note.json() : NEVER_OPENED;
}

async function writeNote(buildId: string, note: StartNote): Promise<void> {
  await (await openBuildCache(buildId)).put(START_NOTE, Response.json(note)).catch(() => {});
}
