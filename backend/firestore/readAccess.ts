import { mayReadDocument, type Visitor } from "../accessRules";
import { ServiceError } from "../errors";
import type { StoredDocument } from "./documents";
import type { Query } from "./query";

export function requireReadable(visitor: Visitor, path: string, document: StoredDocument | undefined): void {
  if (!mayReadDocument(visitor, path, document)) throw accessRefused();
}

/** No document has this name: a query finds those of any name. */
const ANY_ID = ".";

/** A query is judged by what it could find, whatever it finds: else its answers would tell what stands elsewhere. */
export function requireSearchable(visitor: Visitor, { collection, demandedFields }: Query): void {
  if (!mayReadDocument(visitor, `${collection}/${ANY_ID}`, { fields: demandedFields })) throw accessRefused();
}

export function accessRefused(): ServiceError {
  return new ServiceError("PERMISSION_DENIED", "Missing or insufficient permissions.");
}
