import { type SlicedWork, workAtOnce } from "../runtime/slices";
import { type Fields, readDate } from "./cloudValues";

/**
 * A short digest that tells whether a record changed, for keys and duplicate checks. Stored keys and other devices hold
 * such digests, so not a bit of it may change. It protects nothing.
 */
export function fingerprintPayload(record: unknown, prefix = "payload"): string {
  return workAtOnce(fingerprintText([stableStringify(record)], prefix));
}

/**
 * The fingerprint of a record with a list of thousands, whose items come as JSON. The page can go on answering while
 * they are written and read.
 */
export function fingerprintWithList(
  record: Fields,
  { name, items, prefix }: { name: string; items: readonly string[]; prefix: string },
): SlicedWork<string> {
  const members = sortMembers({ ...record, [name]: items }).filter(([, value]) => value !== undefined);
  const list = items.map((item, place) => (place ? `,${item}` : item));
  const pieces = members.flatMap(([member, value], place) => [
    `${place ? "," : "{"}${JSON.stringify(member)}:`,
    ...(member === name ? ["[", ...list, "]"] : [JSON.stringify(value)]),
  ]);
  return fingerprintText([...pieces, "}"], prefix);
}

const PIECES_AT_ONCE = 50;

function* fingerprintText(pieces: readonly string[], prefix: string): SlicedWork<string> {
  const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
  let [first, second] = [0xdeadbeef ^ length, 0x41c6ce57 ^ length];
  for (let start = 0; start < pieces.length; start += PIECES_AT_ONCE) {
    // Joined they lie in one place, where a browser reads ten times as fast as in parts of other texts.
    [first, second] = mixText(first, second, pieces.slice(start, start + PIECES_AT_ONCE).join(""));
    yield;
  }
  first = Math.imul(first ^ (first >>> 16), 0x85ebca6b) ^ Math.imul(second ^ (second >>> 13), 0xc2b2ae35);
  second = Math.imul(second ^ (second >>> 16), 0x85ebca6b) ^ Math.imul(first ^ (first >>> 13), 0xc2b2ae35);
  const toDigits = (half: number) => (half >>> 0).toString(36).padStart(7, "0");
  return `${prefix}:${toDigits(second)}${toDigits(first)}:${length.toString(36)}`;
}

function mixText(first: number, second: number, text: string): [first: number, second: number] {
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index);
    first = Math.imul(first ^ unit, 0x9e3779b1);
    second = Math.imul(second ^ unit, 0x5f356495);
  }
  return [first, second];
}

/** JSON with the record's own keys in order; what lies deeper stays as it is. */
export function stableStringify(record: unknown): string {
  return JSON.stringify(Object.fromEntries(sortMembers(record)));
}

const sortMembers = (record: unknown): [name: string, value: unknown][] =>
  Object.entries(Object(record ?? {}) as Fields).sort(([a], [b]) => (a < b ? -1 : 1));

/** Whether two stored values say the same. The members of what lies deeper have to be in the same order. */
export function isSameValue(value: unknown, other: unknown): boolean {
  return value === other || (typeof value === "object" && JSON.stringify(value) === JSON.stringify(other));
}

/**
 * Whether two values have the same content, in whatever order the cloud gave their members back. Nothing is copied or
 * written out, and parts that both share aren't read: forms hold photos as texts of megabytes and the order of
 * thousands of products, and are compared at each key press.
 */
export function hasSameContent(value: unknown, other: unknown): boolean {
  return isSameContent(value ?? null, other ?? null);
}

function isSameContent(value: unknown, other: unknown): boolean {
  if (value === other) return true;
  const [one, two] = [readContent(value), readContent(other)];
  if (!isObject(one) || !isObject(two)) return one === two;
  if (Array.isArray(one) && Array.isArray(two)) return isSameList(one.filter(hasContent), two.filter(hasContent));
  if (Array.isArray(one) || Array.isArray(two)) return false;
  const names = new Set([...Object.keys(one), ...Object.keys(two)]);
  return [...names].every((name) => isSameContent((one as Fields)[name], (two as Fields)[name]));
}

const isSameList = (items: readonly unknown[], others: readonly unknown[]): boolean =>
  items.length === others.length && items.every((item, place) => isSameContent(item, others[place]));

/**
 * The value to compare; for a date its text. Undefined for what counts as missing, such as a number that no record can
 * hold.
 */
function readContent(value: unknown): unknown {
  if (!isObject(value)) return typeof value === "number" && !Number.isFinite(value) ? undefined : value;
  const date = readDate(value);
  if (!date) return value;
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString();
}

const hasContent = (value: unknown): boolean => readContent(value) !== undefined;

const isObject = (value: unknown): value is object => typeof value === "object" && value !== null;
