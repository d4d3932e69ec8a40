import { isDeepStrictEqual } from "node:util";
import type { Draft, RowReader, TableReader } from "../draft";
import { DOCUMENT_TABLES } from "../rowFields";
import { requireStorable } from "./storableDocuments";
import type { Fields } from "./values";

/** A document as a row. Each collection has a table of its own, so that it can be listed without a search. */
export interface StoredDocument {
  fields: Fields;
  createTime: string;
  updateTime: string;
}

/**
 * What Firestore accepts as one part of a path. Half a character is refused, since it would be another one after a
 * restart.
 */
const NAME = /^(?!\.{1,2}$)(?!__.*__$)[^/\p{Cc}\p{Cs}]+$/u;
const MAX_NAME_BYTES = 1_500;

export function isValidName(name: string): boolean {
  return NAME.test(name) && Buffer.byteLength(name) <= MAX_NAME_BYTES;
}

export function collectionTable(collection: string): string {
  return DOCUMENT_TABLES + collection;
}

/** Returns the collection that a table holds. Undefined for the tables of other services. */
export function tableCollection(table: string): string | undefined {
  return table.startsWith(DOCUMENT_TABLES) ? table.slice(DOCUMENT_TABLES.length) : undefined;
}

/** Splits "stores/one" into ["stores", "one"]. Paths are relative to the database and have no leading slash. */
export function splitDocumentPath(path: string): [collection: string, id: string] {
  const end = path.lastIndexOf("/");
  return [path.slice(0, end), path.slice(end + 1)];
}

export function readDocument(reader: RowReader, path: string): StoredDocument | undefined {
  const [collection, id] = splitDocumentPath(path);
  return reader.get<StoredDocument>(collectionTable(collection), id);
}

export function listDocuments(reader: TableReader, collection: string): Iterable<[id: string, StoredDocument]> {
  return reader.rows<StoredDocument>(collectionTable(collection));
}

/** Writes a document. If nothing changes, nobody is told, and the document keeps its time. */
export function writeDocument(draft: Draft, path: string, fields: Fields): StoredDocument {
  requireStorable(path, fields);
  const before = readDocument(draft, path);
  if (before && isDeepStrictEqual(before.fields, fields)) return before;
  const [collection, id] = splitDocumentPath(path);
  const updateTime = commitTime(draft);
  const document = { fields, createTime: before?.createTime ?? updateTime, updateTime };
  draft.set(collectionTable(collection), id, document);
  return document;
}

export function deleteDocument(draft: Draft, path: string): void {
  if (!readDocument(draft, path)) return;
  const [collection, id] = splitDocumentPath(path);
  draft.delete(collectionTable(collection), id);
  commitTime(draft);
}

/** Holds the time of the last change, since Firestore has a clock of its own. */
export const CLOCK_TABLE = "clock";
const LAST_COMMIT = "last commit";

/**
 * Returns the time of this change, which is the same for all that it writes. It is later than that of every earlier
 * change, even after a restart with the machine's clock set back. So no two changes have the same time.
 */
export function commitTime(draft: Draft): string {
  if (!draft.changed.has(CLOCK_TABLE)) {
    const microseconds = Math.max(lastCommit(draft) + 1, Date.parse(draft.now) * 1000);
    draft.set(CLOCK_TABLE, LAST_COMMIT, { microseconds });
  }
  return readTime(draft);
}

/** Returns the time that a reader's state stands for, which is that of the last change in it. */
export function readTime(reader: RowReader): string {
  return formatTime(lastCommit(reader));
}

function lastCommit(reader: RowReader): number {
  return reader.get<{ microseconds: number }>(CLOCK_TABLE, LAST_COMMIT)?.microseconds ?? 0;
}

/**
 * Writes a time with nine decimals. The SDK sends times back in full, and the check of a transaction compares the
 * texts.
 */
function formatTime(microseconds: number): string {
  const time = new Date(Math.floor(microseconds / 1000)).toISOString();
  return `${time.slice(0, -1)}${String(microseconds % 1000).padStart(3, "0")}000Z`;
}
