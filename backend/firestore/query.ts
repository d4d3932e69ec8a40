import type { TableReader } from "../draft";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { isValidName, listDocuments, type StoredDocument } from "./documents";
import { type Filter, readDemandedFields, readFilter } from "./filters";
import { requireIndexes } from "./indexes";
import { invalidInput } from "./invalidInput";
import { NAME, type QueryField, readQueryField } from "./queryFields";
import type { ResourceName } from "./resourceNames";
import { compareValues } from "./valueOrder";
import type { Fields, Value } from "./values";

/** A `structuredQuery` of the protocol, read and checked once, so that many documents can be compared with it. */
export interface Query {
  collection: string;
  filter: Filter;
  /** The values that every document in the result has. */
  demandedFields: Fields;
  /** The order includes the name, so that no two documents have the same place. */
  order: Order[];
  startAt: Cursor | undefined;
  endAt: Cursor | undefined;
  offset: number;
  /** Infinity for a query without a limit. */
  limit: number;
}

interface Order {
  field: QueryField;
  /** 1 for ascending, -1 for descending. */
  direction: number;
}

/** A place between documents: before or after those that have these values in the order's first fields. */
interface Cursor {
  values: Value[];
  isBefore: boolean;
}

/** A document that belongs to the result, with the values that it is ordered by. */
export interface Match {
  id: string;
  document: StoredDocument;
  place: Value[];
}

/** `neededFields` names further fields that each document in the result must have. */
export function readQuery(parent: ResourceName, structuredQuery: unknown, neededFields: readonly string[] = []): Query {
  if (!isRecord(structuredQuery)) throw new ServiceError("INVALID_ARGUMENT", "The request has no structuredQuery.");
  const { from, where, orderBy, startAt, endAt, offset, limit } = structuredQuery;
  const collection = readCollection(parent, from);
  const filter = readFilter(where, collection);
  const order = readOrder(orderBy, collection, [...listRangeFields(filter), ...neededFields].sort());
  requireIndexes(collection, filter.ways, order);
  return {
    collection,
    filter,
    demandedFields: readDemandedFields(where),
    order,
    startAt: readCursor(startAt, order),
    endAt: readCursor(endAt, order),
    offset: readCount(offset, 0),
    limit: readCount(limit, Number.POSITIVE_INFINITY),
  };
}

/** Returns the query's result in its order. */
export function runQuery(reader: TableReader, query: Query): Match[] {
  const end = query.offset + query.limit;
  return takeFirst(findMatches(reader, query), end, compareIn(query)).slice(query.offset);
}

/** Finds all matching documents, before they are ordered and limited. */
export function* findMatches(reader: TableReader, query: Query): Iterable<Match> {
  for (const [id, document] of listDocuments(reader, query.collection)) {
    const match = matchDocument(query, id, document);
    if (match) yield match;
  }
}

/** Returns undefined when the document doesn't match. One that lacks an ordered field never does. */
export function matchDocument(query: Query, id: string, document: StoredDocument): Match | undefined {
  if (!query.filter.matches(id, document.fields)) return undefined;
  const place: Value[] = [];
  for (const { field } of query.order) {
    const value = field.valueIn(id, document.fields);
    if (!value) return undefined;
    place.push(value);
  }
  const { startAt, endAt, order } = query;
  const isWithin = (!startAt || isAfter(place, startAt, order)) && (!endAt || !isAfter(place, endAt, order));
  return isWithin ? { id, document, place } : undefined;
}

export function compareIn({ order }: Query): (left: Match, right: Match) => number {
  return (left, right) => comparePlaces(left.place, right.place, order);
}

