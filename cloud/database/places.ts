import { isDeepStrictEqual } from "node:util";
import { deflateRawSync, inflateRawSync } from "node:zlib";
import {
  type DocumentSnapshot,
  FieldPath,
  FieldValue,
  type Firestore,
  type Timestamp,
  type Transaction,
} from "firebase-admin/firestore";
import { sizeOfDocument } from "../../backend/firestore/documentSize";
import { isValidName, type StoredDocument, tableCollection } from "../../backend/firestore/documents";
import { requireStorable } from "../../backend/firestore/storableDocuments";
import { encodeFields, type Fields } from "../../backend/firestore/values";
import { checkName } from "../../backend/plainDocuments";
import { FUNCTION_ROWS } from "../../backend/rowFields";
import { fieldsFromFirestore, fieldsToFirestore, formatTime, toFirestore } from "./values";

/**
 * Returns where a table's rows are. Documents are in their own collections. All other rows, which only functions read,
 * are under `server/`: as the text that the local backend has on its disk, with their plain members beside it for
 * searches.
 */
export const collectionPath = (table: string): string =>
  tableCollection(table) ?? `server/${toPathPart(table)}/${FUNCTION_ROWS}`;

export const documentId = (table: string, key: string) =>
  tableCollection(table) === undefined ? toPathPart(key) : key;
export const keyOf = (table: string, id: string) => (tableCollection(table) === undefined ? toKey(id) : id);

/**
 * Turns a text into a part of a path, which has no slash and is never empty. Keys stay in their order, since pages
 * continue after the last one.
 */
const toPathPart = (text: string) => text.replaceAll(".", ".!").replaceAll("/", ".~") || "!";
const toKey = (text: string) => (text === "!" ? "" : text.replaceAll(".~", "/").replaceAll(".!", "."));

/**
 * Returns false for names that Firestore refuses, where it can't have anything. Functions look for whatever a request
 * names.
 */
export function isPlace(table: string, key = "any"): boolean {
  const collection = tableCollection(table)?.split("/") ?? [];
  return [...collection, documentId(table, key)].every(isValidName);
}

export function readRow(table: string, snapshot: DocumentSnapshot): object | undefined {
  if (!snapshot.exists) return undefined;
  const data = snapshot.data() ?? {};
  if (tableCollection(table) === undefined) return JSON.parse(data.json ?? inflateRawSync(data.packed).toString());
  const [createTime, updateTime] = [snapshot.createTime, snapshot.updateTime].map((time) =>
    time ? formatTime(time) : "",
  );
  return { fields: fieldsFromFirestore(data), createTime, updateTime } as StoredDocument;
}

interface ChangedRow {
  table: string;
  key: string;
  before: object | undefined;
  after: object | undefined;
  /**
   * The version that the row must still have when it is written. Given only if the transaction doesn't lock the row.
   */
  version: Version | undefined;
}

/** When a row was last written. */
export type Version = Timestamp | "missing";

export interface PlannedWrite {
  bytes: number;
  run(transaction: Transaction): void;
}

/**
 * Plans to write what has changed and nothing else, so that other fields stay exactly as Firestore has them. Returns
 * undefined if nothing has changed.
 */
export function planWrite(
  firestore: Firestore,
  { table, key, before, after, version }: ChangedRow,
): PlannedWrite | undefined {
  const reference = firestore.collection(collectionPath(table)).doc(checkName(documentId(table, key)));
  const { path } = reference;
  const condition = version === undefined || version === "missing" ? {} : { lastUpdateTime: version };
  if (!after) {
    if (version === "missing") return undefined;
    return { bytes: sizeOfDocument(path, {}), run: (transaction) => transaction.delete(reference, condition) };
  }
  const data = toFields(table, after);
  requireStorable(path, data);
  if (!before) {
    const run = (transaction: Transaction) =>
      version === "missing"
        ? transaction.create(reference, fieldsToFirestore(data))
        : transaction.set(reference, fieldsToFirestore(data));
    return { bytes: sizeOfDocument(path, data), run };
  }
  const old = toFields(table, before);
  const changed = [...new Set([...Object.keys(old), ...Object.keys(data)])].filter(
    (name) => !isDeepStrictEqual(old[name], data[name]),
  );
  if (changed.length === 0) return undefined;
  const [first, value, ...others] = changed.flatMap((name) => {
    const field = data[name];
    return [new FieldPath(name), field ? toFirestore(field) : FieldValue.delete()];
  });
  const sent = Object.fromEntries(changed.map((name) => [name, data[name] ?? { nullValue: null }]));
  return {
    bytes: sizeOfDocument(path, sent),
    run: (transaction) => transaction.update(reference, first as FieldPath, value, ...others, condition),
  };
}

function toFields(table: string, row: object): Fields {
  if (tableCollection(table) !== undefined) return (row as StoredDocument).fields;
  const { until, ...members } = row as Record<string, unknown>;
  const searched = Object.entries(members).filter(
    ([name, value]) => FIELD.test(name) && SEARCHED.includes(typeof value) && String(value).length < LONGEST,
  );
  const json = JSON.stringify(row);
  return {
    ...encodeFields(Object.fromEntries(searched)),
    // Firestore deletes the row some time after this.
    ...(typeof until === "string" && { until: { timestampValue: until } }),
    ...(json.length < LARGE
      ? { json: { stringValue: json } }
      : { packed: { bytesValue: deflateRawSync(json).toString("base64") } }),
  };
}

const SEARCHED = ["string", "number", "boolean"];
/**
 * The names of members that can be searched. Some rows have members named after a product or a day, and nobody searches
 * by those.
 */
const FIELD = /^(?!json$)[a-z]\w*$/i;
/** The length from which texts can't be searched. Firestore's index holds 1500 bytes of a text. */
const LONGEST = 500;
/**
 * The length from which rows are compressed. A document holds 1 MiB, and what a deleted account leaves takes more room
 * in this form than it did before.
 */
const LARGE = 300_000;
