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

/** A `structuredQuery` of the protocol, read and checked once, ready to be asked about many documents. */
export interface Query {
  collection: string;
  filter: Filter;
  /** What each document that it finds has. */
  demandedFields: Fields;
  /** The name is part of it, so that no two documents stand at one place. */
  order: Order[];
  startAt: Cursor | undefined;
  endAt: Cursor | undefined;
  offset: number;
  /** Infinity without one. */
  limit: number;
}

interface Order {
  field: QueryField;
  /** 1, or -1 from the last to the first. */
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

/** `neededFields`: what each document that it finds must have besides. */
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

/** The query's result, in its order. */
export function runQuery(reader: TableReader, query: Query): Match[] {
  const end = query.offset + query.limit;
  return takeFirst(findMatches(reader, query), end, compareIn(query)).slice(query.offset);
}

/** Whatever belongs to the result before it is ordered and cut. */
export function* findMatches(reader: TableReader, query: Query): Iterable<Match> {
  for (const [id, document] of listDocuments(reader, query.collection)) {
    const match = matchDocument(query, id, document);
    if (match) yield match;
  }
}

/** A document without one of the ordered fields belongs to no result. */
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

/** The first so many in order. What stands behind them is dropped on the way, and never sorted. */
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

/** As far as both go: a cursor may name fewer values than the order has. */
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

/** A range is read from an index in its order, so the result has that order too. */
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
