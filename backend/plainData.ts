import { ServiceError } from "./errors";
import { isRecord } from "./exchange";
import type { PlainRecord } from "./firestore/values";

/**
 * These functions read members of data that nobody has checked. A missing member, or one of another type, reads as
 * empty.
 */

export function readText(record: PlainRecord, name: string): string {
  const value = record[name];
  return typeof value === "string" ? value.trim() : "";
}

/** Reads the first of these members that has a value. Old records hold some numbers as text. */
export function readNumber(record: PlainRecord, ...names: string[]): number {
  const value = names.map((name) => record[name]).find((member) => (member ?? "") !== "");
  const number = Number(value ?? 0);
  return isCountable(number) ? number : 0;
}

/** Returns false for numbers that are too large: adding them up loses units, and rounding makes them infinite. */
export const isCountable = (number: number) => Math.abs(number) <= Number.MAX_SAFE_INTEGER;

export function readRecords(record: PlainRecord, name: string): PlainRecord[] {
  const value = record[name];
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

/** Reads a list that must exist and hold nothing but records, so that no entry is dropped silently. */
export function requireRecords(record: PlainRecord, name: string): PlainRecord[] {
  const value = record[name];
  if (Array.isArray(value) && value.every(isRecord)) return value;
  throw new ServiceError("INVALID_ARGUMENT", `La solicitud no trae una lista válida en "${name}".`);
}

/** Requires a phrase that names the operation, so that nobody stops or deletes anything by a mistaken call. */
export function requireConfirmation(request: PlainRecord, phrase: string): void {
  if (readText(request, "confirmation") === phrase) return;
  throw new ServiceError("INVALID_ARGUMENT", "Falta la confirmación de esta operación.");
}
