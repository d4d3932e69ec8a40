/*
 * Turns a request to listen into a live result and a check of who may read it. A request for
 * exactly one document gives a live document, and a structured query gives a live query or, with a
 * limit, a limited result. Names and queries are parsed first, so malformed input throws before a
 * result is built. The check is a function, so it can be repeated while the target is in use.
 */
import type { TableReader } from "../draft";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { Visitor } from "../rights/storeAccess";
import { readDocument, splitDocumentPath } from "./documents";
import { LimitedResult } from "./limitedResult";
import { type LiveResult, liveDocument, liveQuery } from "./liveResult";
import { readQuery } from "./query";
import { requireReadable, requireSearchable } from "./readAccess";
import { readDocumentName, readParentName } from "./resourceNames";

/** What a client listens to. */
export interface Target {
  /** The full name of the place where the collection's path begins. */
  root: string;
  collection: string;
  result: LiveResult;
  /** Refuses a visitor who may not read the result, or no longer may. */
  requireReadable(visitor: Visitor): void;
}

export function readTarget(reader: TableReader, { documents, query }: Record<string, unknown>): Target {
  // A list of none or several documents falls through to the query branch, and is refused there
  // unless a query came along.
  if (isRecord(documents) && Array.isArray(documents.documents) && documents.documents.length === 1) {
    const { root, path } = readDocumentName(documents.documents[0]);
    const [collection] = splitDocumentPath(path);
    return {
      root,
      collection,
      result: liveDocument(reader, path),
      // Reads the document at each check instead of keeping the one found when the target was
      // made.
      requireReadable: (visitor) => requireReadable(visitor, path, readDocument(reader, path)),
    };
  }
  const { parent, structuredQuery } = isRecord(query) ? query : {};
  if (!isRecord(structuredQuery)) {
    throw new ServiceError("INVALID_ARGUMENT", "A client listens to one document or to a query.");
  }
  // An offset of 0 skips nothing and passes, because it is falsy.
  if (structuredQuery.offset || structuredQuery.select) {
    throw new ServiceError("UNIMPLEMENTED", "A query that is listened to has no offset and no select.");
  }
  const place = readParentName(parent);
  const asked = readQuery(place, structuredQuery);
  const isLimited = asked.limit < Number.POSITIVE_INFINITY;
  const result = isLimited ? new LimitedResult(reader, asked) : liveQuery(reader, asked);
  return {
    root: place.root,
    collection: asked.collection,
    result,
    requireReadable: (visitor) => requireSearchable(visitor, asked),
  };
}
