import type { RunChange } from "../draft";
import { toServiceError } from "../errors";
import type { Follower } from "../followWrites";
import { findRequest, type JobState, noteJob, REQUEST_TABLE } from "./importJobs";
import { type ImportSurroundings, readBatch } from "./readBatch";

const JOB_LIMIT_MS = 8 * 60_000;
/**
 * The shortest time between two reports of progress. Each is a write that reaches every device that is watching, and
 * Firestore accepts one a second for a document.
 */
const SHORTEST_NEWS_MS = 1_000;

/** Reads the pages that stores have asked for. */
export const createImportReader = (surroundings: ImportSurroundings): Follower => ({
  table: REQUEST_TABLE,
  isWork: true,
  follow: (change, { key, before }) => (before ? undefined : readImport(change, key, surroundings)),
  problem: "Another shop's page wasn't read",
});

/**
 * Reads one batch. Two servers may be reading the same one, at once or after the first has died. The first to finish
 * reports the result, and the other stops.
 */
export async function readImport(change: RunChange, key: string, surroundings: ImportSurroundings): Promise<void> {
  const request = await change((draft) => findRequest(draft, key));
  if (!request) return;
  const unwanted = new AbortController();
  const signal = AbortSignal.any([surroundings.signal, unwanted.signal]);
  const note = async (...news: [state: JobState, result?: Awaited<ReturnType<typeof readBatch>>]) => {
    if (!(await change((draft) => noteJob(draft, request, ...news)))) unwanted.abort();
  };
  let lastNews = { stage: "", at: 0 };
  const report = (stage: string, current: number, total: number) => {
    if (stage === lastNews.stage && Date.now() - lastNews.at < SHORTEST_NEWS_MS) return;
    lastNews = { stage, at: Date.now() };
    // A report that fails is ignored, since later ones say more.
    note({ status: "processing", stage, current, total }).catch(() => {});
  };
  try {
    const onRetry = () => report("retrying", 0, 0);
    const result = await readBatch(
      request.batch,
      { ...surroundings, signal },
      { limitMs: JOB_LIMIT_MS, report, onRetry },
    );
    // Half a batch must not pass for all that the shop has.
    signal.throwIfAborted();
    const count = result.products.length;
    await note({ status: "completed", stage: "completed", current: count, total: count }, result);
  } catch (error) {
    // The next server reads the batch.
    if (signal.aborted) return;
    const { status, message } = toServiceError(error);
    // For an error that only developers understand, the screen has words of its own.
    await note({ status: "failed", message: status === "INTERNAL" ? "" : message });
  }
}
