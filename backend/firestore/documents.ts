import type { Draft, RowReader } from "../database";
import type { Fields } from "./values";

/** Documents as rows: one table for each collection, so that a collection is listed without a search. */
export interface StoredDocument {
  fields: Fields;
  createTime: string;
  updateTime: string;
}

const TABLE_PREFIX = "documents/";

export function collectionTable(collection: string): string {
  return TABLE_PREFIX + collection;
}

/** The collection that a table holds; undefined for the tables of other services. */
export function tableCollection(table: string): string | undefined {
  return table.startsWith(TABLE_PREFIX) ? table.slice(TABLE_PREFIX.length) : undefined;
}

/** "stores/one" → ["stores", "one"]. Paths are relative to the database, without a leading slash. */
export function splitDocumentPath(path: string): [collection: string, id: string] {
  const end = path.lastIndexOf("/");
  return [path.slice(0, end), path.slice(end + 1)];
}

export function readDocument(reader: RowReader, path: string): StoredDocument | undefined {
  const [collection, id] = splitDocumentPath(path);
  return reader.get<StoredDocument>(collectionTable(collection), id);
}

export function listDocuments(reader: RowReader, collection: string): Iterable<[id: string, StoredDocument]> {
  return reader.rows<StoredDocument>(collectionTable(collection));
}

export function writeDocument(draft: Draft, path: string, fields: Fields, time: string): StoredDocument {
  const [collection, id] = splitDocumentPath(path);
  const createTime = readDocument(draft, path)?.createTime ?? time;
  const document = { fields, createTime, updateTime: time };
  draft.set(collectionTable(collection), id, document);
  return document;
}

export function deleteDocument(draft: Draft, path: string): void {
  const [collection, id] = splitDocumentPath(path);
  draft.delete(collectionTable(collection), id);
}

let lastMicroseconds = 0;

/**
 * The time of a commit, later than every earlier one. Nine decimals, as the protocol writes them: the SDK sends them
 * back in full, and a transaction's check compares the text.
 */
export function nextCommitTime(): string {
  lastMicroseconds = Math.max(lastMicroseconds + 1, Date.now() * 1000);
  const milliseconds = Math.floor(lastMicroseconds / 1000);
  const microseconds = String(lastMicroseconds % 1000).padStart(3, "0");
  return `${new Date(milliseconds).toISOString().slice(0, -1)}${microseconds}000Z`;
}
