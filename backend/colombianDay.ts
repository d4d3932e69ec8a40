/** Colombia has no daylight saving time. */
const BEHIND_UTC_MS = 5 * 60 * 60_000;

/** Returns the date in Colombia at that time, such as "2026-03-05", wherever the device or the server is. */
export const getColombianDay = (time = Date.now()): string => formatColombianTime(time).slice(0, 10);

/** Returns the time in Colombia with its distance to universal time, such as "2026-03-05T21:30:43-05:00". */
export const formatColombianTime = (time: number): string =>
  `${new Date(time - BEHIND_UTC_MS).toISOString().slice(0, 19)}-05:00`;
