/** Halves go up, also 1.005, which is stored a little below itself. */
export function roundTo(number: number, decimals: number): number {
  const scale = 10 ** decimals;
  // Most amounts are round already, and writing one down takes fifty times as long as that question.
  if (Number.isInteger(number) && Math.abs(number * scale) < 1e15) return number + 0;
  const shifted = Number((number * scale).toPrecision(15));
  // Adding nothing takes the sign from a zero.
  return Math.round(shifted) / scale + 0;
}
