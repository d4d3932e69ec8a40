import { endAllOverduePayments } from "./catalogCheckout/gatewayPayments";
import type { Database } from "./database";
import { tendTrash } from "./deletion/accountReturns";
import { resumeDeletions } from "./deletion/deletions";
import { deleteExpiredFiles } from "./files/expiredFiles";
import type { Schedule } from "./runSchedules";

const DAY = 24 * 60;

/**
 * All schedules, for the local backend and for Firebase projects. They run day and night, so each reads only a few rows
 * when there is nothing to do.
 */
export const schedules: readonly Schedule[] = [
  // Buyers' pages look for overdue payments themselves. This schedule is for the till, which sells the same goods.
  { name: "endOverduePayments", everyMinutes: 1, run: (change) => endAllOverduePayments(change) },
  {
    name: "goOnWithDeletions",
    everyMinutes: 30,
    async run(change, surroundings) {
      await resumeDeletions(change, surroundings);
      await tendTrash(change, surroundings);
    },
  },
  { name: "deleteExpiredFiles", everyMinutes: DAY, run: (change, { bucket }) => deleteExpiredFiles(change, bucket) },
];

/** Lists the schedules that only the local backend needs: a project's Firestore deletes expired rows by itself. */
export const listExpirySchedules = (database: Database): Schedule[] => [
  { name: "deleteOverdueRows", everyMinutes: 60, run: () => database.deleteOverdueRows() },
];
