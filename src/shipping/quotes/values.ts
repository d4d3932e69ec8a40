import { toLowerText, toText } from "../../core/rules/text";

/** Readings of what was typed into a quote or came from a carrier. None of them fails. */
export function clipText(value: unknown, length = 120): string {
  return toText(value).trim().slice(0, length);
}

/** Numbers are held as text while a form is open. "1,5" isn't one: the form asks for it again. */
export function toPositiveNumber(value: unknown, fallback = 0): number {
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? number : fallback;
}

/** Carriers put text behind some of their numbers: "12 express" is 12. */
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

/** The first that is a number above 0; 0 without one. */
export function firstPositive(...values: unknown[]): number {
  return values.map((value) => toPositiveNumber(value)).find(Boolean) ?? 0;
}

/** "Cali - Valle del Cauca", or only the one that is known. */
export function joinPlace(city: string, department: string): string {
  return [city, department].filter(Boolean).join(" - ");
}
