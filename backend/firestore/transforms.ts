/*
 * Applies a write's transforms in the order of their list and returns the new fields with one
 * result for each transform. Each transform reads its field from what the earlier ones left, so
 * two on the same field build on each other. Values stay in the protocol's form throughout, and
 * only arithmetic and comparisons unpack them.
 */
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { commitTime } from "./documents";
import { getField, readFieldPath, setField } from "./fieldPaths";
import { readValue } from "./incomingValues";
import { compareValues, elementsOf, isEqual, isNumber, type NumberValue, numberIn } from "./valueOrder";
import { encodeDouble, type Fields, type Value } from "./values";

/**
 * The range of a signed 64-bit integer. These are BigInt because a JavaScript number is exact only
 * up to 2^53.
 */
const MAX_INTEGER = 2n ** 63n - 1n;
const MIN_INTEGER = -(2n ** 63n);

/** Changes that only the server can make, because they depend on its time or on what is stored. */
export function applyTransforms(
  draft: Draft,
  fields: Fields,
  transforms: unknown = [],
): { fields: Fields; results: Value[] } {
  if (!Array.isArray(transforms)) throw new ServiceError("INVALID_ARGUMENT", "updateTransforms must be a list.");
  let changed = fields;
  const results = transforms.map((transform: unknown): Value => {
    const { fieldPath, ...change } = isRecord(transform) ? transform : {};
    const path = readFieldPath(fieldPath);
    const value = transformValue(draft, getField(changed, path), change);
    changed = setField(changed, path, value);
    // The SDK calculates arrays itself, and expects null in their place.
    return "arrayValue" in value ? { nullValue: null } : value;
  });
  return { fields: changed, results };
}

function transformValue(draft: Draft, stored: Value | undefined, change: Record<string, unknown>): Value {
  if (change.setToServerValue === "REQUEST_TIME") return { timestampValue: commitTime(draft) };
  if (change.appendMissingElements) {
    const elements = [...elementsOf(stored)];
    for (const added of readElements(change.appendMissingElements)) {
      // Compares with the growing list, so a value given twice is added once. Stored [1, 2] with
      // 2, 3, 3 gives [1, 2, 3]. Duplicates that were already stored stay.
      if (!elements.some((element) => isEqual(element, added))) elements.push(added);
    }
    return { arrayValue: { values: elements } };
  }
  if (change.removeAllFromArray) {
    const removed = readElements(change.removeAllFromArray);
    // Drops every equal element, not just the first. Removing 3 also removes 3.0.
    const isKept = (element: Value) => !removed.some((other) => isEqual(element, other));
    return { arrayValue: { values: elementsOf(stored).filter(isKept) } };
  }
  return transformNumber(stored, change);
}

/** Changes a stored number. Where there is none, the given number takes its place. */
function transformNumber(stored: Value | undefined, { increment, maximum, minimum }: Record<string, unknown>): Value {
  const operand = readValue(increment ?? maximum ?? minimum);
  if (!isNumber(operand)) throw new ServiceError("INVALID_ARGUMENT", "This transform needs a number.");
  if (!stored || !isNumber(stored)) return operand;
  // The increment is still the protocol's object here, so an increment by 0 is truthy and takes
  // this path too.
  if (increment) return add(stored, operand);
  const difference = compareValues(operand, stored);
  // On a tie the stored value stays, and with it its type: a maximum of 3.0 leaves a stored 3
  // whole.
  return (maximum ? difference > 0 : difference < 0) ? operand : stored;
}

function add(left: NumberValue, right: NumberValue): Value {
  // One decimal operand makes the sum decimal, even if it comes out whole: 0.5 + 1.5 is stored as
  // the double 2.
  if (!("integerValue" in left && "integerValue" in right)) return encodeDouble(numberIn(left) + numberIn(right));
  const sum = BigInt(left.integerValue) + BigInt(right.integerValue);
  // A sum outside the range stops at its edge instead of wrapping round: the largest integer plus
  // 1 stays the largest.
  const limited = sum > MAX_INTEGER ? MAX_INTEGER : sum < MIN_INTEGER ? MIN_INTEGER : sum;
  return { integerValue: String(limited) };
}

/**
 * Wraps the bare list as an array value, so that its elements are read like those of any incoming
 * array.
 */
function readElements(array: unknown): Value[] {
  return elementsOf(readValue({ arrayValue: array }));
}
