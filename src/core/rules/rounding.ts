/** Halves go up, also 1.005, which is stored a little below itself. */
export function roundTo(number: number, decimals: number): number {
  const shifted = Number((number * 10 ** decimals).toPrecision(15));
  // Adding nothing takes the sign from a zero.
  return Math.round(shifted) / 10 ** decimals + 0;
}
