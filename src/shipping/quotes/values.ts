import { toLowerText, toText } from "../../core/rules/text";

/** These functions read values that were typed or that came from a carrier. None of them throws. */
export function clipText(value: unknown, length = 120): string {
  return toText(value).trim().slice(0, length);
}

/** Reads a number that a form holds as a text. "1,5" isn't accepted, so the form asks for it again. */
export function toPositiveNumber(value: unknown, fallback = 0): number {
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? number : fallback;
}

/** Reads the number at the beginning, since carriers add texts to some: "12 express" is 12. */
export function parsePositiveInteger(value: unknown, fallback = 0): number {
  const number = Number.parseInt(toText(value).trim(), 10);
  return number > 0 ? number : fallback;
}

export function parseFlag(value: unknown, fallback = false): boolean {
  if (!isGiven(value)) return fallback;
  return ["1", "true", "yes", "si", "on"].includes(toLowerText(value).trim());
}

export function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null && value !== "";
}

/** Returns the first number above 0, or 0 when there is none. */
export function firstPositive(...values: unknown[]): number {
  return values.map((value) => toPositiveNumber(value)).find(Boolean) ?? 0;
}

/** Joins the city and the department: "Cali - Valle del Cauca". If only one is known, it returns that one. */
export function joinPlace(city: string, department: string): string {
  return [city, department].filter(Boolean).join(" - ");
}
