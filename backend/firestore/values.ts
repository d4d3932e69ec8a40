/*
 * Turns plain JavaScript data into the protocol's typed values, and passes on the types that
 * describe them. Records and values encode each other recursively, so nesting may have any depth
 * the call stack allows.
 */
import type { Fields, PlainRecord, Value } from "../../src/core/backend/documentValues";

export type { Fields, PlainRecord, Value };

/** Turns plain data into values of the protocol. Undefined members are left out, as in JSON. */
export function encodeFields(record: PlainRecord): Fields {
  const fields: Fields = {};
  for (const [name, member] of Object.entries(record)) {
    if (member !== undefined) fields[name] = encodeValue(member);
  }
  return fields;
}

export function encodeValue(value: unknown): Value {
  // Undefined gets here from a list, where leaving it out would shift the later elements.
  if (value === null || value === undefined) return { nullValue: null };
  if (typeof value === "boolean") return { booleanValue: value };
  if (typeof value === "string") return { stringValue: value };
  if (typeof value === "number") return encodeNumber(value);
  // Pads milliseconds to nine digits, so ".123Z" becomes ".123000000Z". The equal width lets
  // timestamps be compared as texts. This has to come before the test for objects, which a Date
  // would pass as well.
  if (value instanceof Date) return { timestampValue: `${value.toISOString().slice(0, -1)}000000Z` };
  if (Array.isArray(value)) return { arrayValue: { values: value.map(encodeValue) } };
  if (typeof value === "object") return { mapValue: { fields: encodeFields(value as PlainRecord) } };
  throw new TypeError(`A document can't hold a ${typeof value}.`);
}

export function encodeNumber(value: number): Value {
  // Negative zero stays a double, since String(-0) is "0" and would lose the sign.
  const isWhole = Number.isSafeInteger(value) && !Object.is(value, -0);
  return isWhole ? { integerValue: String(value) } : encodeDouble(value);
}

export function encodeDouble(value: number): Value {
  // JSON has no NaN or infinities and would write null, so they travel as texts.
  return { doubleValue: Number.isFinite(value) ? value : (String(value) as "NaN" | "Infinity" | "-Infinity") };
}
