import { asInCloud } from "../asInCloud";
import type { Caller } from "../auth/tokens";
import type { TableDraft } from "../draft";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { mayWriteDocument } from "../rights/documentAccess";
import type { Visitor } from "../rights/storeAccess";
import { noteStockEdit } from "../stock/stockHistory";
import { deleteDocument, readDocument, readTime, type StoredDocument, writeDocument } from "./documents";
import { getField, readFieldPath, setField } from "./fieldPaths";
import { readFields, readTimestamp } from "./incomingValues";
import { invalidInput } from "./invalidInput";
import { accessRefused, requireReadable } from "./readAccess";
import { readDocumentName } from "./resourceNames";
import { applyTransforms } from "./transforms";
import type { Fields, Value } from "./values";

export interface CommitAnswer {
  writeResults: WriteResult[];
  commitTime: string;
}

interface WriteResult {
  /** Missing for a deletion. */
  updateTime?: string;
  transformResults?: Value[];
}

/**
 * Carries out the writes of one commit. Each is applied first and then checked. A refusal throws, and the database
 * drops everything that this change did.
 */
export function applyWrites(draft: TableDraft, caller: Caller | undefined, writes: unknown): CommitAnswer {
  if (!Array.isArray(writes)) throw new ServiceError("INVALID_ARGUMENT", "A commit needs a list of writes.");
  const visitor = { caller, reader: draft };
  const writeResults = writes.map((write) => applyWrite(draft, visitor, isRecord(write) ? write : {}));
  return { writeResults, commitTime: readTime(draft) };
}

function applyWrite(draft: TableDraft, visitor: Visitor, write: Record<string, unknown>): WriteResult {
  if (isRecord(write.update)) return applyUpdate(draft, visitor, write.update, write);
  const { path } = readDocumentName(write.delete ?? write.verify);
  const before = readDocument(draft, path);
  if (write.delete) {
    deleteDocument(draft, path);
    requireWritable(visitor, path, before, undefined);
  } else {
    requireReadable(visitor, path, before);
  }
  checkPrecondition(path, before, write.currentDocument);
  return {};
}

function applyUpdate(
  draft: TableDraft,
  visitor: Visitor,
  { name, fields }: Record<string, unknown>,
  { updateMask, updateTransforms, currentDocument }: Record<string, unknown>,
): WriteResult {
  const { path } = readDocumentName(name);
  const before = readDocument(draft, path);
  const sent = readFields(fields);
  const merged = updateMask ? mergeFields(before?.fields ?? {}, sent, updateMask) : sent;
  const transformed = applyTransforms(draft, merged, updateTransforms);
  const after = writeDocument(draft, path, transformed.fields);
  requireWritable(visitor, path, before, after);
  checkPrecondition(path, before, currentDocument);
  asInCloud((own) => noteStockEdit(own, visitor.caller, { path, before, after }))(draft);
  return { updateTime: after.updateTime, transformResults: transformed.results };
}

/**
 * Merges the sent fields into the stored ones. The mask names the fields that change: one that it names but that wasn't
 * sent is removed.
 */
function mergeFields(stored: Fields, sent: Fields, updateMask: unknown): Fields {
  const fieldPaths = isRecord(updateMask) ? (updateMask.fieldPaths ?? []) : undefined;
  if (!Array.isArray(fieldPaths)) throw invalidInput(updateMask, "a mask with a list of fields");
  return fieldPaths.map(readFieldPath).reduce((fields, path) => setField(fields, path, getField(sent, path)), stored);
}

function requireWritable(
  visitor: Visitor,
  path: string,
  before: StoredDocument | undefined,
  after: StoredDocument | undefined,
): void {
  if (!mayWriteDocument(visitor, path, before, after)) throw accessRefused();
}

/**
 * Checks what the client expects of the document. After these refusals the SDK repeats a transaction, except after
 * NOT_FOUND.
 */
function checkPrecondition(path: string, before: StoredDocument | undefined, condition: unknown): void {
  if (condition === undefined) return;
  const { exists, updateTime } = isRecord(condition) ? condition : {};
  if (typeof exists !== "boolean" && typeof updateTime !== "string") throw invalidInput(condition, "a precondition");
  if (exists === true && !before) throw new ServiceError("NOT_FOUND", `No document to update: ${path}`);
  if (exists === false && before) throw new ServiceError("ALREADY_EXISTS", `Document already exists: ${path}`);
  if (updateTime !== undefined && (!before || readTimestamp(updateTime) !== before.updateTime)) {
    throw new ServiceError("FAILED_PRECONDITION", `The document was changed since it was read: ${path}`);
  }
}
