import { addTime } from "../chance";

const HOUR_MS = 60 * 60_000;

/** For an hour after its end a buyer reads that the price is over, and not that nobody knows it. */
export function getQuoteLife({ expiresAt }: { expiresAt: string }): { until: string } {
  return { until: addTime(expiresAt, HOUR_MS) };
}
