import { invalidInput } from "./invalidInput";
import type { Fields, Value } from "./values";

/** The names that lead to a field, from the outside in. */
export type FieldPath = readonly string[];

/** How deep maps and arrays may be nested. */
export const MAX_DEPTH = 20;

/** A name in a path. If it contains anything but letters, digits and underscores, it is in back quotes. */
const NAME = /`(?:[^`\\]|\\.)+`|[^.`\\]+/gs;
const NAMES = new RegExp(`^(?:${NAME.source})(?:\\.(?:${NAME.source}))*$`, "s");

/** Splits "shipping.`postal code`" into ["shipping", "postal code"]. */
export function readFieldPath(text: unknown): FieldPath {
  const names = typeof text === "string" && NAMES.test(text) ? (text.match(NAME) ?? []) : [];
  const path = names.map((name) => (name.startsWith("`") ? name.slice(1, -1).replace(/\\(.)/gs, "$1") : name));
  if (path.length === 0 || path.length > MAX_DEPTH || !path.every(isFieldName)) {
    throw invalidInput(text, "the path of a field");
  }
  return path;
}

/** Returns whether a field may have this name. Names between double underscores are reserved for Firestore. */
export function isFieldName(name: string): boolean {
  return name !== "" && !/^__.*__$/s.test(name);
}

export function getField(fields: Fields, path: FieldPath): Value | undefined {
  let members: Fields | undefined = fields;
  let value: Value | undefined;
  for (const name of path) {
    value = members && Object.hasOwn(members, name) ? members[name] : undefined;
    members = value && "mapValue" in value ? value.mapValue.fields : undefined;
  }
  return value;
}

/** Returns the fields with one of them changed or removed. Maps that are missing on the way to it are created. */
export function setField(fields: Fields, path: FieldPath, value: Value | undefined): Fields {
  const [name = "", ...innerPath] = path;
  if (innerPath.length > 0) {
    const outer = getField(fields, [name]);
    const members = outer && "mapValue" in outer ? (outer.mapValue.fields ?? {}) : undefined;
    if (!members && !value) return fields;
    return { ...fields, [name]: { mapValue: { fields: setField(members ?? {}, innerPath, value) } } };
  }
  if (value) return { ...fields, [name]: value };
  const { [name]: _removed, ...others } = fields;
  return others;
}
