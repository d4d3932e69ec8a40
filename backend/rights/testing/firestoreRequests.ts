import { PROJECT_ID } from "../../auth/tokens";
import { encodeFields, type PlainRecord } from "../../firestore/values";

const DOCUMENTS = `projects/${PROJECT_ID}/databases/(default)/documents`;

/** A device's request to Firestore, in the protocol that the local backend and Google's emulator share. */
export interface FirestoreRequest {
  verb: "commit" | "batchGet" | "runQuery";
  /** The document that holds the searched collections. The root for all other requests. */
  parent: string;
  body: Record<string, unknown>;
}

const describe = (verb: FirestoreRequest["verb"], body: Record<string, unknown>, place = ""): FirestoreRequest => ({
  verb,
  parent: `${DOCUMENTS}/${place}`.replace(/\/$/, ""),
  body,
});

const describeUpdate = (path: string, record: PlainRecord) => ({
  update: { name: `${DOCUMENTS}/${path}`, fields: encodeFields(record) },
});

export const read = (path: string) => describe("batchGet", { documents: [`${DOCUMENTS}/${path}`] });

export const write = (...records: [path: string, record: PlainRecord][]) =>
  describe("commit", { writes: records.map(([path, record]) => describeUpdate(path, record)) });

export function change(path: string, fields: PlainRecord): FirestoreRequest {
  const updateMask = { fieldPaths: Object.keys(fields) };
  return describe("commit", {
    writes: [{ ...describeUpdate(path, fields), updateMask, currentDocument: { exists: true } }],
  });
}

export const remove = (path: string) => describe("commit", { writes: [{ delete: `${DOCUMENTS}/${path}` }] });

/** Searches for the records of a collection that have these values. */
export function search(place: string, collectionId: string, wanted: PlainRecord): FirestoreRequest {
  const filters = Object.entries(encodeFields(wanted)).map(([fieldPath, value]) => ({
    fieldFilter: { field: { fieldPath }, op: "EQUAL", value },
  }));
  const where = filters.length > 0 ? { compositeFilter: { op: "AND", filters } } : undefined;
  return describe("runQuery", { structuredQuery: { from: [{ collectionId }], where, limit: 2 } }, place);
}
