import { type Fields, isRecord, toFields } from "../core/rules/cloudValues";
import { clamp } from "../core/rules/rounding";
import { toText } from "../core/rules/text";
import { choiceOf, colorOf, idOf, linesOf, linkOf, listOf, numberOf, textOf, wholeOf } from "./settingReaders";

/** The types of values that each use of a component can set, such as a title, a photo or a colour. */
export const premiumComponentPropertyTypes = ["text", "number", "boolean", "color", "url", "select"] as const;

export type PremiumComponentValue = string | number | boolean;
export type PremiumComponentValues = Record<string, PremiumComponentValue>;

export interface PremiumComponentProperty {
  id: string;
  label: string;
  type: (typeof premiumComponentPropertyTypes)[number];
  /** Only a hint for the editor. */
  required: boolean;
  min: number;
  max: number;
  maxLength: number;
  /** The options of a "select" property. */
  options: { id: string; label: string }[];
  defaultValue: PremiumComponentValue;
}

const MAX_OPTIONS = 30;
const LARGEST_NUMBER = 1_000_000;

const readType = choiceOf(premiumComponentPropertyTypes);
const readMin = numberOf(-LARGEST_NUMBER, LARGEST_NUMBER, 0);
const readMaxLength = wholeOf(1, 5_000, 500);
const readOptions = listOf(MAX_OPTIONS, readOption);

function readOption(stored: unknown, index: number) {
  const option = isRecord(stored) ? stored : { id: toText(stored), label: toText(stored) };
  const id = idOf(`option-${index + 1}`)(option.id);
  return { id, label: textOf(120, id)(option.label) };
}

export function normalizePremiumComponentProperty(stored: unknown, index: number): PremiumComponentProperty {
  const given = toFields(stored);
  const type = readType(given.type);
  const min = readMin(given.min);
  const property = {
    id: idOf(`property-${index + 1}`)(given.id),
    label: textOf(120, `Propiedad ${index + 1}`)(given.label),
    type,
    required: given.required === true,
    min,
    max: numberOf(min, LARGEST_NUMBER, 100)(given.max),
    maxLength: readMaxLength(given.maxLength),
    options: type === "select" ? renameRepeated(readOptions(given.options), "last") : [],
    defaultValue: "",
  };
  return { ...property, defaultValue: coercePremiumComponentValue(property, given.defaultValue) };
}

type ValueRules = Pick<PremiumComponentProperty, "type" | "defaultValue"> & Partial<PremiumComponentProperty>;

/** Returns the value in the form that this property accepts, or its default. */
export function coercePremiumComponentValue(property: ValueRules, value: unknown): PremiumComponentValue {
  const { type, defaultValue, options = [], min = -LARGEST_NUMBER, max = LARGEST_NUMBER, maxLength = 5_000 } = property;
  switch (type) {
    case "boolean":
      return typeof value === "boolean" ? value : Boolean(defaultValue);
    case "number": {
      const number = numberOf(-Number.MAX_VALUE, Number.MAX_VALUE, Number.NaN)(value);
      return Number.isNaN(number) ? Number(defaultValue) || 0 : clamp(number, min, max);
    }
    case "color":
      return colorOf(defaultValue)(value);
    case "url":
      return linkOf(defaultValue)(value);
    case "select":
      return options.find(({ id }) => id === value)?.id ?? (defaultValue || (options[0]?.id ?? ""));
    default:
      return linesOf(maxLength, toText(defaultValue))(value);
  }
}

/** Returns those of the given values that belong to a property. */
export function pickPremiumComponentValues(
  properties: readonly PremiumComponentProperty[],
  stored: unknown,
): PremiumComponentValues {
  const given: Fields = toFields(stored);
  const named = properties.filter(({ id }) => Object.hasOwn(given, id));
  return Object.fromEntries(
    named.map((property) => [property.id, coercePremiumComponentValue(property, given[property.id])]),
  );
}

/**
 * Gives each entry a unique id. A third "x" becomes "x-3" when counted from the first, and "x-2-3" when counted from
 * the last attempt. Both forms are needed, since stored bindings and choices refer to entries by them.
 */
export function renameRepeated<Entry extends { id: string }>(entries: Entry[], countFrom: "first" | "last"): Entry[] {
  const taken = new Set<string>();
  return entries.map((entry) => {
    const id = findFreeId(entry.id, taken, countFrom);
    taken.add(id);
    return id === entry.id ? entry : { ...entry, id };
  });
}

export function findFreeId(id: string, taken: ReadonlySet<string>, countFrom: "first" | "last"): string {
  let free = id;
  for (let number = 2; taken.has(free); number++) {
    free = `${(countFrom === "first" ? id : free).slice(0, 90)}-${number}`;
  }
  return free;
}
