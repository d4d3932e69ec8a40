import { isDeepStrictEqual } from "node:util";
import {
  type DocumentSnapshot,
  FieldPath,
  FieldValue,
  type Firestore,
  type Transaction,
} from "firebase-admin/firestore";
import { isValidName, type StoredDocument, tableCollection } from "../../backend/firestore/documents";
import { encodeFields, type Fields } from "../../backend/firestore/values";
import { fieldsFromFirestore, fieldsToFirestore, formatTime, toFirestore } from "./values";

/**
 * Where a table's rows lie: documents in their own collections, and all others, which only functions read, under `server/`. Those are
 * kept as the text that the local backend has on its disk, with their plain members beside it for searches.
 */
export const collectionPath = (table: string): string => tableCollection(table) ?? `server/${toPathPart(table)}/rows`;

export const documentId = (table: string, key: string) =>
  tableCollection(table) === undefined ? toPathPart(key) : key;
export const keyOf = (table: string, id: string) => (tableCollection(table) === undefined ? toKey(id) : id);

/** A part of a path has no slash, and is never empty. Keys stay in their order: pages go on after the last one. */
const toPathPart = (text: string) => text.replaceAll(".", ".!").replaceAll("/", ".~") || "!";
const toKey = (text: string) => (text === "!" ? "" : text.replaceAll(".~", "/").replaceAll(".!", "."));

/** Functions look for what a request doesn't name: Firestore has no such path. */
export function isPlace(table: string, key = "any"): boolean {
  const collection = tableCollection(table);
  return collection === undefined || [...collection.split("/"), key].every(isValidName);
}

export function readRow(table: string, snapshot: DocumentSnapshot): object | undefined {
  if (!snapshot.exists) return undefined;
  const data = snapshot.data() ?? {};
  if (tableCollection(table) === undefined) return JSON.parse(data.json as string);
  const [createTime, updateTime] = [snapshot.createTime, snapshot.updateTime].map((time) =>
    time ? formatTime(time) : "",
  );
  return { fields: fieldsFromFirestore(data), createTime, updateTime } as StoredDocument;
}

interface WrittenRow {
  table: string;
  key: string;
  before: object | undefined;
  after: object | undefined;
}

/** Writes what changed and nothing else: other fields stay as Firestore has them, to the last bit. Gives how many documents. */
export function writeRow(
  firestore: Firestore,
  transaction: Transaction,
  { table, key, before, after }: WrittenRow,
): number {
  const reference = firestore.collection(collectionPath(table)).doc(documentId(table, key));
  if (!after) {
    transaction.delete(reference);
    return 1;
  }
  const data = toFields(table, after);
  if (!before) {
    transaction.set(reference, fieldsToFirestore(data));
    return 1;
  }
  const old = toFields(table, before);
  const changes = [...new Set([...Object.keys(old), ...Object.keys(data)])]
    .filter((name) => !isDeepStrictEqual(old[name], data[name]))
    .flatMap((name) => {
      const value = data[name];
      return [new FieldPath(name), value ? toFirestore(value) : FieldValue.delete()];
    });
  if (changes.length === 0) return 0;
  const [first, value, ...others] = changes;
  transaction.update(reference, first as FieldPath, value, ...others);
  return 1;
}

function toFields(table: string, row: object): Fields {
  if (tableCollection(table) !== undefined) return (row as StoredDocument).fields;
  const searched = Object.entries(row).filter(
    ([, value]) => SEARCHED.includes(typeof value) && String(value).length < LONGEST,
  );
  return encodeFields({ ...Object.fromEntries(searched), json: JSON.stringify(row) });
}

const SEARCHED = ["string", "number", "boolean"];
/** Firestore's index holds 1500 bytes of a text. */
const LONGEST = 500;
