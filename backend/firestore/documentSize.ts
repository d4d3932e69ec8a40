import type { Fields, Value } from "./values";

/** How many bytes Firestore counts for a document's fields: it refuses a document that has too many. */
export function sizeOfFields(fields: Fields): number {
  let size = 0;
  for (const [name, value] of Object.entries(fields)) size += sizeOfText(name) + sizeOfValue(value);
  return size;
}

function sizeOfValue(value: Value): number {
  if ("stringValue" in value) return sizeOfText(value.stringValue);
  if ("booleanValue" in value || "nullValue" in value) return 1;
  if ("mapValue" in value) return sizeOfFields(value.mapValue.fields ?? {});
  if ("arrayValue" in value) return (value.arrayValue.values ?? []).reduce((size, item) => size + sizeOfValue(item), 0);
  if ("bytesValue" in value) return Buffer.byteLength(value.bytesValue, "base64");
  if ("referenceValue" in value) return sizeOfText(value.referenceValue);
  return "geoPointValue" in value ? 16 : 8;
}

function sizeOfText(text: string): number {
  return Buffer.byteLength(text) + 1;
}
