/** Colombia has no daylight saving time. */
const BEHIND_UTC_MS = 5 * 60 * 60_000;

/** Returns the date in Colombia at that time, such as "2026-03-05", wherever the device or the server is. */
export const getColombianDay = (time = Date.now()): string => new Date(time - BEHIND_UTC_MS).toISOString().slice(0, 10);
