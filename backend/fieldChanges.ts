import { isRecord } from "./exchange";
import { encodeValue, type Fields, type PlainRecord } from "./firestore/values";

/** Written in place of a value, it takes the field away. */
export const REMOVE_FIELD = Symbol("remove field");

/** Records inside records are merged too; an empty one replaces what was there. */
export function mergeFields(fields: Fields, changes: PlainRecord): Fields {
  let merged = fields;
  for (const [name, value] of Object.entries(changes)) {
    merged =
      isPlainRecord(value) && Object.keys(value).length > 0
        ? { ...merged, [name]: { mapValue: { fields: mergeFields(innerFields(fields, name) ?? {}, value) } } }
        : replaceField(merged, [name], value);
  }
  return merged;
}

/** The last name of the path gets the value, whole; what is undefined changes nothing. */
export function replaceField(fields: Fields, [name = "", ...innerPath]: string[], value: unknown): Fields {
  if (value === undefined) return fields;
  if (innerPath.length > 0) {
    const inner = innerFields(fields, name);
    if (!inner && value === REMOVE_FIELD) return fields;
    return { ...fields, [name]: { mapValue: { fields: replaceField(inner ?? {}, innerPath, value) } } };
  }
  if (value !== REMOVE_FIELD) return { ...fields, [name]: encodeValue(withoutRemovedFields(value)) };
  const { [name]: _removed, ...others } = fields;
  return others;
}

/** What is written whole simply lacks what was to go. */
export function withoutRemovedFields<Value>(value: Value): Value;
export function withoutRemovedFields(value: unknown): unknown {
  if (Array.isArray(value)) return value.filter((entry) => entry !== REMOVE_FIELD).map(withoutRemovedFields);
  if (!isPlainRecord(value)) return value;
  const kept = Object.entries(value).filter(([, member]) => member !== REMOVE_FIELD);
  return Object.fromEntries(kept.map(([name, member]) => [name, withoutRemovedFields(member)]));
}

function innerFields(fields: Fields, name: string): Fields | undefined {
  const value = fields[name];
  return value && "mapValue" in value ? (value.mapValue.fields ?? {}) : undefined;
}

function isPlainRecord(value: unknown): value is PlainRecord {
  return isRecord(value) && !(value instanceof Date);
}
