import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { MAX_DEPTH } from "./fieldPaths";
import { readValue } from "./incomingValues";
import { invalidInput } from "./invalidInput";
import { readQueryField } from "./queryFields";
import { compareValues, elementsOf, hasSameType, isEqual, isNumber, numberIn } from "./valueOrder";
import type { Fields, Value } from "./values";

/** Whether a document belongs to a query's result, as far as its `where` goes. */
export type Filter = (id: string, fields: Fields) => boolean;

export function readFilter(where: unknown, collection: string, depth = 0): Filter {
  if (where === undefined) return () => true;
  if (isRecord(where) && depth <= MAX_DEPTH) {
    if (isRecord(where.fieldFilter)) return readFieldFilter(where.fieldFilter, collection);
    if (isRecord(where.unaryFilter)) return readUnaryFilter(where.unaryFilter, collection);
    if (isRecord(where.compositeFilter)) return readCompositeFilter(where.compositeFilter, collection, depth);
  }
  throw new ServiceError("INVALID_ARGUMENT", "The query has a filter of an unknown kind.");
}

/** The values that every document which passes has, as far as they are compared one by one, and the names asked for. */
export function readDemandedFields(where: unknown): Fields {
  const { fieldFilter, compositeFilter } = isRecord(where) ? where : {};
  if (isRecord(compositeFilter) && compositeFilter.op === "AND" && Array.isArray(compositeFilter.filters)) {
    return Object.assign({}, ...compositeFilter.filters.map(readDemandedFields));
  }
  if (!isRecord(fieldFilter) || !isRecord(fieldFilter.field)) return {};
  const name = String(fieldFilter.field.fieldPath);
  const isDemanded = fieldFilter.op === "EQUAL" || (name === "__name__" && fieldFilter.op === "IN");
  return isDemanded ? { [name]: readValue(fieldFilter.value) } : {};
}

type Comparison = (value: Value, operand: Value) => boolean;

const COMPARISONS = new Map<unknown, Comparison>([
  ["EQUAL", isEqual],
  ["NOT_EQUAL", (value, operand) => !isNull(value) && !isEqual(value, operand)],
  ["LESS_THAN", (value, operand) => hasSameType(value, operand) && compareValues(value, operand) < 0],
  ["LESS_THAN_OR_EQUAL", (value, operand) => hasSameType(value, operand) && compareValues(value, operand) <= 0],
  ["GREATER_THAN", (value, operand) => hasSameType(value, operand) && compareValues(value, operand) > 0],
  ["GREATER_THAN_OR_EQUAL", (value, operand) => hasSameType(value, operand) && compareValues(value, operand) >= 0],
  ["ARRAY_CONTAINS", (value, operand) => elementsOf(value).some((element) => isEqual(element, operand))],
  ["ARRAY_CONTAINS_ANY", (value, operand) => elementsOf(value).some((element) => isAmong(element, operand))],
  ["IN", isAmong],
  ["NOT_IN", (value, operand) => !isNull(value) && !isAmong(value, operand) && !elementsOf(operand).some(isNull)],
]);

const CHECKS = new Map<unknown, (value: Value) => boolean>([
  ["IS_NULL", isNull],
  ["IS_NOT_NULL", (value) => !isNull(value)],
  ["IS_NAN", isNotANumber],
  ["IS_NOT_NAN", (value) => !isNull(value) && !isNotANumber(value)],
]);

/** A document without the field never matches, whatever the comparison. */
function readFieldFilter({ field, op, value }: Record<string, unknown>, collection: string): Filter {
  const queryField = readQueryField(field, collection);
  const operand = queryField.readOperand(value);
  const matches = find(COMPARISONS, op);
  return (id, fields) => {
    const found = queryField.valueIn(id, fields);
    return found !== undefined && matches(found, operand);
  };
}

function readUnaryFilter({ field, op }: Record<string, unknown>, collection: string): Filter {
  const queryField = readQueryField(field, collection);
  const matches = find(CHECKS, op);
  return (id, fields) => {
    const found = queryField.valueIn(id, fields);
    return found !== undefined && matches(found);
  };
}

function readCompositeFilter({ op, filters }: Record<string, unknown>, collection: string, depth: number): Filter {
  const parts = Array.isArray(filters) ? filters.map((part) => readFilter(part, collection, depth + 1)) : [];
  if (parts.length > 0 && op === "AND") return (id, fields) => parts.every((matches) => matches(id, fields));
  if (parts.length > 0 && op === "OR") return (id, fields) => parts.some((matches) => matches(id, fields));
  throw new ServiceError("INVALID_ARGUMENT", "A composite filter joins filters with AND or OR.");
}

function find<Operator>(operators: ReadonlyMap<unknown, Operator>, name: unknown): Operator {
  const operator = operators.get(name);
  if (!operator) throw invalidInput(name, "an operator of a query");
  return operator;
}

function isAmong(value: Value, operand: Value): boolean {
  return elementsOf(operand).some((element) => isEqual(element, value));
}

function isNull(value: Value): boolean {
  return "nullValue" in value;
}

function isNotANumber(value: Value): boolean {
  return isNumber(value) && Number.isNaN(numberIn(value));
}
