import { asInCloud } from "../asInCloud";
import type { Database } from "../database";
import { toServiceError } from "../errors";
import { type ImportRequest, type JobState, noteJob, REQUEST_TABLE } from "./importJobs";
import { type ImportSurroundings, readBatch } from "./readBatch";

const JOB_LIMIT_MS = 8 * 60_000;
/** Each is a write that reaches every device of the store that looks on. */
const SHORTEST_NEWS_MS = 400;

/** Reads the pages that stores have asked for, and first those that a server left when it stopped. */
export function runImports(database: Database, surroundings: ImportSurroundings): void {
  const run = (key: string) => {
    const request = database.get<ImportRequest>(REQUEST_TABLE, key);
    // A store that is gone needs no news.
    if (request) runImport(database, request, surroundings).catch(() => {});
  };
  for (const [key] of database.rows(REQUEST_TABLE)) run(key);
  database.subscribe((changes) => {
    for (const { table, key, before } of changes) if (table === REQUEST_TABLE && !before) run(key);
  });
}

async function runImport(database: Database, request: ImportRequest, surroundings: ImportSurroundings): Promise<void> {
  const note = (...news: [state: JobState, result?: Awaited<ReturnType<typeof readBatch>>]) =>
    database.change(asInCloud((draft) => noteJob(draft, request, ...news)));
  let lastNews = { stage: "", at: 0 };
  const report = (stage: string, current: number, total: number) => {
    if (stage === lastNews.stage && Date.now() - lastNews.at < SHORTEST_NEWS_MS) return;
    lastNews = { stage, at: Date.now() };
    note({ status: "processing", stage, current, total }).catch(() => {});
  };
  try {
    const onRetry = () => report("retrying", 0, 0);
    const result = await readBatch(request.batch, surroundings, { limitMs: JOB_LIMIT_MS, report, onRetry });
    // Half a batch isn't all that the shop has.
    surroundings.signal.throwIfAborted();
    const count = result.products.length;
    await note({ status: "completed", stage: "completed", current: count, total: count }, result);
  } catch (error) {
    // The next server reads it.
    if (surroundings.signal.aborted) return;
    const { status, message } = toServiceError(error);
    // What only developers understand, the screen says in its own words.
    await note({ status: "failed", message: status === "INTERNAL" ? "" : message });
  }
}
