import type { Caller } from "./auth/tokens";
import type { RowReader } from "./database";
import type { StoredDocument } from "./firestore/documents";

/**
 * Who may read and write what. Functions are not bound by these rules: they check their callers themselves.
 *
 * | where                                           | read                        | write                        |
 * |-------------------------------------------------|-----------------------------|------------------------------|
 * | an account's `users` and `profiles`             | its owner: they hold        | its owner                    |
 * |                                                 | credential hashes           |                              |
 * | everything else of an account                   | its owner, accepted devices | its owner, accepted devices  |
 * | `developer_clients/{uid}`                       | that person                 | that person                  |
 * | `public_catalogs`                               | everybody                   | the store that it belongs to |
 * | `public_catalog_orders`, `public_customer_forms`| the store that they belong  | the store; buyers write them |
 * |                                                 | to                          | through functions            |
 * | `restaurant_operation_signals`                  | whoever is signed in        | functions only               |
 * | files of a published catalog and product photos | everybody                   | the account that uploaded    |
 * | other files                                     | the account that uploaded   | the account that uploaded    |
 */

/** The devices that an owner let in, keyed by `deviceAccessKey`. Only functions write them. */
export const DEVICE_ACCESS_TABLE = "device-access";

export function deviceAccessKey(ownerUid: string, deviceUid: string): string {
  return `${ownerUid}/${deviceUid}`;
}

export interface Visitor {
  caller: Caller | undefined;
  /** Where accepted devices are looked up, anew at each question: access ends when the owner revokes it. */
  reader: RowReader;
}

const ACCOUNT_PATH = /^artifacts\/QUORVI\/accounts\/([^/]+)\/public\/data\/([^/]+)\//;
const OWNER_ONLY_COLLECTIONS = new Set(["users", "profiles"]);
const STORE_INBOXES = new Set(["public_catalog_orders", "public_customer_forms"]);

/** `document` is undefined when there is none at the path. */
export function mayReadDocument(visitor: Visitor, path: string, document: StoredDocument | undefined): boolean {
  const account = ACCOUNT_PATH.exec(path);
  if (account) return mayUseAccountCollection(visitor, account[1] ?? "", account[2] ?? "");
  const [collection = "", id] = path.split("/");
  if (collection === "public_catalogs") return true;
  if (collection === "developer_clients") return id === visitor.caller?.uid;
  if (collection === "restaurant_operation_signals") return visitor.caller !== undefined;
  if (STORE_INBOXES.has(collection)) {
    return document ? actsForAccount(visitor, ownerOf(document)) : visitor.caller !== undefined;
  }
  return false;
}

/** Both states count: nobody takes over another's document, or gives one away. */
export function mayWriteDocument(
  visitor: Visitor,
  path: string,
  before: StoredDocument | undefined,
  after: StoredDocument | undefined,
): boolean {
  const account = ACCOUNT_PATH.exec(path);
  if (account) return mayUseAccountCollection(visitor, account[1] ?? "", account[2] ?? "");
  const [collection = "", id] = path.split("/");
  if (collection === "developer_clients") return id === visitor.caller?.uid;
  if (collection === "public_catalogs" || (STORE_INBOXES.has(collection) && before)) {
    return [before, after].every((state) => !state || actsForAccount(visitor, ownerOf(state)));
  }
  return false;
}

/** Files are written by whoever acts for the account that they belong to. */
export function mayReadFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  return (
    /^(catalog-snapshots|inventoryMedia|storeMedia\/[^/]+\/public)\//.test(path) || actsForAccount(visitor, ownerUid)
  );
}

/** The owner, or a device that the owner accepted. */
export function actsForAccount({ caller, reader }: Visitor, ownerUid: string): boolean {
  if (!caller || !ownerUid) return false;
  return (
    caller.uid === ownerUid || reader.get(DEVICE_ACCESS_TABLE, deviceAccessKey(ownerUid, caller.uid)) !== undefined
  );
}

/** Collections that no function writes for whoever asks. */
export function holdsCredentials(collection: string): boolean {
  return OWNER_ONLY_COLLECTIONS.has(collection);
}

function mayUseAccountCollection(visitor: Visitor, ownerUid: string, collection: string): boolean {
  return holdsCredentials(collection) ? visitor.caller?.uid === ownerUid : actsForAccount(visitor, ownerUid);
}

function ownerOf(document: StoredDocument): string {
  const owner = document.fields.ownerUid;
  return owner && "stringValue" in owner ? owner.stringValue : "";
}
