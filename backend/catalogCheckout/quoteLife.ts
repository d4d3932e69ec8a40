import { addTime } from "../chance";

const HOUR_MS = 60 * 60_000;

/**
 * Keeps a quote for an hour after it has expired. During that time the buyer reads that the price has expired, and not
 * that it is unknown.
 */
export function getQuoteLife({ expiresAt }: { expiresAt: string }): { until: string } {
  return { until: addTime(expiresAt, HOUR_MS) };
}
