import { localWebConfig } from "../src/core/settings/localProject";
import { changeAsInCloud } from "./asInCloud";
import type { Database } from "./database";
import { changeUntil, type RunChange } from "./draft";

/** What has to happen though nobody asks for it. It may be interrupted at any change, and goes on the next time. */
export interface Schedule {
  /** In the list of a project's functions. */
  name: string;
  everyMinutes: number;
  run(change: RunChange, surroundings: ScheduleSurroundings): Promise<unknown>;
}

export interface ScheduleSurroundings {
  /** Where the application's files are. */
  bucket: string;
  signal: AbortSignal;
}

/** The first time at once: whatever a server left when it stopped waits for the next one. */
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
