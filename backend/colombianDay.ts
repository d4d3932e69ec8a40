/** Colombia's clocks are never changed. */
const BEHIND_UTC_MS = 5 * 60 * 60_000;

/** "2026-03-05": the day that it is in Colombia then, wherever the device or the server is. */
export const getColombianDay = (time = Date.now()): string => new Date(time - BEHIND_UTC_MS).toISOString().slice(0, 10);
