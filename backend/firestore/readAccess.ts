import { mayReadDocument, type Visitor } from "../accessRules";
import { ServiceError } from "../errors";
import type { StoredDocument } from "./documents";

export function requireReadable(visitor: Visitor, path: string, document: StoredDocument | undefined): void {
  if (!mayReadDocument(visitor, path, document)) throw accessRefused();
}

/** A result is refused whole, and so is an empty one where the visitor may read nothing at all. */
export function requireReadableResult(
  visitor: Visitor,
  collection: string,
  result: { id: string; document: StoredDocument | undefined }[],
): void {
  if (result.length === 0) requireReadable(visitor, `${collection}/any`, undefined);
  for (const { id, document } of result) requireReadable(visitor, `${collection}/${id}`, document);
}

export function accessRefused(): ServiceError {
  return new ServiceError("PERMISSION_DENIED", "Missing or insufficient permissions.");
}
