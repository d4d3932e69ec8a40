import { readDate, toFields } from "./cloudValues";

/**
 * The time in milliseconds, from a date, a text or the cloud's timestamp, even in the form in which the device stored
 * it.
 */
export function toTimestampMs(value: unknown): number | undefined {
  const time = readTime(value);
  return Number.isFinite(time) ? time : undefined;
}

function readTime(value: unknown): number {
  if (typeof value === "string") return Date.parse(value);
  if (typeof value !== "object" || value === null) return Number.NaN;
  const { _seconds, seconds = _seconds, nanoseconds } = toFields(value);
  if (typeof seconds === "number") return seconds * 1_000 + Math.floor((Number(nanoseconds) || 0) / 1_000_000);
  return readDate(value)?.getTime() ?? Number.NaN;
}
