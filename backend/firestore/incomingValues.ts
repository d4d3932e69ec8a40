import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { isFieldName, MAX_DEPTH } from "./fieldPaths";
import { invalidInput } from "./invalidInput";
import { readDocumentName } from "./resourceNames";
import type { Fields, Value } from "./values";

/**
 * Reads the fields that a client sends, checks them and brings them into one form. Functions and other clients' SDKs
 * rely on this when they read a stored document.
 */
export function readFields(fields: unknown, depth = 0): Fields {
  if (fields === undefined) return {};
  if (!isRecord(fields)) throw new ServiceError("INVALID_ARGUMENT", "A document's fields must be an object.");
  const entries = Object.entries(fields).map(([name, value]): [string, Value] => {
    if (!isFieldName(name)) throw invalidInput(name, "a name for a field");
    return [name, readValue(value, depth + 1)];
  });
  return Object.fromEntries(entries);
}

export function readValue(value: unknown, depth = 0): Value {
  if (depth > MAX_DEPTH) throw new ServiceError("INVALID_ARGUMENT", `Values are nested deeper than ${MAX_DEPTH}.`);
  const [[kind, content] = [], ...others] = isRecord(value) ? Object.entries(value) : [];
  const read = kind && others.length === 0 ? readContent(kind, content, depth) : undefined;
  if (!read) throw invalidInput(kind ?? value, "a kind of value, or has a content that this kind can't have");
  return read;
}

/**
 * Writes a time with nine decimals: "2026-03-01T10:00:00.5Z" becomes "2026-03-01T10:00:00.500000000Z". Equal times are
 * then equal texts, and texts sort by time.
 */
export function readTimestamp(value: unknown): string | undefined {
  const [, seconds, decimals = ""] = (typeof value === "string" && TIMESTAMP.exec(value)) || [];
  if (!seconds || Number.isNaN(Date.parse(`${seconds}Z`))) return undefined;
  return `${seconds}.${decimals.padEnd(9, "0")}Z`;
}

const TIMESTAMP = /^(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d)(?:\.(\d{1,9}))?Z$/;

/**
 * What is left of an emoji that was cut in half. UTF-8 can't express it, so Firestore keeps another character in its
 * place.
 */
const HALF_CHARACTER = /\p{Cs}/gu;

/** Returns undefined for an unknown kind, and for content that the kind can't have. */
function readContent(kind: string, content: unknown, depth: number): Value | undefined {
  switch (kind) {
    case "nullValue":
      return { nullValue: null };
    case "booleanValue":
      return typeof content === "boolean" ? { booleanValue: content } : undefined;
    case "stringValue":
      return typeof content === "string" ? { stringValue: content.replace(HALF_CHARACTER, "?") } : undefined;
    case "integerValue":
      return readInteger(content);
    case "doubleValue":
      return readDouble(content);
    case "timestampValue": {
      const timestampValue = readTimestamp(content);
      return timestampValue ? { timestampValue } : undefined;
    }
    case "bytesValue":
      return typeof content === "string"
        ? { bytesValue: Buffer.from(content, "base64").toString("base64") }
        : undefined;
    case "referenceValue": {
      const { root, path } = readDocumentName(content);
      return { referenceValue: `${root}/${path}` };
    }
    case "geoPointValue":
      return readGeoPoint(content);
    case "arrayValue":
      return readArray(content, depth);
    case "mapValue":
      return isRecord(content) ? { mapValue: { fields: readFields(content.fields, depth) } } : undefined;
    default:
      return undefined;
  }
}

function readInteger(content: unknown): Value | undefined {
  if (!Number.isSafeInteger(content) && !(typeof content === "string" && /^-?\d{1,19}$/.test(content)))
    return undefined;
  const integer = BigInt(content as string | number);
  return BigInt.asIntN(64, integer) === integer ? { integerValue: String(integer) } : undefined;
}

function readDouble(content: unknown): Value | undefined {
  if (content === "NaN" || content === "Infinity" || content === "-Infinity") return { doubleValue: content };
  if (content === "-0") return { doubleValue: 0 };
  return typeof content === "number" ? { doubleValue: content } : undefined;
}

function readGeoPoint(content: unknown): Value | undefined {
  if (!isRecord(content)) return undefined;
  const { latitude = 0, longitude = 0 } = content;
  const isPlace =
    typeof latitude === "number" &&
    typeof longitude === "number" &&
    Math.abs(latitude) <= 90 &&
    Math.abs(longitude) <= 180;
  return isPlace ? { geoPointValue: { latitude, longitude } } : undefined;
}

function readArray(content: unknown, depth: number): Value | undefined {
  if (!isRecord(content)) return undefined;
  const { values = [] } = content;
  return Array.isArray(values)
    ? { arrayValue: { values: values.map((item) => readValue(item, depth + 1)) } }
    : undefined;
}
