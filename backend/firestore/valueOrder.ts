import type { Value } from "./values";

export type NumberValue = Extract<Value, { integerValue: unknown } | { doubleValue: unknown }>;

/**
 * Compares values in Firestore's order: first by type, then within the type. Whole and decimal numbers are one type.
 */
export function compareValues(left: Value, right: Value): number {
  if ("stringValue" in left && "stringValue" in right) return compareTexts(left.stringValue, right.stringValue);
  if (isNumber(left) && isNumber(right)) return compareNumbers(numberIn(left), numberIn(right));
  if ("timestampValue" in left && "timestampValue" in right) {
    return compareTexts(left.timestampValue, right.timestampValue);
  }
  if ("booleanValue" in left && "booleanValue" in right) return Number(left.booleanValue) - Number(right.booleanValue);
  if ("arrayValue" in left && "arrayValue" in right) return compareLists(elementsOf(left), elementsOf(right));
  if ("mapValue" in left && "mapValue" in right) return compareLists(membersOf(left), membersOf(right));
  if ("referenceValue" in left && "referenceValue" in right) {
    return compareLists(partsOf(left.referenceValue), partsOf(right.referenceValue));
  }
  if ("bytesValue" in left && "bytesValue" in right) {
    return Buffer.compare(Buffer.from(left.bytesValue, "base64"), Buffer.from(right.bytesValue, "base64"));
  }
  if ("geoPointValue" in left && "geoPointValue" in right) {
    const { latitude = 0, longitude = 0 } = left.geoPointValue;
    const other = right.geoPointValue;
    return compareNumbers(latitude, other.latitude ?? 0) || compareNumbers(longitude, other.longitude ?? 0);
  }
  return typeRank(left) - typeRank(right);
}

/** Returns whether two values are equal. 3 and 3.0 are, and so are two NaN. */
export function isEqual(left: Value, right: Value): boolean {
  return compareValues(left, right) === 0;
}

export function hasSameType(left: Value, right: Value): boolean {
  return typeRank(left) === typeRank(right);
}

export function isNumber(value: Value): value is NumberValue {
  return "integerValue" in value || "doubleValue" in value;
}

export function numberIn(value: NumberValue): number {
  return Number("integerValue" in value ? value.integerValue : value.doubleValue);
}

/** Returns the elements of an array, and none for any other value. */
export function elementsOf(value: Value | undefined): Value[] {
  return value && "arrayValue" in value ? (value.arrayValue.values ?? []) : [];
}

/**
 * Compares texts by characters, which is the order of UTF-8. JavaScript's own order puts an emoji before some
 * characters that have lower numbers.
 */
export function compareTexts(left: string, right: string): number {
  if (left === right) return 0;
  const length = Math.min(left.length, right.length);
  for (let index = 0; index < length; index++) {
    const leftUnit = left.charCodeAt(index);
    const rightUnit = right.charCodeAt(index);
    if (leftUnit !== rightUnit) {
      return Number(isSurrogate(leftUnit)) - Number(isSurrogate(rightUnit)) || leftUnit - rightUnit;
    }
  }
  return left.length - right.length;
}

const TYPE_RANKS: Record<string, number> = {
  nullValue: 0,
  booleanValue: 1,
  integerValue: 2,
  doubleValue: 2,
  timestampValue: 3,
  stringValue: 4,
  bytesValue: 5,
  referenceValue: 6,
  geoPointValue: 7,
  arrayValue: 8,
  mapValue: 9,
};

function typeRank(value: Value): number {
  return TYPE_RANKS[Object.keys(value)[0] ?? ""] ?? 0;
}

/** Compares numbers. NaN comes before all others. */
function compareNumbers(left: number, right: number): number {
  if (left === right) return 0;
  if (Number.isNaN(left) || Number.isNaN(right)) return Number(Number.isNaN(right)) - Number(Number.isNaN(left));
  return left < right ? -1 : 1;
}

function compareLists(left: Value[], right: Value[]): number {
  const length = Math.min(left.length, right.length);
  for (let index = 0; index < length; index++) {
    const [leftItem, rightItem] = [left[index], right[index]];
    const difference = leftItem && rightItem ? compareValues(leftItem, rightItem) : 0;
    if (difference !== 0) return difference;
  }
  return left.length - right.length;
}

/** Returns the names and values of a map in turn, sorted by name. */
function membersOf({ mapValue }: Extract<Value, { mapValue: unknown }>): Value[] {
  const entries = Object.entries(mapValue.fields ?? {}).sort(([left], [right]) => compareTexts(left, right));
  return entries.flatMap(([name, value]) => [{ stringValue: name }, value]);
}

function partsOf(reference: string): Value[] {
  return reference.split("/").map((part) => ({ stringValue: part }));
}

function isSurrogate(unit: number): boolean {
  return unit >= 0xd800 && unit <= 0xdfff;
}
