/** An amount as a stored record holds it. Undefined for what isn't there, isn't a number or is below 0. */
export function readAmount(value: unknown): number | undefined {
  const amount = value === undefined ? Number.NaN : Number(value);
  return Number.isFinite(amount) && amount >= 0 ? amount : undefined;
}

/** What can't be read counts for nothing. */
export function toAmount(value: unknown): number {
  return readAmount(value) ?? 0;
}

/** The same in whole units of the currency. */
export const roundAmount = (value: unknown): number => Math.round(toAmount(value));

/** The same for a number that may be below 0. */
export function toNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}
