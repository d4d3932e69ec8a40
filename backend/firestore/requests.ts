/*
 * Answers the plain calls of the protocol, each found by its verb in one map. Writes run inside a
 * change of the database, while reads go to the database directly. A query is first read and
 * checked, then the caller's right to search is tested, and only then are documents matched, so a
 * refused caller learns nothing from the result.
 */
import type { Caller } from "../auth/tokens";
import type { Database } from "../database";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { aggregate, listAddedFields } from "./aggregation";
import { readDocument, readTime } from "./documents";
import { type FieldPath, getField, readFieldPath, setField } from "./fieldPaths";
import { findMatches, readQuery, runQuery } from "./query";
import { requireReadable, requireSearchable } from "./readAccess";
import { type ResourceName, readDocumentName } from "./resourceNames";
import type { Fields } from "./values";
import { applyWrites } from "./writes";

/** A plain call, `…/documents/<parent>:<verb>` with a JSON body. */
export interface FirestoreRequest {
  caller: Caller | undefined;
  parent: ResourceName;
  body: Record<string, unknown>;
}

/**
 * A map, unlike a plain object, has no inherited keys, so a verb such as "constructor" finds
 * nothing.
 */
export const requests = new Map<string, (database: Database, request: FirestoreRequest) => unknown>([
  ["commit", (database, { caller, body }) => database.change((draft) => applyWrites(draft, caller, body.writes))],
  ["batchGet", getDocuments],
  ["runQuery", answerQuery],
  ["runAggregationQuery", answerAggregation],
]);

function getDocuments(database: Database, { caller, body: { documents } }: FirestoreRequest): object[] {
  if (!Array.isArray(documents)) throw new ServiceError("INVALID_ARGUMENT", "The request names no documents.");
  const time = readTime(database);
  return documents.map((name: unknown) => {
    const { path } = readDocumentName(name);
    const document = readDocument(database, path);
    // Comes before the answer tells found from missing. One refused document makes the whole call
    // fail.
    requireReadable({ caller, reader: database }, path, document);
    return document ? { found: { name, ...document }, readTime: time } : { missing: name, readTime: time };
  });
}

function answerQuery(database: Database, { caller, parent, body: { structuredQuery } }: FirestoreRequest): object[] {
  const query = readQuery(parent, structuredQuery);
  requireSearchable({ caller, reader: database }, query);
  const result = runQuery(database, query);
  const time = readTime(database);
  // An empty result still needs one entry, which brings the client the read time.
  if (result.length === 0) return [{ readTime: time }];
  // Fields are selected after matching, so a query can filter and order by fields that it doesn't
  // return.
  const selection = isRecord(structuredQuery) ? readSelection(structuredQuery.select) : undefined;
  return result.map(({ id, document }) => ({
    document: {
      name: `${parent.root}/${query.collection}/${id}`,
      ...document,
      fields: selection ? selectFields(document.fields, selection) : document.fields,
    },
    readTime: time,
  }));
}

function answerAggregation(database: Database, { caller, parent, body }: FirestoreRequest): object[] {
  const { structuredAggregationQuery: request } = body;
  const { structuredQuery, aggregations } = isRecord(request) ? request : {};
  // The aggregated fields become part of the query's order, which drops documents that lack one of
  // them.
  const query = readQuery(parent, structuredQuery, listAddedFields(aggregations));
  requireSearchable({ caller, reader: database }, query);
  // Order matters only when an offset or a limit cuts the result. Otherwise the matches are used
  // unsorted.
  const isCut = query.offset > 0 || query.limit < Number.POSITIVE_INFINITY;
  const matches = isCut ? runQuery(database, query) : [...findMatches(database, query)];
  const aggregateFields = aggregate(matches, query.collection, aggregations);
  return [{ result: { aggregateFields }, readTime: readTime(database) }];
}

/**
 * Undefined means that all fields are returned, while an empty list means none. Selecting just
 * "__name__" gives the empty list, because the name is sent with each document anyway.
 */
function readSelection(select: unknown): FieldPath[] | undefined {
  if (!isRecord(select)) return undefined;
  const names = Array.isArray(select.fields) ? select.fields.filter(isRecord).map(({ fieldPath }) => fieldPath) : [];
  return names.filter((name) => name !== "__name__").map(readFieldPath);
}

function selectFields(fields: Fields, selection: FieldPath[]): Fields {
  return selection.reduce((selected, path) => setField(selected, path, getField(fields, path)), {} as Fields);
}
