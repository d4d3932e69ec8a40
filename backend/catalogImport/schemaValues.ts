import { parseLocaleNumber } from "../../src/core/rules/cloudValues";
import { sanitizeMultilineText, sanitizePlainText, toText } from "../../src/core/rules/text";
import { isRecord } from "../exchange";
import { readVisibleText } from "./readHtml";
import { resolveAddress, type SchemaRecord } from "./readPage";

/** Returns a list in any case. Pages give one value, a list of values, or a record around the value, as they like. */
export function listValues(value: unknown): unknown[] {
  if (value === undefined || value === null || value === "") return [];
  return Array.isArray(value) ? value.flat(2) : [value];
}

export const listRecords = (value: unknown): SchemaRecord[] => listValues(value).filter(isRecord);

/** Returns whether a record has one of these types. "http://schema.org/Product" and "Product" are the same. */
export function isOfType(record: SchemaRecord, types: ReadonlySet<string>): boolean {
  const names = listValues(record["@type"]).flatMap((type) => toText(type).split(/\s+/));
  return names.some((name) => types.has(name.replace(/^.*[/#:]/, "")));
}

/** Reads a value as one line without tags. */
export function readLine(value: unknown, maxLength = 240): string {
  return sanitizePlainText(readVisibleText(readWritten(value)), maxLength);
}

export function readLines(value: unknown, maxLength = 5_000): string {
  return sanitizeMultilineText(readVisibleText(readWritten(value)), maxLength);
}

/** Returns the text of a value. For a record, that is its name. */
function readWritten(value: unknown): string {
  const [first] = listValues(value);
  if (typeof first === "string" || typeof first === "number") return String(first).slice(0, 50_000);
  if (!isRecord(first)) return "";
  const inner = first["@value"] ?? first.name ?? first.value;
  return typeof inner === "string" || typeof inner === "number" ? String(inner).slice(0, 50_000) : "";
}

/** Returns 0 when there is no price. Prices have a dot before the cents, but people also write "$ 12.500". */
export function readPrice(value: unknown): number {
  const text = readLine(value, 40);
  // A dot that groups figures has at most three before it, so "12500.000" has a fraction.
  const price = /^\d{4,}\.\d+$/.test(text) ? Number(text) : parseLocaleNumber(text);
  return Math.max(0, price);
}

const MOST_IMAGES = 25;

/** Reads the full addresses of pictures, without repeats. */
export function readImages(value: unknown, base: string): string[] {
  const addresses = listValues(value)
    .flatMap((image) => (isRecord(image) ? listValues(image.contentUrl ?? image.url ?? image["@id"]) : [image]))
    .slice(0, MOST_IMAGES)
    .map((address) => resolveAddress(address, base));
  return [...new Set(addresses.filter(Boolean))];
}
