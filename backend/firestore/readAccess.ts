/*
 * Turns the decisions of the rights module into refusals that a client sees as PERMISSION_DENIED.
 * A single document is judged by its own content, but a query is judged before it runs, by the
 * values that its filters demand of every result.
 */
import { ServiceError } from "../errors";
import { mayReadDocument, maySearch } from "../rights/documentAccess";
import type { Visitor } from "../rights/storeAccess";
import { readDocument, type StoredDocument } from "./documents";
import type { Query } from "./query";
import { readDocumentName } from "./resourceNames";
import { elementsOf } from "./valueOrder";
import type { Fields } from "./values";

export function requireReadable(visitor: Visitor, path: string, document: StoredDocument | undefined): void {
  if (!mayReadDocument(visitor, path, document)) throw accessRefused();
}

export function requireSearchable(visitor: Visitor, { collection, demandedFields }: Query): void {
  if (!maySearch(visitor, collection, { fields: demandedFields })) throw accessRefused();
  for (const path of listNamedPaths(demandedFields)) {
    // A document that doesn't exist belongs to no store.
    if (!mayReadDocument(visitor, path, readDocument(visitor.reader, path) ?? { fields: {} })) throw accessRefused();
  }
}

/**
 * A filter on the name demands one reference or a list of them, and each is checked as a document
 * of its own. Without such a filter the list is empty.
 */
function listNamedPaths({ __name__: names }: Fields): string[] {
  const references = names && "arrayValue" in names ? elementsOf(names) : names ? [names] : [];
  return references.map((name) => readDocumentName("referenceValue" in name ? name.referenceValue : undefined).path);
}

export function accessRefused(): ServiceError {
  return new ServiceError("PERMISSION_DENIED", "Missing or insufficient permissions.");
}
