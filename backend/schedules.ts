import { endAllOverduePayments } from "./catalogCheckout/gatewayPayments";
import type { Database } from "./database";
import { tendTrash } from "./deletion/accountReturns";
import { resumeDeletions } from "./deletion/deletions";
import { deleteExpiredFiles } from "./files/expiredFiles";
import type { Schedule } from "./runSchedules";

const DAY = 24 * 60;

/** All of them, wherever they run. Where there is nothing to do, each reads a handful of rows: they run day and night. */
export const schedules: readonly Schedule[] = [
  // Buyers' pages look whenever they ask: this is for the till, which sells the same goods.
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

/** A project's Firestore does this by itself. */
export const listExpirySchedules = (database: Database): Schedule[] => [
  { name: "deleteOverdueRows", everyMinutes: 60, run: () => database.deleteOverdueRows() },
];
