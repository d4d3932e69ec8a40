import { ServiceError } from "./errors";
import { isRecord } from "./exchange";
import type { PlainRecord } from "./firestore/values";

/** Members of data that nobody checked: what is missing or of another kind reads as empty. */

export function readText(record: PlainRecord, name: string): string {
  const value = record[name];
  return typeof value === "string" ? value.trim() : "";
}

/** The first of the names that holds a number; old records hold some numbers as text. */
export function readNumber(record: PlainRecord, ...names: string[]): number {
  const value = names.map((name) => record[name]).find((member) => (member ?? "") !== "");
  const number = Number(value ?? 0);
  return isCountable(number) ? number : 0;
}

/** Larger ones lose units when they are added up, and rounding makes them infinite. */
export const isCountable = (number: number) => Math.abs(number) <= Number.MAX_SAFE_INTEGER;

export function readRecords(record: PlainRecord, name: string): PlainRecord[] {
  const value = record[name];
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

/** A list that must be there, with nothing but records in it: none may go missing without a word. */
export function requireRecords(record: PlainRecord, name: string): PlainRecord[] {
  const value = record[name];
  if (Array.isArray(value) && value.every(isRecord)) return value;
  throw new ServiceError("INVALID_ARGUMENT", `La solicitud no trae una lista válida en "${name}".`);
}

/** Nobody stops or deletes anything by a call that was made by mistake: it says besides what it does. */
export function requireConfirmation(request: PlainRecord, phrase: string): void {
  if (readText(request, "confirmation") === phrase) return;
  throw new ServiceError("INVALID_ARGUMENT", "Falta la confirmación de esta operación.");
}
