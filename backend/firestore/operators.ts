import { sizeOfValue } from "./documentSize";
import { invalidInput } from "./invalidInput";
import { compareValues, elementsOf, hasSameType, isEqual, isNumber, numberIn } from "./valueOrder";
import type { Value } from "./values";

/** How an index finds what passes a filter: under one value, under one element of a list, or in a range of values. */
export type IndexUse = "value" | "element" | "range";

interface Operator {
  matches(value: Value, operand: Value): boolean;
  use: IndexUse;
  /** How many values the operator accepts, if it takes a list. */
  mostValues?: number;
}

const OPERATORS = new Map<unknown, Operator>([
  ["EQUAL", { matches: isEqual, use: "value" }],
  ["NOT_EQUAL", { matches: (value, operand) => !isNull(value) && !isEqual(value, operand), use: "range" }],
  ["LESS_THAN", compareBy((difference) => difference < 0)],
  ["LESS_THAN_OR_EQUAL", compareBy((difference) => difference <= 0)],
  ["GREATER_THAN", compareBy((difference) => difference > 0)],
  ["GREATER_THAN_OR_EQUAL", compareBy((difference) => difference >= 0)],
  [
    "ARRAY_CONTAINS",
    { matches: (value, operand) => elementsOf(value).some((element) => isFound(element, operand)), use: "element" },
  ],
  [
    "ARRAY_CONTAINS_ANY",
    {
      matches: (value, operand) => elementsOf(value).some((element) => isAmong(element, operand)),
      use: "element",
      mostValues: 30,
    },
  ],
  ["IN", { matches: isAmong, use: "value", mostValues: 30 }],
  [
    "NOT_IN",
    {
      matches: (value, operand) => !isNull(value) && !isAmong(value, operand) && !elementsOf(operand).some(isNull),
      use: "range",
      mostValues: 10,
    },
  ],
  ["IS_NULL", { matches: isNull, use: "value" }],
  ["IS_NOT_NULL", { matches: (value) => !isNull(value), use: "range" }],
  ["IS_NAN", { matches: isNotANumber, use: "value" }],
  ["IS_NOT_NAN", { matches: (value) => !isNull(value) && !isNotANumber(value), use: "range" }],
]);

export function findOperator(name: unknown): Operator {
  const operator = OPERATORS.get(name);
  if (!operator) throw invalidInput(name, "an operator of a query");
  return operator;
}

/** The most bytes of a value that Firestore compares with. Indexes only hold the beginning of longer values. */
const MAX_COMPARED_BYTES = 1_500;

export function isComparable(value: Value): boolean {
  return sizeOfValue(value) <= MAX_COMPARED_BYTES;
}

function compareBy(isWanted: (difference: number) => boolean): Operator {
  const isOrdered = (value: Value) => !isNull(value) && !isNotANumber(value);
  return {
    matches: (value, operand) =>
      hasSameType(value, operand) && isOrdered(value) && isOrdered(operand) && isWanted(compareValues(value, operand)),
    use: "range",
  };
}

function isAmong(value: Value, operand: Value): boolean {
  return elementsOf(operand).some((wanted) => isFound(value, wanted));
}

/** Compares an element of a list. Null and NaN are never found. */
function isFound(value: Value, wanted: Value): boolean {
  return isEqual(value, wanted) && !isNull(wanted) && !isNotANumber(wanted);
}

function isNull(value: Value): boolean {
  return "nullValue" in value;
}

function isNotANumber(value: Value): boolean {
  return isNumber(value) && Number.isNaN(numberIn(value));
}
