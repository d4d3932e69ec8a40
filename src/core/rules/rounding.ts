/** Halves go up, also 1.005, which is stored a little below itself. */
export function roundTo(number: number, decimals: number): number {
  const scale = 10 ** decimals;
  // Most amounts are round already, and writing one down takes fifty times as long as that question.
  if (Number.isInteger(number) && Math.abs(number * scale) < 1e15) return number + 0;
  const shifted = Number((number * scale).toPrecision(15));
  // Adding nothing takes the sign from a zero.
  return Math.round(shifted) / scale + 0;
}

/** How often one amount holds another, without the dust of decimals: 36.3 holds 12.1 three times, and not a little less. */
export const countParts = (amount: number, part: number): number => Number((amount / part).toPrecision(12));

export function sum(amounts: readonly number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0);
}

/** The nearest number between the two. */
export function clamp(number: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, number));
}

/** Anything that isn't a number gives the fallback; an empty text counts as 0. */
export function clampNumberOr(fallback: number, value: unknown, min: number, max: number): number {
  const number = Number(value);
  return Number.isFinite(number) ? clamp(number, min, max) : fallback;
}

/** Reads a setting that has its limits, whatever is stored. */
export function numberWithin(min: number, max: number, fallback: number, decimals = 0) {
  return (value: unknown) => clampNumberOr(fallback, roundTo(Number(value), decimals), min, max);
}
