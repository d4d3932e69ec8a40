import { getMoneyDecimals, roundMoney, UNIT_COST_DECIMALS } from "./money";
import { clampNumberOr } from "./rounding";
import { asNumber } from "./text";

/** An amount as a stored record holds it. Undefined for what isn't there, isn't a number or is below 0. */
export function readAmount(value: unknown): number | undefined {
  const amount = value === undefined ? Number.NaN : asNumber(value);
  return Number.isFinite(amount) && amount >= 0 ? amount : undefined;
}

/** The value as an amount; 0 for anything that can't be read. */
export function toAmount(value: unknown): number {
  return readAmount(value) ?? 0;
}

/** The value as an amount that can be paid in the store's money. */
export const roundAmount = (value: unknown): number => roundMoney(toAmount(value));

/** The value as a number, which may be below 0. */
export function toNumber(value: unknown): number {
  const number = asNumber(value);
  return Number.isFinite(number) ? number : 0;
}

/** Sums of decimals leave dust behind: a debt of a billionth of a peso would never be paid, and exact change would look short. */
export function withoutDust(amount: number): number {
  if (Number.isInteger(amount)) return amount;
  const decimals = getMoneyDecimals();
  // A gram for 0,0112 isn't one for 0,011.
  const scale = 10 ** (decimals > 0 ? Math.max(UNIT_COST_DECIMALS, decimals) : 3);
  return Math.round(amount * scale) / scale;
}

/**
 * What goods cost together. Some for 0,0125 a gram come to parts of a cent, which nobody can pay. Prices in pesos may have them: they
 * stay as they are.
 */
export function sumPrices(lines: readonly { price: number; quantity: number }[]): number {
  const round = getMoneyDecimals() > 0 ? roundMoney : (amount: number) => amount;
  return withoutDust(lines.reduce((sum, { price, quantity }) => sum + round(price * quantity), 0));
}

/** What is left of an amount, and never less than nothing. */
export const subtractAmount = (amount: number, taken: number): number => Math.max(0, withoutDust(amount - taken));

/** Reads a setting that is an amount and has its limits, whatever is stored. */
export const amountWithin = (min: number, max: number, fallback: number) => (value: unknown) =>
  clampNumberOr(fallback, roundMoney(Number(value)), min, max);
