import { localWebConfig } from "../src/core/settings/localProject";
import { changeAsInCloud } from "./asInCloud";
import type { Database } from "./database";
import { changeUntil, type RunChange } from "./draft";

/**
 * Work that is done regularly, without anybody asking for it. It may be interrupted after any change, and continues the
 * next time.
 */
export interface Schedule {
  /** The name in a project's list of functions. */
  name: string;
  everyMinutes: number;
  run(change: RunChange, surroundings: ScheduleSurroundings): Promise<unknown>;
}

export interface ScheduleSurroundings {
  /** The storage bucket with the application's files. */
  bucket: string;
  signal: AbortSignal;
}

/** Runs each schedule at once and then regularly. The first run picks up what was left when the server stopped. */
export function runSchedules(database: Database, schedules: readonly Schedule[], signal: AbortSignal): void {
  const change = changeUntil(signal, changeAsInCloud(database));
  for (const { name, everyMinutes, run } of schedules) {
    const begin = () =>
      run(change, { bucket: localWebConfig.storageBucket, signal }).catch((error) => {
        if (!signal.aborted) console.warn(`${name} was interrupted:`, error);
      });
    const timer = setInterval(begin, everyMinutes * 60_000).unref();
    signal.addEventListener("abort", () => clearInterval(timer));
    void begin();
  }
}
