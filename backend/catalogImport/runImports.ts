import { changeAsInCloud } from "../asInCloud";
import type { Database } from "../database";
import type { RunChange } from "../draft";
import { toServiceError } from "../errors";
import { findRequest, type JobState, noteJob, REQUEST_TABLE } from "./importJobs";
import { type ImportSurroundings, readBatch } from "./readBatch";

const JOB_LIMIT_MS = 8 * 60_000;
/** Each is a write that reaches every device of the store that looks on. Firestore takes one a second to a document. */
const SHORTEST_NEWS_MS = 1_000;

/** Reads the pages that stores have asked for, and first those that a server left when it stopped. */
export function runImports(database: Database, surroundings: ImportSurroundings): void {
  const read = (key: string) =>
    readImport(changeAsInCloud(database), key, surroundings).catch((error) => {
      if (!surroundings.signal.aborted) console.warn("Another shop's page wasn't read:", error);
    });
  for (const [key] of database.rows(REQUEST_TABLE)) void read(key);
  database.subscribe((changes) => {
    for (const { table, key, before } of changes) if (table === REQUEST_TABLE && !before) void read(key);
  });
}

/** Two can read the same at once, or one after the other has died: who comes to the end first is heard, and the other stops. */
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
    // Later news say more.
    note({ status: "processing", stage, current, total }).catch(() => {});
  };
  try {
    const onRetry = () => report("retrying", 0, 0);
    const result = await readBatch(
      request.batch,
      { ...surroundings, signal },
      { limitMs: JOB_LIMIT_MS, report, onRetry },
    );
    // Half a batch isn't all that the shop has.
    signal.throwIfAborted();
    const count = result.products.length;
    await note({ status: "completed", stage: "completed", current: count, total: count }, result);
  } catch (error) {
    // The next server reads it.
    if (signal.aborted) return;
    const { status, message } = toServiceError(error);
    // What only developers understand, the screen says in its own words.
    await note({ status: "failed", message: status === "INTERNAL" ? "" : message });
  }
}
