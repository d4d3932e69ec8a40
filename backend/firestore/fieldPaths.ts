import { invalidInput } from "./invalidInput";
import type { Fields, Value } from "./values";

/** The names that lead to a field, from the outside in. */
export type FieldPath = readonly string[];

/** How deep maps and arrays may stand in each other. */
export const MAX_DEPTH = 20;

/** Plain, or in back quotes when it holds anything but letters, digits and underscores. */
const NAME = /`(?:[^`\\]|\\.)+`|[^.`\\]+/gs;
const NAMES = new RegExp(`^(?:${NAME.source})(?:\\.(?:${NAME.source}))*$`, "s");

/** "shipping.`postal code`" → ["shipping", "postal code"] */
export function readFieldPath(text: unknown): FieldPath {
  const names = typeof text === "string" && NAMES.test(text) ? (text.match(NAME) ?? []) : [];
  const path = names.map((name) => (name.startsWith("`") ? name.slice(1, -1).replace(/\\(.)/gs, "$1") : name));
  if (path.length === 0 || path.length > MAX_DEPTH || !path.every(isFieldName)) {
    throw invalidInput(text, "the path of a field");
  }
  return path;
}

/** Names between double underscores belong to Firestore. */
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

/** The same fields with one changed, or without it. Maps on the way to it are made where they are missing. */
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
