import { toFields } from "../core/rules/cloudValues";
import { clamp } from "../core/rules/rounding";
import { cutText } from "../core/rules/text";

/**
 * How the settings of a designed store are read, whatever is stored: an older version, an imported draft or a stranger may
 * have written them. A reader never fails, and what it gives is right already when it is read again.
 */
export type Reader<Value> = (stored: unknown) => Value;
export type Shape = Record<string, Reader<unknown>>;
export type ReadBy<Members extends Shape> = { [Name in keyof Members]: ReturnType<Members[Name]> };

/** A record with exactly these members. */
export function recordOf<Members extends Shape>(members: Members): Reader<ReadBy<Members>> {
  const readers = Object.entries(members);
  // A loop: a free section has hundreds of such records.
  return (stored) => {
    const fields = toFields(stored);
    const record: Record<string, unknown> = {};
    for (const [name, read] of readers) record[name] = read(fields[name]);
    return record as ReadBy<Members>;
  };
}

/** The same kind of reader for each name, with a fallback of its own. */
export function readersOf<Name extends string, Fallback, Value>(
  fallbacks: Record<Name, Fallback>,
  readerFor: (fallback: Fallback) => Reader<Value>,
): Record<Name, Reader<Value>> {
  const readers = Object.entries<Fallback>(fallbacks).map(([name, fallback]) => [name, readerFor(fallback)]);
  return Object.fromEntries(readers);
}

/** One line, without what no keyboard types. */
function cleanSettingText(text: string, maxLength: number): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out.
  return cutText(text.replace(/[\u0000-\u001f\u007f]/g, " ").trim(), maxLength).trimEnd();
}

/** A text that was emptied stays empty. */
export function textOf(maxLength: number, fallback = ""): Reader<string> {
  return (stored) => (typeof stored === "string" ? cleanSettingText(stored, maxLength) : fallback);
}

function patternOf(pattern: RegExp, maxLength: number) {
  return <Fallback>(fallback: Fallback): Reader<string | Fallback> =>
    (stored) => {
      const text = typeof stored === "string" ? cleanSettingText(stored, maxLength) : undefined;
      return text !== undefined && pattern.test(text) ? text : fallback;
    };
}

/** What is missing or no number is the fallback; null and an empty text count as 0, as older versions stored them. */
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

/** One of the listed values; without another fallback, the first of them. */
export function choiceOf<const Value extends string>(
  values: readonly [Value, ...Value[]],
  fallback: NoInfer<Value> = values[0],
): Reader<Value> {
  return (stored) => values.find((value) => value === stored) ?? fallback;
}

/** The id of one of the entries, of which the first is the usual one. */
export function entryOf<const Id extends string>(entries: readonly { id: Id }[]): Reader<Id> {
  return choiceOf(entries.map(({ id }) => id) as [Id, ...Id[]]);
}

export const colorOf = patternOf(/^(#[\da-f]{3,8}|(rgb|hsl)a?\([\d .,%]+\)|transparent|currentcolor)$/i, 64);
export const shadowOf = patternOf(/^(?!.*(url|expression))[a-z\d #(),.%-]*$/i, 180);
export const fontFamilyOf = patternOf(/^[\w ,'"-]+$/, 160);

/** Where a link or a picture may lead: a script or a file inside the address doesn't pass. */
export const linkOf = patternOf(/^(https?:\/\/|\/|#|mailto:|tel:)/i, 2_048);

/** Names a node or a component: letters, digits, and after the first also "_", ":" and "-". */
export const idOf = patternOf(/^[a-z\d][\w:-]*$/i, 96);

/** The records of a list, of which no more than so many are looked at. */
export function listOf<Value>(maxLength: number, read: (stored: unknown, position: number) => Value): Reader<Value[]> {
  return (stored) => (Array.isArray(stored) ? stored.slice(0, maxLength).map(read) : []);
}
