import { onSchedule } from "firebase-functions/scheduler";
import { changeUntil } from "../backend/draft";
import { schedules as listed } from "../backend/schedules";
import { functionOptions, openProject } from "./project";

const LONGEST_RUN_S = 540;
/** The time at the end of each run that is left for the change that is under way. */
const TIME_TO_END_S = 10;

/**
 * The schedules as functions of a project. No run lasts until the next one begins, which continues with what is left.
 */
export const schedules = Object.fromEntries(
  listed.map(({ name, everyMinutes, run }) => {
    const timeoutSeconds = Math.min(everyMinutes * 60, LONGEST_RUN_S);
    const options = { ...functionOptions, schedule: describeInterval(everyMinutes), timeoutSeconds };
    const runInTime = async () => {
      const { database, bucket } = openProject();
      const signal = AbortSignal.timeout((timeoutSeconds - TIME_TO_END_S) * 1_000);
      const change = changeUntil(signal, (decide) => database.change(decide));
      await run(change, { bucket, signal }).catch((error) => {
        if (!signal.aborted) throw error;
      });
    };
    return [name, onSchedule(options, runInTime)];
  }),
);

function describeInterval(minutes: number): string {
  return minutes % 60 === 0 ? `every ${minutes / 60} hours` : `every ${minutes} minutes`;
}
