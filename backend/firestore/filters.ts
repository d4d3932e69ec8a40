import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { MAX_DEPTH } from "./fieldPaths";
import { readValue } from "./incomingValues";
import { findOperator, type IndexUse, isComparable } from "./operators";
import { NAME, readQueryField } from "./queryFields";
import { elementsOf } from "./valueOrder";
import type { Fields, Value } from "./values";

export interface Condition {
  fieldPath: string;
  use: IndexUse;
}

/** The `where` of a query, or a part of it. */
export interface Filter {
  /** Returns whether a document passes this filter. */
  matches(id: string, fields: Fields): boolean;
  /**
   * The alternative ways to pass the filter, each with all conditions that must hold. Firestore looks up every one of
   * them in an index.
   */
  ways: Condition[][];
}

const MAX_WAYS = 30;
/** The operand of "is null" and similar operators, which compare with nothing. */
const NO_VALUE: Value = { nullValue: null };

export function readFilter(where: unknown, collection: string, depth = 0): Filter {
  if (where === undefined) return { matches: () => true, ways: [[]] };
  if (isRecord(where) && depth <= MAX_DEPTH) {
    if (isRecord(where.fieldFilter)) return readFieldFilter(where.fieldFilter, collection);
    if (isRecord(where.unaryFilter)) return readFieldFilter({ ...where.unaryFilter, value: NO_VALUE }, collection);
    if (isRecord(where.compositeFilter)) return readCompositeFilter(where.compositeFilter, collection, depth);
  }
  throw refusal("The query has a filter of an unknown kind.");
}

/**
 * Returns the values that every matching document must have, as far as the query compares by equality, and the names
 * that it asks for.
 */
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

/** Reads the comparison of one field. A document without the field never matches, whatever the comparison. */
function readFieldFilter({ field, op, value }: Record<string, unknown>, collection: string): Filter {
  const queryField = readQueryField(field, collection);
  const { matches, use, mostValues } = findOperator(op);
  const operand = queryField.readOperand(value);
  const values = mostValues ? elementsOf(operand) : [operand];
  if (mostValues && (values.length === 0 || values.length > mostValues)) {
    throw refusal(`${op} compares with 1 to ${mostValues} values, not with ${values.length}.`);
  }
  const { fieldPath } = queryField;
  if (fieldPath !== NAME && !values.every(isComparable)) {
    throw refusal(`${fieldPath} is compared with a value that is too long.`);
  }
  const way: Condition[] = [{ fieldPath, use }];
  return {
    matches(id, fields) {
      const found = queryField.valueIn(id, fields);
      return found !== undefined && matches(found, operand);
    },
    ways: use === "range" ? [way] : values.map(() => way),
  };
}

function readCompositeFilter({ op, filters }: Record<string, unknown>, collection: string, depth: number): Filter {
  const parts = Array.isArray(filters) ? filters.map((part) => readFilter(part, collection, depth + 1)) : [];
  if (parts.length > 0 && op === "AND") {
    return {
      matches: (id, fields) => parts.every((part) => part.matches(id, fields)),
      ways: parts.map(({ ways }) => ways).reduce(combineWays),
    };
  }
  if (parts.length > 0 && op === "OR") {
    return {
      matches: (id, fields) => parts.some((part) => part.matches(id, fields)),
      ways: limitWays(parts.flatMap(({ ways }) => ways)),
    };
  }
  throw refusal("A composite filter joins filters with AND or OR.");
}

/**
 * Combines the ways through two filters that must both be passed: each way through one with each way through the other.
 */
function combineWays(ways: Condition[][], others: Condition[][]): Condition[][] {
  const combined = limitWays(ways.flatMap((way) => others.map((other) => [...way, ...other])));
  if (combined.some((way) => way.filter(({ use }) => use === "element").length > 1)) {
    throw refusal("Only one ARRAY_CONTAINS or ARRAY_CONTAINS_ANY may have to hold at a time.");
  }
  return combined;
}

function limitWays(ways: Condition[][]): Condition[][] {
  if (ways.length <= MAX_WAYS) return ways;
  throw refusal(`The filters can be passed in ${ways.length} ways, more than ${MAX_WAYS}.`);
}

function refusal(message: string): ServiceError {
  return new ServiceError("INVALID_ARGUMENT", message);
}
