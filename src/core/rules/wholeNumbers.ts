/** Reads a number that another program reports. Anything that isn't above 0 counts as unknown, and gives 0. */
export function toPositiveInteger(value: unknown): number {
  const number = Math.floor(Number(value));
  return Number.isFinite(number) && number > 0 ? number : 0;
}

/** A whole number from 0 to 100. */
export function clampPercent(value: unknown): number {
  return Math.min(100, Math.max(0, Math.round(Number(value)) || 0));
}
