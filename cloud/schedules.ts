import { onSchedule } from "firebase-functions/scheduler";
import { schedules as listed } from "../backend/schedules";
import { functionOptions, openProject } from "./project";

export const schedules = Object.fromEntries(
  listed.map(({ name, everyMinutes, run }) => [
    name,
    onSchedule({ ...functionOptions, schedule: `every ${everyMinutes} minutes` }, async () => {
      const { database, bucket } = openProject();
      await run((decide) => database.change(decide), { bucket, signal: new AbortController().signal });
    }),
  ]),
);
