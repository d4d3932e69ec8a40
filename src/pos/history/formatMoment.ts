import { toTimestampMs } from "../../core/rules/timestamps";

const momentStyle = new Intl.DateTimeFormat(undefined, { dateStyle: "short", timeStyle: "short" });

/** Day and time as the device writes them; empty for what isn't a date. */
export function formatMoment(date: unknown): string {
  const time = toTimestampMs(date);
  return time === undefined ? "" : momentStyle.format(time);
}
