/*
 * Finds the documents and files that belong to one account and removes them from a draft. Tables
 * are told apart by name: a document table has a collection, a file table has the file prefix, and
 * others are passed over. Each row found keeps its table and key, which is all that the removing
 * functions go by.
 */
import { findDocumentPlace, findFilePlace, type StorePlace } from "./accessRules";
import type { Draft, RowReader } from "./draft";
import { bytesKey, fileTable, type StoredFile } from "./files/storedFiles";
import { deleteDocument, type StoredDocument, tableCollection } from "./firestore/documents";
import { accountDataPath } from "./plainDocuments";
import { listTables, readWholeTable } from "./wholeTables";

/** A document or a file, where it is stored and whose it is. */
export interface Belonging {
  table: string;
  key: string;
  row: object;
  place: StorePlace;
}

/**
 * What file tables have in front of their bucket. `destroy` cuts it off to get the bucket.
 */
const FILE_TABLES = fileTable("");
const ACCOUNTS = "artifacts/QUORVI/accounts/";

/** All that an account has, in its own collections and in those that buyers read. */
export function listBelongings(reader: RowReader, ownerUid: string): Belonging[] {
  // Collections of other accounts are skipped by path, before their rows are read. Shared ones
  // pass, and the filter at the end sorts their rows by owner.
  const isOfOthers = (collection: string) =>
    collection.startsWith(ACCOUNTS) && !collection.startsWith(accountDataPath(ownerUid));
  const belongings = [...listTables(reader, "listBelongings")].flatMap((table) => {
    const collection = tableCollection(table);
    if (collection !== undefined) {
      return isOfOthers(collection) ? [] : listDocuments(reader, table, collection);
    }
    return table.startsWith(FILE_TABLES) ? listFiles(reader, table) : [];
  });
  return belongings.filter(({ place }) => place.ownerUid === ownerUid);
}

function listDocuments(reader: RowReader, table: string, collection: string): Belonging[] {
  return [...readWholeTable<StoredDocument>(reader, table, "listBelongings")].map(([key, row]) => {
    return { table, key, row, place: findDocumentPlace(reader, `${collection}/${key}`, row) };
  });
}

function listFiles(reader: RowReader, table: string): Belonging[] {
  return [...readWholeTable<StoredFile>(reader, table, "listBelongings")].map(([key, row]) => {
    // A file for which no place is found still counts as its owner's, or it would be missing from
    // the list.
    const place = findFilePlace({ reader }, key, row.ownerUid) ?? { ownerUid: row.ownerUid, storeId: "" };
    return { table, key, row, place };
  });
}

/** Takes it out of everybody's sight. A file's bytes stay, for whoever keeps its row. */
export function takeAway(draft: Draft, { table, key }: Belonging): void {
  const collection = tableCollection(table);
  if (collection === undefined) draft.delete(table, key);
  else deleteDocument(draft, `${collection}/${key}`);
}

/**
 * Removes a file's bytes along with its row, so a copy of the row kept elsewhere has no bytes left
 * to point to.
 */
export function destroy(draft: Draft, belonging: Belonging): void {
  takeAway(draft, belonging);
  const { table, key } = belonging;
  if (isFile(belonging)) draft.deleteBytes(bytesKey({ bucket: table.slice(FILE_TABLES.length), name: key }));
}

export const isFile = ({ table }: Belonging) => table.startsWith(FILE_TABLES);
