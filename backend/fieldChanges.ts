import { isRecord } from "./exchange";
import { type FieldPath, setField } from "./firestore/fieldPaths";
import { encodeValue, type Fields, type PlainRecord } from "./firestore/values";

/** Removes a field when it is written in place of the field's value. */
export const REMOVE_FIELD = Symbol("remove field");

/**
 * Merges changes into fields. Records inside records are merged too, except that an empty record replaces what was
 * there.
 */
export function mergeFields(fields: Fields, changes: PlainRecord, outerPath: FieldPath = []): Fields {
  let merged = fields;
  for (const [name, value] of Object.entries(changes)) {
    const path = [...outerPath, name];
    const isMerged = isPlainRecord(value) && Object.keys(value).length > 0;
    merged = isMerged ? mergeFields(merged, value, path) : replaceField(merged, path, value);
  }
  return merged;
}

/** Replaces the whole value of a field. An undefined value changes nothing. */
export function replaceField(fields: Fields, path: FieldPath, value: unknown): Fields {
  if (value === undefined) return fields;
  return setField(fields, path, value === REMOVE_FIELD ? undefined : encodeValue(withoutRemovedFields(value)));
}

/** Leaves out the fields that are to be removed, for values that are written as a whole. */
export function withoutRemovedFields<Value>(value: Value): Value;
export function withoutRemovedFields(value: unknown): unknown {
  if (Array.isArray(value)) return value.filter((entry) => entry !== REMOVE_FIELD).map(withoutRemovedFields);
  if (!isPlainRecord(value)) return value;
  const kept = Object.entries(value).filter(([, member]) => member !== REMOVE_FIELD);
  return Object.fromEntries(kept.map(([name, member]) => [name, withoutRemovedFields(member)]));
}

function isPlainRecord(value: unknown): value is PlainRecord {
  return isRecord(value) && !(value instanceof Date);
}
