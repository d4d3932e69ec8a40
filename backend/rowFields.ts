import type { Fields } from "../src/core/backend/documentValues";
import { getField, readFieldPath } from "./firestore/fieldPaths";

/** Begins the names of the tables whose rows are documents; each holds one collection. */
export const DOCUMENT_TABLES = "documents/";

/** On a Firebase project each of the other tables is a collection of this name, and all of them share its indexes. */
export const FUNCTION_ROWS = "rows";

export type FieldValue = string | number | boolean;

/** The values that rows must have, by the names of their fields; "shipping.status" names one inside another of a document. */
export type Wanted = Readonly<Record<string, FieldValue>>;

/** A document's own field, or a member of any other row. Only plain values are searched. */
export function readRowField(table: string, row: object, name: string): FieldValue | undefined {
  const value = table.startsWith(DOCUMENT_TABLES)
    ? readDocumentField((row as { fields: Fields }).fields, name)
    : (row as Record<string, unknown>)[name];
  return typeof value === "string" || typeof value === "number" || typeof value === "boolean" ? value : undefined;
}

function readDocumentField(fields: Fields, name: string): unknown {
  const value = name.includes(".") ? getField(fields, readFieldPath(name)) : fields[name];
  if (!value) return undefined;
  if ("stringValue" in value) return value.stringValue;
  if ("booleanValue" in value) return value.booleanValue;
  if ("integerValue" in value) return Number(value.integerValue);
  return "doubleValue" in value ? value.doubleValue : undefined;
}
