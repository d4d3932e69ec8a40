import { toFields } from "../core/rules/cloudValues";
import { clamp } from "../core/rules/rounding";
import { cutText } from "../core/rules/text";

/**
 * Reads one setting of a designed store from any stored value, which may come from an older version, an imported draft
 * or an unknown author. A reader never fails, and leaves a value that it has returned before unchanged.
 */
export type Reader<Value> = (stored: unknown) => Value;
export type Shape = Record<string, Reader<unknown>>;
export type ReadBy<Members extends Shape> = { [Name in keyof Members]: ReturnType<Members[Name]> };

/** Reads a record with exactly these members. */
export function recordOf<Members extends Shape>(members: Members): Reader<ReadBy<Members>> {
  const readers = Object.entries(members);
  // A loop is fastest, and a free section has hundreds of such records.
  return (stored) => {
    const fields = toFields(stored);
    const record: Record<string, unknown> = {};
    for (const [name, read] of readers) record[name] = read(fields[name]);
    return record as ReadBy<Members>;
  };
}

/** Creates the same kind of reader for each name, with a fallback of its own. */
export function readersOf<Name extends string, Fallback, Value>(
  fallbacks: Record<Name, Fallback>,
  readerFor: (fallback: Fallback) => Reader<Value>,
): Record<Name, Reader<Value>> {
  const readers = Object.entries<Fallback>(fallbacks).map(([name, fallback]) => [name, readerFor(fallback)]);
  return Object.fromEntries(readers);
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out.
const CONTROLS = /[\u0000-\u001f\u007f]/g;
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out.
const CONTROLS_WITHIN_LINES = /[\u0000-\u0009\u000b-\u001f\u007f]/g;

/** Turns a text into one line without control characters. */
function cleanSettingText(text: string, maxLength: number, controls = CONTROLS): string {
  return cutText(text.replace(controls, " ").trim(), maxLength).trimEnd();
}

/** Reads a text. An emptied one stays empty. */
export function textOf(maxLength: number, fallback = ""): Reader<string> {
  return (stored) => (typeof stored === "string" ? cleanSettingText(stored, maxLength) : fallback);
}

/** Reads a text with its line breaks. */
export function linesOf(maxLength: number, fallback = ""): Reader<string> {
  return (stored) =>
    typeof stored === "string"
      ? cleanSettingText(stored.replace(/\r\n?/g, "\n"), maxLength, CONTROLS_WITHIN_LINES)
      : fallback;
}

function patternOf(pattern: RegExp, maxLength: number) {
  return <Fallback>(fallback: Fallback): Reader<string | Fallback> =>
    (stored) => {
      const text = typeof stored === "string" ? cleanSettingText(stored, maxLength) : undefined;
      return text !== undefined && pattern.test(text) ? text : fallback;
    };
}

/**
 * Reads a number. A missing or invalid value gives the fallback. Null and an empty text count as 0, since older
 * versions stored them so.
 */
export function numberOf(min: number, max: number, fallback: number): Reader<number> {
  return (stored) => {
    const number = typeof stored === "object" && stored !== null ? Number.NaN : Number(stored);
    return Number.isFinite(number) ? clamp(number, min, max) : fallback;
  };
}

export function wholeOf(min: number, max: number, fallback: number): Reader<number> {
  const read = numberOf(min, max, fallback);
  return (stored) => Math.round(read(stored));
}

export function flagOf(fallback: boolean): Reader<boolean> {
  return (stored) => (typeof stored === "boolean" ? stored : fallback);
}

/** Reads one of the listed values. The default fallback is the first of them. */
export function choiceOf<const Value extends string>(
  values: readonly [Value, ...Value[]],
  fallback: NoInfer<Value> = values[0],
): Reader<Value> {
  return (stored) => values.find((value) => value === stored) ?? fallback;
}

/** Reads the id of one of the entries. The first one is the default. */
export function entryOf<const Id extends string>(entries: readonly { id: Id }[]): Reader<Id> {
  return choiceOf(entries.map(({ id }) => id) as [Id, ...Id[]]);
}

export const colorOf = patternOf(/^(#[\da-f]{3,8}|(rgb|hsl)a?\([\d .,%]+\)|transparent|currentcolor)$/i, 64);
export const shadowOf = patternOf(/^(?!.*(url|expression))[a-z\d #(),.%-]*$/i, 180);
export const fontFamilyOf = patternOf(/^[\w ,'"-]+$/, 160);

/** Reads the address of a link or a picture. Addresses that contain a script or a file themselves are refused. */
export const linkOf = patternOf(/^(https?:\/\/|\/|#|mailto:|tel:)/i, 2_048);

/** Reads the id of a node or a component: letters and digits, and after the first character also "_", ":" and "-". */
export const idOf = patternOf(/^[a-z\d][\w:-]*$/i, 96);

/** Reads a list of at most this many records. */
export function listOf<Value>(maxLength: number, read: (stored: unknown, position: number) => Value): Reader<Value[]> {
  return (stored) => (Array.isArray(stored) ? stored.slice(0, maxLength).map(read) : []);
}
