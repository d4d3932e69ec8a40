import { DocumentReference, GeoPoint, Timestamp } from "firebase-admin/firestore";
import type { Fields, Value } from "../../backend/firestore/values";

/** These functions convert between Firestore's own objects and the protocol's values that `backend/` works with. */

export const fieldsFromFirestore = (data: object): Fields =>
  Object.fromEntries(Object.entries(data).map(([name, member]) => [name, fromFirestore(member)]));

export const fieldsToFirestore = (fields: Fields): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, toFirestore(value)]));

function fromFirestore(value: unknown): Value {
  if (value === null || value === undefined) return { nullValue: null };
  if (typeof value === "boolean") return { booleanValue: value };
  if (typeof value === "string") return { stringValue: value };
  if (typeof value === "number") return readNumber(value);
  if (Array.isArray(value)) return { arrayValue: { values: value.map(fromFirestore) } };
  if (value instanceof Timestamp) return { timestampValue: formatTime(value) };
  if (value instanceof GeoPoint) return { geoPointValue: { latitude: value.latitude, longitude: value.longitude } };
  if (value instanceof DocumentReference) return { referenceValue: value.path };
  if (value instanceof Uint8Array) return { bytesValue: Buffer.from(value).toString("base64") };
  return { mapValue: { fields: fieldsFromFirestore(value as object) } };
}

export function toFirestore(value: Value): unknown {
  if ("integerValue" in value) return Number(value.integerValue);
  if ("doubleValue" in value) return Number(value.doubleValue);
  if ("timestampValue" in value) return readTime(value.timestampValue);
  if ("arrayValue" in value) return (value.arrayValue.values ?? []).map(toFirestore);
  if ("mapValue" in value) return fieldsToFirestore(value.mapValue.fields ?? {});
  if ("bytesValue" in value) return Buffer.from(value.bytesValue, "base64");
  if ("geoPointValue" in value) {
    return new GeoPoint(value.geoPointValue.latitude ?? 0, value.geoPointValue.longitude ?? 0);
  }
  if ("referenceValue" in value) throw new TypeError("References aren't used by this application.");
  return Object.values(value)[0];
}

function readNumber(value: number): Value {
  if (Number.isSafeInteger(value) && !Object.is(value, -0)) return { integerValue: String(value) };
  return { doubleValue: Number.isFinite(value) ? value : (String(value) as "NaN") };
}

export function formatTime(time: Timestamp): string {
  return `${new Date(time.seconds * 1000).toISOString().slice(0, -5)}.${String(time.nanoseconds).padStart(9, "0")}Z`;
}

function readTime(text: string): Timestamp {
  const nanoseconds = Number((/\.(\d+)Z$/.exec(text)?.[1] ?? "").padEnd(9, "0"));
  return new Timestamp(Math.floor(Date.parse(text) / 1000), nanoseconds);
}
