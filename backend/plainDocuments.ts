import { decodeFields } from "../src/core/backend/documentValues";
import { readProductLists } from "../src/core/rules/productLists";
import type { Draft } from "./draft";
import { ServiceError } from "./errors";
import { mergeFields, replaceField, withoutRemovedFields } from "./fieldChanges";
import {
  collectionTable,
  deleteDocument,
  isValidName,
  readDocument,
  type StoredDocument,
  writeDocument,
} from "./firestore/documents";
import { readFieldPath } from "./firestore/fieldPaths";
import { encodeFields, type Fields, type PlainRecord } from "./firestore/values";
import { mayReadDocument, mayWriteDocument } from "./rights/documentAccess";
import type { Visitor } from "./rights/storeAccess";
import type { Wanted } from "./rowFields";
import type { Page } from "./rowPages";

/**
 * Reads and writes the collections of one place as plain records, inside one change of the database. Either everything
 * that is written here is saved, or nothing.
 *
 * To change a document, prefer `update`: it leaves every other field exactly as it was stored. The value `REMOVE_FIELD`
 * removes a field.
 */
export class PlainDocuments {
  constructor(
    private readonly draft: Draft,
    /** The path before the collections, with its last slash; empty for the root. */
    private readonly place: string,
    /** The visitor whose access rules apply. Without one, the function itself decides what is allowed. */
    private readonly visitor?: Visitor,
  ) {}

  /** The time of the change, as an ISO text. */
  get now(): string {
    return this.draft.now;
  }

  get(collection: string, id: string): PlainRecord | undefined {
    const document = this.read(collection, id);
    return document && readRecord(collection, document);
  }

  /** Finds the records whose fields have all of these values, ordered by their ids. */
  find(collection: string, wanted: Wanted): [id: string, record: PlainRecord][] {
    return this.readAll(collection, this.draft.find(this.table(collection), wanted)).sort(([a], [b]) =>
      a < b ? -1 : 1,
    );
  }

  /** Finds one page of the records that have these values, in the page's order. */
  findPage(collection: string, wanted: Wanted, page: Page): [id: string, record: PlainRecord][] {
    return this.readAll(collection, this.draft.findPage(this.table(collection), wanted, page));
  }

  /**
   * Lists a whole collection. Functions may do so with collections that stay small in any store: `SMALL_COLLECTIONS` in
   * `asInCloud.ts`.
   */
  list(collection: string): [id: string, record: PlainRecord][] {
    return this.readAll(collection, this.draft.find(this.table(collection), {}));
  }

  private readAll(collection: string, documents: [string, StoredDocument][]): [id: string, record: PlainRecord][] {
    return documents
      .filter(([id, document]) => !this.visitor || mayReadDocument(this.visitor, this.path(collection, id), document))
      .map(([id, document]) => [id, readRecord(collection, document)]);
  }

  set(collection: string, id: string, record: PlainRecord): void {
    this.write(collection, id, encodeFields(withoutRemovedFields(record)));
  }

  /** Merges a record into the document, including nested records. Creates the document if there is none. */
  merge(collection: string, id: string, record: PlainRecord): void {
    this.write(collection, id, mergeFields(this.read(collection, id)?.fields ?? {}, record));
  }

  /** Changes single fields of an existing document. "shipping.status" names a field inside another. */
  update(collection: string, id: string, changes: PlainRecord): void {
    const document = this.read(collection, id);
    if (!document) {
      throw new ServiceError("NOT_FOUND", "El registro ya no existe en la nube.", { collection, id });
    }
    let { fields } = document;
    for (const [path, value] of Object.entries(changes)) fields = replaceField(fields, readFieldPath(path), value);
    this.write(collection, id, fields);
  }

  delete(collection: string, id: string): void {
    const path = this.path(collection, id);
    const before = readDocument(this.draft, path);
    if (this.visitor && !mayWriteDocument(this.visitor, path, before, undefined)) throw changeRefused();
    deleteDocument(this.draft, path);
  }

  private read(collection: string, id: string): StoredDocument | undefined {
    const path = this.path(collection, id);
    const document = readDocument(this.draft, path);
    if (this.visitor && !mayReadDocument(this.visitor, path, document)) throw storeAccessRefused();
    return document;
  }

  private write(collection: string, id: string, fields: Fields): void {
    const path = this.path(collection, id);
    const before = readDocument(this.draft, path);
    const after = writeDocument(this.draft, path, fields);
    if (this.visitor && !mayWriteDocument(this.visitor, path, before, after)) throw changeRefused();
  }

  private table(collection: string): string {
    return collectionTable(this.place + checkName(collection));
  }

  private path(collection: string, id: string): string {
    return `${this.place}${checkName(collection)}/${checkName(id)}`;
  }
}

function readRecord(collection: string, { fields }: StoredDocument): PlainRecord {
  const record = decodeFields(fields);
  return collection === "inventory" ? readProductLists(record) : record;
}

export function storeAccessRefused(): ServiceError {
  return new ServiceError("PERMISSION_DENIED", "No tienes acceso a los datos de esta tienda.");
}

export function changeRefused(): ServiceError {
  return new ServiceError("PERMISSION_DENIED", "Tu perfil no tiene permiso para hacer este cambio en la tienda.");
}

/** Returns the path above an account's collections. */
export function accountDataPath(ownerUid: string): string {
  return `artifacts/QUORVI/accounts/${checkName(ownerUid)}/public/data/`;
}

export const accountTable = (ownerUid: string, collection: string): string =>
  collectionTable(accountDataPath(ownerUid) + collection);

/** Refuses names that could lead to another collection than the intended one. */
export function checkName(name: string): string {
  if (!isValidName(name)) throw new ServiceError("INVALID_ARGUMENT", `"${name}" no es un identificador válido.`);
  return name;
}
