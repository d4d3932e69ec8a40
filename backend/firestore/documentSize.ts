/*
 * Sums a document's size recursively: maps and arrays lead back to sizeOfValue for what they hold,
 * while names and strings end in sizeOfText.
 */
import type { Fields, Value } from "./values";

/** Returns how many bytes Firestore counts for a document, including its name. */
export function sizeOfDocument(path: string, fields: Fields): number {
  // Slashes don't count: "stores/one" gives 16 + 7 + 4 = 27.
  const sizeOfName = path.split("/").reduce((size, part) => size + sizeOfText(part), 16);
  return sizeOfName + sizeOfFields(fields) + 32;
}

export function sizeOfValue(value: Value): number {
  if ("stringValue" in value) return sizeOfText(value.stringValue);
  if ("booleanValue" in value || "nullValue" in value) return 1;
  if ("mapValue" in value) return sizeOfFields(value.mapValue.fields ?? {});
  if ("arrayValue" in value) return (value.arrayValue.values ?? []).reduce((size, item) => size + sizeOfValue(item), 0);
  // Counts the decoded bytes, not the base64 text: "AQI=" is 2.
  if ("bytesValue" in value) return Buffer.byteLength(value.bytesValue, "base64");
  if ("referenceValue" in value) return sizeOfText(value.referenceValue);
  // Whatever is left, such as an integer, counts 8 however large it is.
  return "geoPointValue" in value ? 16 : 8;
}

function sizeOfFields(fields: Fields): number {
  let size = 0;
  for (const [name, value] of Object.entries(fields)) size += sizeOfText(name) + sizeOfValue(value);
  return size;
}

function sizeOfText(text: string): number {
  // Counts UTF-8 bytes, not characters: "é" is 2 + 1.
  return Buffer.byteLength(text) + 1;
}
