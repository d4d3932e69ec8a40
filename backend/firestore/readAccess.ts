import { mayReadDocument, maySearch, type Visitor } from "../accessRules";
import { ServiceError } from "../errors";
import type { StoredDocument } from "./documents";
import type { Query } from "./query";

export function requireReadable(visitor: Visitor, path: string, document: StoredDocument | undefined): void {
  if (!mayReadDocument(visitor, path, document)) throw accessRefused();
}

export function requireSearchable(visitor: Visitor, { collection, demandedFields }: Query): void {
  if (!maySearch(visitor, collection, { fields: demandedFields })) throw accessRefused();
}

export function accessRefused(): ServiceError {
  return new ServiceError("PERMISSION_DENIED", "Missing or insufficient permissions.");
}
