import { firstText } from "../../core/rules/text";
import { toIsoDateText } from "../../ui/controls/calendarDates";

interface DatedRecord {
  operationalDate?: unknown;
  date?: unknown;
  createdAt?: unknown;
  enteredAt?: unknown;
}

/** The day that a sale or an order counts for, which somebody may have chosen. */
export function getOperationalDate({ operationalDate, date, createdAt, enteredAt }: DatedRecord): string {
  return firstText(operationalDate, date, createdAt, enteredAt);
}

/** The day on the device's own calendar ("2026-03-05"): today without a date, empty for what isn't one. */
export function toOrderDateKey(date: unknown): string {
  return toIsoDateText(date || new Date());
}

/** Whether a date lies in the device's own today. Of ten thousands nearly all are told by comparing texts. */
export function createTodayCheck(now = new Date()): (date: unknown) => boolean {
  const today = toOrderDateKey(now);
  const [start = "", end = ""] = [0, 1].map((days) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() + days).toISOString(),
  );
  const isMoment = (date: unknown): date is string =>
    typeof date === "string" && date.length === start.length && date.endsWith("Z");
  return (date) => (isMoment(date) ? start <= date && date < end : toOrderDateKey(date) === today);
}