/** Returns the first `count` items in order. Items after them are dropped on the way and never sorted. */
export function takeFirst<Item>(
  items: Iterable<Item>,
  count: number,
  compare: (left: Item, right: Item) => number,
): Item[] {
  const kept: Item[] = [];
  let last: Item | undefined;
  for (const item of items) {
    if (last && compare(item, last) > 0) continue;
    kept.push(item);
    if (kept.length >= 2 * count) {
      kept.sort(compare);
      kept.length = count;
      last = kept.at(-1);
    }
  }
  return kept.sort(compare).slice(0, count);
}

function isAfter(place: Value[], { values, isBefore }: Cursor, order: Order[]): boolean {
  const difference = comparePlaces(place, values, order);
  return isBefore ? difference >= 0 : difference > 0;
}

/** Compares two places as far as both have values, since a cursor may name fewer than the order has. */
function comparePlaces(left: Value[], right: Value[], order: Order[]): number {
  for (let index = 0; index < order.length; index++) {
    const [leftValue, rightValue, direction = 1] = [left[index], right[index], order[index]?.direction];
    const difference = leftValue && rightValue ? compareValues(leftValue, rightValue) : 0;
    if (difference !== 0) return difference * direction;
  }
  return 0;
}

function readCollection({ path }: ResourceName, from: unknown): string {
  const [source, ...others] = Array.isArray(from) ? from : [];
  if (!isRecord(source) || others.length > 0) {
    throw new ServiceError("INVALID_ARGUMENT", "A query reads from one collection.");
  }
  if (source.allDescendants) throw new ServiceError("UNIMPLEMENTED", "The backend has no collection-group queries.");
  const { collectionId } = source;
  if (typeof collectionId !== "string" || !isValidName(collectionId)) {
    throw invalidInput(collectionId, "the name of a collection");
  }
  return path ? `${path}/${collectionId}` : collectionId;
}

function readOrder(orderBy: unknown = [], collection: string, neededFields: readonly string[]): Order[] {
  if (!Array.isArray(orderBy)) throw invalidInput(orderBy, "an order");
  const asked = orderBy.map((part: unknown): Order => {
    const { field, direction } = isRecord(part) ? part : {};
    return { field: readQueryField(field, collection), direction: direction === "DESCENDING" ? -1 : 1 };
  });
  const paths = asked.map(({ field }) => field.fieldPath);
  if (new Set(paths).size < paths.length) throw orderRefused("by one field twice");
  const direction = asked.at(-1)?.direction ?? 1;
  const added = [...new Set([...neededFields, NAME])].filter((fieldPath) => !paths.includes(fieldPath));
  const order = [
    ...asked,
    ...added.map((fieldPath) => ({ field: readQueryField({ fieldPath }, collection), direction })),
  ];
  if (order.at(-1)?.field.fieldPath !== NAME) throw orderRefused("by other fields after the name");
  return order;
}

/**
 * Lists the fields that are compared by range. An index returns a range in its own order, so the result has that order
 * too.
 */
function listRangeFields({ ways }: Filter): string[] {
  const ranges = ways.flat().filter(({ fieldPath, use }) => use === "range" && fieldPath !== NAME);
  return ranges.map(({ fieldPath }) => fieldPath);
}

function orderRefused(what: string): ServiceError {
  return new ServiceError("INVALID_ARGUMENT", `The query is ordered ${what}.`);
}

function readCursor(cursor: unknown, order: Order[]): Cursor | undefined {
  if (cursor === undefined) return undefined;
  const values = isRecord(cursor) && Array.isArray(cursor.values) ? cursor.values : [];
  if (!isRecord(cursor) || values.length > order.length) {
    throw new ServiceError("INVALID_ARGUMENT", "A cursor has at most one value for each field of the order.");
  }
  return {
    values: order.slice(0, values.length).map(({ field }, index) => field.readOperand(values[index])),
    isBefore: cursor.before === true,
  };
}

function readCount(count: unknown, otherwise: number): number {
  if (count === undefined || count === null) return otherwise;
  if (typeof count === "number" && Number.isSafeInteger(count) && count >= 0) return count;
  throw invalidInput(count, "a number of documents");
}
