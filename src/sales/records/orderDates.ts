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

/** Whether a date lies in that day, as `toOrderDateKey` gives it. Of ten thousands nearly all are told by comparing texts. */
export function createDayCheck(day: string): (date: unknown) => boolean {
  const start = new Date(`${day}T00:00:00`);
  const end = new Date(start.getFullYear(), start.getMonth(), start.getDate() + 1);
  const [first, next] = [start.toISOString(), end.toISOString()];
  const isMoment = (date: unknown): date is string =>
    typeof date === "string" && date.length === first.length && date.endsWith("Z");
  return (date) => (isMoment(date) ? first <= date && date < next : toOrderDateKey(date) === day);
}
