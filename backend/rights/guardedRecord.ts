import type { RowReader } from "../draft";
import { readDocument, type StoredDocument } from "../firestore/documents";
import type { StorePlace } from "../storePlace";
import type { Visitor } from "./storeAccess";

/** The record that decides who may use a path: the document itself, or the record that the document lies below. */
export interface GuardedRecord {
  /** Empty for collections outside of any account. */
  ownerUid: string;
  collection: string;
  id: string;
  content: Content | undefined;
  /** True when the path leads to something below the record. */
  isAbove: boolean;
}

/** The part of a document that the rules look at. */
export type Content = Pick<StoredDocument, "fields">;

const RECORD_PATH = /^(?:artifacts\/QUORVI\/accounts\/([^/]+)\/public\/data\/)?([^/]+)\/([^/]+)(\/.+)?$/s;

/** Returns the record that decides about a path. `content` is the document at the path, if there is one. */
export function findRecord({ reader }: Visitor, path: string, content: Content | undefined): GuardedRecord {
  const [, ownerUid = "", collection = "", id = "", below] = RECORD_PATH.exec(path) ?? [];
  if (!below) return { ownerUid, collection, id, content, isAbove: false };
  // Below a record that doesn't exist, nothing belongs to anybody.
  const record = readDocument(reader, path.slice(0, -below.length)) ?? { fields: {} };
  return { ownerUid, collection, id, content: record, isAbove: true };
}

/**
 * Returns the account and the store that a stored document belongs to. `ownerUid` is empty when it belongs to no
 * account.
 */
export function findDocumentPlace(reader: RowReader, path: string, document: Content): StorePlace {
  const record = findRecord({ caller: undefined, reader }, path, document);
  return record.content ? placeOfRecord(record, record.content) : { ownerUid: "", storeId: "" };
}

export function placeOfRecord({ ownerUid, collection, id }: GuardedRecord, content: Content): StorePlace {
  if (!ownerUid) return readPlace(content);
  // In `users`, `storeId` is the store that opens first for the person, not one that the record belongs to.
  if (collection === "users") return { ownerUid, storeId: "" };
  return { ownerUid, storeId: collection === "stores" ? id : readField(content, "storeId") };
}

/** Reads the account and the store that a document names itself, as those outside of any account do. */
export function readPlace(content: Content): StorePlace {
  return { ownerUid: readField(content, "ownerUid"), storeId: readField(content, "storeId") };
}

export function readField({ fields }: Content, name: string): string {
  const value = fields[name];
  return value && "stringValue" in value ? value.stringValue : "";
}
