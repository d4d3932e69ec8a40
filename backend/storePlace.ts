import { decodeFields } from "../src/core/backend/documentValues";
import type { RowReader } from "./draft";
import { readDocument } from "./firestore/documents";
import type { PlainRecord } from "./firestore/values";

/** The account and the store that something belongs to. `storeId` is empty for what belongs to none of its stores. */
export interface StorePlace {
  ownerUid: string;
  storeId: string;
}

/** Returns the key by which rows name a store. */
export function toStoreKey({ ownerUid, storeId }: StorePlace): string {
  return `${ownerUid}/${storeId}`;
}

/** Returns what is stored of the store itself, such as its name and its settings. */
export function findStoreRecord(reader: RowReader, { ownerUid, storeId }: StorePlace): PlainRecord | undefined {
  const record = readDocument(reader, `artifacts/QUORVI/accounts/${ownerUid}/public/data/stores/${storeId}`);
  return record && decodeFields(record.fields);
}
