import type { Caller } from "./auth/tokens";
import type { RowChange, RowReader } from "./database";
import { readDocument, type StoredDocument } from "./firestore/documents";

/**
 * Who may read and write what. Functions are not bound by these rules: they check their callers themselves.
 *
 * | where                                           | read                        | write                        |
 * |-------------------------------------------------|-----------------------------|------------------------------|
 * | an account's `users` and `profiles`             | its owner: they hold        | its owner                    |
 * |                                                 | credential hashes           |                              |
 * | everything else of an account                   | its owner, accepted devices | its owner, accepted devices  |
 * |                                                 | in their store              | in their store               |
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

export interface DeviceAccess {
  /** The store that let the device in. Without it the device works in all of the account's. */
  storeId?: string;
  /** The document of the profile that was unlocked on it: who deletes the profile puts the device out too. */
  profilePath?: string;
  /** The request that the access comes from. */
  requestId?: string;
}

export function deviceAccessKey(ownerUid: string, deviceUid: string): string {
  return `${ownerUid}/${deviceUid}`;
}

export interface Visitor {
  caller: Caller | undefined;
  /** Where accepted devices are looked up, anew at each question: access ends when the owner revokes it. */
  reader: RowReader;
}

/** The owner's uid, the collection and the id; what lies deeper goes with the document above it. */
const ACCOUNT_PATH = /^artifacts\/QUORVI\/accounts\/([^/]+)\/public\/data\/([^/]+)\/([^/]+)/;
const OWNER_ONLY_COLLECTIONS = new Set(["users", "profiles"]);
const STORE_INBOXES = new Set(["public_catalog_orders", "public_customer_forms"]);

/** `document` is undefined when there is none at the path. */
export function mayReadDocument(visitor: Visitor, path: string, document: StoredDocument | undefined): boolean {
  const account = ACCOUNT_PATH.exec(path);
  if (account) return mayUseAccountDocument(visitor, account, document);
  const [collection = "", id] = path.split("/");
  if (collection === "public_catalogs") return true;
  if (collection === "developer_clients") return id === visitor.caller?.uid;
  if (collection === "restaurant_operation_signals") return visitor.caller !== undefined;
  if (STORE_INBOXES.has(collection)) {
    return document ? actsForStoreOf(visitor, document) : visitor.caller !== undefined;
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
  if (account) return [before, after].every((state) => mayUseAccountDocument(visitor, account, state));
  const [collection = "", id] = path.split("/");
  if (collection === "developer_clients") return id === visitor.caller?.uid;
  if (collection === "public_catalogs" || (STORE_INBOXES.has(collection) && before)) {
    return [before, after].every((state) => !state || actsForStoreOf(visitor, state));
  }
  return false;
}

/** Files are written by whoever acts for the account that they belong to. */
export function mayReadFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  return (
    /^(catalog-snapshots|inventoryMedia|storeMedia\/[^/]+\/public)\//.test(path) || actsForAccount(visitor, ownerUid)
  );
}

/** The owner, or a device that the owner accepted: in the store that is named, if one is. */
export function actsForAccount({ caller, reader }: Visitor, ownerUid: string, storeId = ""): boolean {
  if (!caller || !ownerUid) return false;
  if (caller.uid === ownerUid) return true;
  const access = reader.get<DeviceAccess>(DEVICE_ACCESS_TABLE, deviceAccessKey(ownerUid, caller.uid));
  if (!access || (storeId && access.storeId && access.storeId !== storeId)) return false;
  return !access.profilePath || readDocument(reader, access.profilePath) !== undefined;
}

/** Whether somebody may have lost a right to read: a device was put out or changed its store, or a profile is gone. */
export function endsAccess({ table, before, after }: RowChange): boolean {
  if (table === DEVICE_ACCESS_TABLE && before && after) {
    return (before as DeviceAccess).storeId !== (after as DeviceAccess).storeId;
  }
  return !after && (table === DEVICE_ACCESS_TABLE || table.endsWith("/profiles"));
}

/** Collections that no function writes for whoever asks. */
export function holdsCredentials(collection: string): boolean {
  return OWNER_ONLY_COLLECTIONS.has(collection);
}

function mayUseAccountDocument(
  visitor: Visitor,
  [, ownerUid = "", collection = "", id]: string[],
  document: StoredDocument | undefined,
): boolean {
  if (holdsCredentials(collection)) return visitor.caller?.uid === ownerUid;
  const storeId = collection === "stores" ? id : readField(document, "storeId");
  return actsForAccount(visitor, ownerUid, document && storeId);
}

function actsForStoreOf(visitor: Visitor, document: StoredDocument): boolean {
  return actsForAccount(visitor, readField(document, "ownerUid"), readField(document, "storeId"));
}

function readField(document: StoredDocument | undefined, name: string): string {
  const value = document?.fields[name];
  return value && "stringValue" in value ? value.stringValue : "";
}
