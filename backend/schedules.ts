import { endAllOverduePayments } from "./catalogCheckout/gatewayPayments";
import type { Schedule } from "./runSchedules";

/** All of them, wherever they run. */
export const schedules: readonly Schedule[] = [
  // Buyers' pages look whenever they ask: this is for the till, which sells the same goods.
  { name: "endOverduePayments", everyMinutes: 1, run: (change) => endAllOverduePayments(change) },
];
