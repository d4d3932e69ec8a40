import type { Fields } from "../src/core/backend/documentValues";
import { getField, readFieldPath } from "./firestore/fieldPaths";

/** The beginning of a table's name if its rows are documents. Each of these tables holds one collection. */
export const DOCUMENT_TABLES = "documents/";

/**
 * The name of the collections that hold all other tables on a Firebase project. With one name they share their indexes.
 */
export const FUNCTION_ROWS = "rows";

export type FieldValue = string | number | boolean;

/**
 * The values that rows must have, by the names of the fields. In documents, "shipping.status" names a field inside
 * another.
 */
export type Wanted = Readonly<Record<string, FieldValue>>;

/**
 * Reads a field of a document, or a member of any other row. Only plain values are returned, since only those are
 * searched.
 */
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
