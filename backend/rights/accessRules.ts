import { decodeFields } from "../../src/core/backend/documentValues";
import { isStoreMember } from "../../src/core/rules/storeMembership";
import type { Caller } from "../auth/tokens";
import { type DeviceAccess, findDeviceAccess } from "../deviceAccess/deviceAccess";
import type { Draft, RowReader } from "../draft";
import { deleteDocument, isValidName, readDocument, type StoredDocument, writeDocument } from "../firestore/documents";
import { encodeFields, type PlainRecord } from "../firestore/values";
import { approvesItself, keepsVerdict, showsVerdict } from "./catalogVerdict";
import { changesWords } from "./chatRights";
import { isMaker } from "./makers";
import type { Right, WorkingProfile } from "./profileRights";
import { listChangedFields } from "./recordChange";
import { INBOX_READERS, listNeededRights } from "./recordRights";

/**
 * Who may read and write what. Everything belongs to an account and, nearly always, to one of its stores. It may be
 * used by:
 *
 * - the owner of the account;
 * - the devices that the owner let into that store. A device whose profile works in all stores may use what belongs to
 *   any of them, or to none. A device that was removed, or whose profile no longer exists, may use nothing. What a
 *   device may change also depends on the rights of its profile (`recordRights`).
 *
 * | what                                      | its store                         | exceptions to the rule above   |
 * |-------------------------------------------|-----------------------------------|--------------------------------|
 * | in an account: `users`, `profiles`        | none: they hold credential hashes | the owner alone                |
 * | `stores/{id}`                             | the one with this id              |                                |
 * | all other records                         | in `storeId`; without it, none    |                                |
 * | a restaurant's `orders`                   | in `storeId`                      | only functions write           |
 * | `support_chats`, `internal_chats`         | in `storeId`                      | only functions write what was  |
 * |                                           |                                   | said; the owner may delete it  |
 * | `notification_tokens`                     | in `storeId`                      | the owner alone reads; others  |
 * |                                           |                                   | write only their own entries   |
 * | whatever lies below a record              | that of the record                |                                |
 * | `deletedStores/{store}`, beside these     | the one with this id              | each is asked for by its id;   |
 * |                                           |                                   | only functions write           |
 * | `devices/{uid}`, beside these             | none                              | only functions read and write  |
 * | outside: `public_catalogs`                | in `ownerUid` and `storeId`,      | everybody reads                |
 * |                                           | which full ids end with           |                                |
 * | `public_catalog_orders`,                  | in `ownerUid` and `storeId`       | functions add them, for buyers;|
 * | `public_customer_forms`                   |                                   | on an order, a till only marks |
 * |                                           |                                   | what became of it              |
 * | `restaurant_operation_signals`            | in `ownerUid` and `storeId`       | only functions write           |
 * | `catalog_checkout_sessions`,              | in `ownerUid` and `storeId`       | only functions read and write  |
 * | `restaurant_tables`,                      |                                   |                                |
 * | `restaurant_catering_events`              |                                   |                                |
 * | `developer_clients/{uid}`                 | none                              | that person, Quorvi's people   |
 *
 * Quorvi's own people (`makers`) help accounts without being let in by their owners. Of any store they read its record,
 * its products and sales, and the photos by which its owner proves who they are. They decide whether buyers see its
 * catalog, and publish it again after such a decision. They can change nothing else of the store, and can't read its
 * chats, staff and credentials.
 *
 * When Quorvi's own people have blocked a catalog (`catalogVerdict`), nobody in the store can open it, not even its
 * owner. An anonymous account can't publish a catalog.
 *
 * Nobody changes what belongs to a deleted store: a sale that a till sends days later doesn't bring the store back.
 * Only its owner may still read what is left of it, as with anything in the account.
 *
 * Whoever works in the account may ask for a document that doesn't exist. A query is judged by what it could find: as
 * if it read one document with the fields that it compares by "==". So a device names its store in each query. When a
 * query asks for documents by their ids, each of them is judged as well. If one of them doesn't exist, a device that
 * works in one store gets the whole query refused.
 */

/** The account and the store that something belongs to. `storeId` is empty for what belongs to none of its stores. */
export interface StorePlace {
  ownerUid: string;
  storeId: string;
}

export function toStoreKey({ ownerUid, storeId }: StorePlace): string {
  return `${ownerUid}/${storeId}`;
}

export function isStoreDeleted(reader: RowReader, place: StorePlace): boolean {
  return readDocument(reader, deletedStorePath(place)) !== undefined;
}

export function noteStoreDeleted(draft: Draft, place: StorePlace): void {
  writeDocument(draft, deletedStorePath(place), encodeFields({ deletedAt: draft.now }));
}

/** Opens a deleted store again, once it is restored with all its data. */
export function liftStoreDeletion(draft: Draft, place: StorePlace): void {
  deleteDocument(draft, deletedStorePath(place));
}

/**
 * Matches when the note of a deleted store is asked for by its id. A search, which is judged under `ANY_ID`, never
 * matches.
 */
const DELETED_STORE_PATH = /^artifacts\/QUORVI\/accounts\/([^/]+)\/deletedStores\/(?!\.$)([^/]+)$/s;

function deletedStorePath({ ownerUid, storeId }: StorePlace): string {
  return `artifacts/QUORVI/accounts/${ownerUid}/deletedStores/${storeId}`;
}

export interface Visitor {
  caller: Caller | undefined;
  /**
   * Where accepted devices are looked up. Each question looks again, since access ends as soon as the owner revokes it.
   */
  reader: RowReader;
  /** True when a function writes for the visitor. The function also checks by itself what it writes. */
  asksFunction?: boolean;
}

/**
 * Returns whether somebody may use what belongs to a store and has all of the given rights. All other checks of access
 * to a store end here.
 */
export function actsForStore(visitor: Visitor, place: StorePlace, rights: readonly Right[] = []): boolean {
  return worksInStore(visitor, place, rights) && !isStoreDeleted(visitor.reader, place);
}

/** The same for a store that may be gone. */
function worksInStore(visitor: Visitor, place: StorePlace, rights: readonly Right[] = []): boolean {
  const access = findAccess(visitor, place.ownerUid);
  if (!access || (access.storeId && access.storeId !== place.storeId)) return false;
  if (access === OWNER || (access.storeId && rights.length === 0)) return true;
  const profile: PlainRecord & WorkingProfile = {
    ...decodeFields(readProfile(visitor.reader, place.ownerUid, access.profileId)?.fields),
    id: access.profileId,
  };
  // A device with access to all stores loses it as soon as its profile does, even if nobody updated the device's
  // access.
  const worksThere = access.storeId || profile.storeId === place.storeId || isStoreMember(profile);
  return Boolean(worksThere) && rights.every((isHeldBy) => isHeldBy(profile));
}

/** Returns whether somebody works in any of the account's stores. This alone opens nothing inside them. */
export function worksInAccount(visitor: Visitor, ownerUid: string): boolean {
  return findAccess(visitor, ownerUid) !== undefined;
}

/** The owner's access: to all stores, and without a profile that could lack a right. */
const OWNER: Pick<DeviceAccess, "profileId" | "storeId"> = { profileId: "", storeId: null };

function findAccess({ caller, reader }: Visitor, ownerUid: string): typeof OWNER | undefined {
  if (!caller || !ownerUid) return undefined;
  if (caller.uid === ownerUid) return OWNER;
  const access = findDeviceAccess(reader, ownerUid, caller.uid);
  return access && readProfile(reader, ownerUid, access.profileId) ? access : undefined;
}

const readProfile = (reader: RowReader, ownerUid: string, id: string): StoredDocument | undefined =>
  readDocument(reader, `artifacts/QUORVI/accounts/${ownerUid}/public/data/profiles/${id}`);

/**
 * Returns the profile that is open on a device, or undefined when the device doesn't work in the store any more. It is
 * empty for the owner's own devices, which report their open profile themselves.
 */
export function findProfileAtWork(reader: RowReader, place: StorePlace, deviceUid: string): string | undefined {
  const visitor: Visitor = { caller: { uid: deviceUid, provider: "anonymous" }, reader };
  if (!actsForStore(visitor, place)) return undefined;
  return findAccess(visitor, place.ownerUid)?.profileId;
}

/** The part of a document that the rules look at. */
type Content = Pick<StoredDocument, "fields">;

/** `document` is undefined when there is none at the path. */
export function mayReadDocument(visitor: Visitor, path: string, document: Content | undefined): boolean {
  const [, ownerUid, storeId] = DELETED_STORE_PATH.exec(path) ?? [];
  if (ownerUid && storeId) return worksInStore(visitor, { ownerUid, storeId });
  const record = findRecord(visitor, path, document);
  if (record.ownerUid && visitor.caller?.uid === record.ownerUid) return true;
  if (isForMakers(record) && isMaker(visitor.caller)) return true;
  if (record.collection === DEVICES_TO_NOTIFY) return false;
  if (record.ownerUid) return mayUseAccountRecord(visitor, record);
  if (record.collection === "public_catalogs") return true;
  if (record.collection === "developer_clients") return record.id === visitor.caller?.uid;
  if (!STORE_INBOXES.has(record.collection) && record.collection !== "restaurant_operation_signals") return false;
  return record.content ? actsForStore(visitor, readPlace(record.content)) : visitor.caller !== undefined;
}

/**
 * Returns whether the caller owns the account but signed in anonymously. Nobody answers for such an account, and
 * anybody can get another one at once. Its owner may set up a store and try everything there, but may neither publish
 * anything nor let in devices, which could publish in the owner's place.
 */
export function isNamelessOwner(caller: Caller | undefined, ownerUid: string): boolean {
  return caller?.uid === ownerUid && caller.provider === "anonymous";
}

/**
 * Stands for the id when a search is judged, since a search finds documents with any id. No real document has this id.
 */
const ANY_ID = ".";

/**
 * Judges a search by what it could find, not by what it finds: otherwise its answers would reveal what other stores
 * have.
 */
export function maySearch(visitor: Visitor, collection: string, demanded: Content): boolean {
  if (!mayReadDocument(visitor, `${collection}/${ANY_ID}`, demanded)) return false;
  const right = INBOX_READERS[collection];
  return !right || actsForStore(visitor, readPlace(demanded), [right]);
}

const isForMakers = ({ ownerUid, collection, isAbove }: GuardedRecord): boolean =>
  !isAbove && (ownerUid ? ["stores", "inventory", "sales"] : ["developer_clients"]).includes(collection);

/**
 * The fields of a store's record that Quorvi's own people may change: their decision about its catalog, and what a
 * publication writes there.
 */
const MAKERS_FIELDS = [
  ...["catalogVerificationStatus", "catalogVerificationDecisionMessage", "catalogIdentityRequired"],
  ...["catalogVerificationReviewedAt", "catalogVerificationReviewedBy"],
  ...["catalogEnabled", "catalogAccessBlocked", "catalogStatus", "catalogSlugTaken", "publicSlug"],
  ...["catalogPublishedAt", "catalogPublishedSignature", "updatedAt"],
];

/** Quorvi's own people may add and change documents, but not delete any. */
function mayMakerWrite(visitor: Visitor, old: GuardedRecord, changed: GuardedRecord): boolean {
  const { ownerUid, collection, id, isAbove } = old;
  if (isAbove || !changed.content || !isMaker(visitor.caller)) return false;
  if (ownerUid) {
    const fields = listChangedFields(old.content?.fields, changed.content.fields);
    const isDecision = collection === "stores" && old.content && fields.every((name) => MAKERS_FIELDS.includes(name));
    return Boolean(isDecision) && !isStoreDeleted(visitor.reader, { ownerUid, storeId: id });
  }
  if (collection !== "public_catalogs") return collection === "developer_clients";
  const place = readPlace(changed.content);
  const isSame = !old.content || toStoreKey(readPlace(old.content)) === toStoreKey(place);
  if (!isSame || !mayBearName(id, place)) return false;
  return !isStoreDeleted(visitor.reader, place) && leavesVerdict(visitor, old, changed);
}

/** Checks the document before and after the change, so that nobody takes over another's document or gives one away. */
export function mayWriteDocument(
  visitor: Visitor,
  path: string,
  before: Content | undefined,
  after: Content | undefined,
): boolean {
  const [old, changed] = [findRecord(visitor, path, before), findRecord(visitor, path, after)];
  if (mayMakerWrite(visitor, old, changed)) return true;
  // Writing below a record needs the same rights as deleting the record.
  const left = old.isAbove ? undefined : changed.content?.fields;
  const rights = listNeededRights(old.collection, old.content?.fields, left, {
    id: old.id,
    isDirect: !visitor.asksFunction,
    // The id may come with the change. An invalid one could lead below another record, where anybody may write.
    read: (collection, id) =>
      isValidName(id)
        ? readDocument(
            visitor.reader,
            path.replace(RECORD_NAME, () => `${collection}/${id}`),
          )
        : undefined,
  });
  if (old.ownerUid && !before && hasMistakableId(visitor, old)) return false;
  if (old.collection === DEVICES_TO_NOTIFY && !speaksForItself(visitor, changed)) return false;
  if (!old.isAbove && !leavesVerdict(visitor, old, changed)) return false;
  if (old.ownerUid && old.collection === "orders" && [old, changed].some(isOfKitchen)) return false;
  if (old.ownerUid && changesChat(old, changed)) return false;
  if (old.ownerUid) return [old, changed].every((record) => mayUseAccountRecord(visitor, record, rights));
  if (old.collection === "developer_clients") {
    return old.id === visitor.caller?.uid && namesItself(visitor, old.content, changed.content);
  }
  if (old.collection === "public_catalogs" && changed.content) {
    const place = readPlace(changed.content);
    if (isNamelessOwner(visitor.caller, place.ownerUid) || !mayBearName(old.id, place)) return false;
  }
  if (old.collection !== "public_catalogs" && !(STORE_INBOXES.has(old.collection) && old.content)) return false;
  if (old.collection === "public_catalog_orders" && !setsTillMarks(old.content, changed.content)) return false;
  return [old, changed].every(({ content }) => !content || actsForStore(visitor, readPlace(content), rights));
}

/**
 * Returns whether a colleague's record could be mistaken for the one that somebody adds. Devices read ids without the blanks
 * around them, so "cake " would take the money of the order "cake".
 */
const hasMistakableId = ({ caller }: Visitor, { ownerUid, id }: GuardedRecord): boolean =>
  id !== id.trim() && caller?.uid !== ownerUid;

/** Returns whether a change touches what was said in a chat, which not even the owner's devices write themselves. */
function changesChat(old: GuardedRecord, { collection, id, isAbove, content }: GuardedRecord): boolean {
  if (isAbove || !content) return false;
  return changesWords(
    collection,
    readField(content, "storeId") === id,
    listChangedFields(old.content?.fields, content.fields),
  );
}

/**
 * Returns whether a store's catalog can have this id. The full ones end with the account and the store, which everybody
 * can read there: nobody else may take them before that store publishes. The short ones are for whoever comes first.
 */
const mayBearName = (id: string, { ownerUid, storeId }: StorePlace): boolean =>
  !id.includes("_") || `-${id}`.endsWith(`-${ownerUid}_${storeId}`);

/** The addresses in a person's entry in the directory, by which Quorvi's own people find and name them. */
const ADDRESSES = ["email", "ownerEmail", "adminEmail"];

/** Returns whether the addresses that a person writes into their entry are the one of their session. */
function namesItself({ caller }: Visitor, before: Content | undefined, after: Content | undefined): boolean {
  const changed = listChangedFields(before?.fields, after?.fields).filter((name) => ADDRESSES.includes(name));
  const own: unknown[] = [undefined, "", caller?.email];
  const written = decodeFields(after?.fields);
  return changed.every((name) => own.includes(written[name]));
}

/**
 * Returns whether this is an order of a restaurant's kitchen, which only functions write. Even the owner's own device
 * could otherwise bring back yesterday's state of the order.
 */
const isOfKitchen = ({ content }: GuardedRecord): boolean => {
  const mark = content?.fields.restaurantMode;
  return mark !== undefined && "booleanValue" in mark && mark.booleanValue;
};

/**
 * Returns whether a change respects what Quorvi's own people decided: a store can't open its blocked catalog to buyers.
 */
function leavesVerdict({ reader }: Visitor, old: GuardedRecord, changed: GuardedRecord): boolean {
  if (!(old.ownerUid ? ["stores"] : ["developer_clients", "public_catalogs"]).includes(old.collection)) return true;
  const [before, after] = [old, changed].map(({ content }) => content && decodeFields(content.fields));
  if (old.ownerUid) return keepsVerdict(before, after);
  if (old.collection === "developer_clients") return !approvesItself(before, after);
  const [storeBefore, storeAfter] = [old, changed].map(
    ({ content }) => content && findStoreRecord(reader, readPlace(content)),
  );
  return showsVerdict(
    before && { catalog: before, store: storeBefore },
    after && { catalog: after, store: storeAfter },
  );
}

export function findStoreRecord(reader: RowReader, { ownerUid, storeId }: StorePlace): PlainRecord | undefined {
  const record = readDocument(reader, `artifacts/QUORVI/accounts/${ownerUid}/public/data/stores/${storeId}`);
  return record && decodeFields(record.fields);
}

const OWNER_ONLY_COLLECTIONS = new Set(["users", "profiles"]);

const STORE_INBOXES = new Set(["public_catalog_orders", "public_customer_forms"]);

/**
 * The fields of a buyer's order that a till may change. Only functions change the others, which hold what the buyer
 * sent and the goods reserved for them.
 */
const TILL_MARKS = [
  ...["status", "orderStatus", "updatedAt", "loadedAt", "loadedBy", "savedCartId"],
  ...["processedAt", "processedBy", "orderNumber", "quorviSaleId", "quorviOrderId", "linkedCustomerId"],
  ...["cancelledAt", "cancelledByStore", "cancellationReason"],
];

/**
 * Returns whether a till may make this change to a buyer's order. One that still holds goods can't be deleted, since
 * nobody could then sell those goods or return them to stock.
 */
function setsTillMarks(before: Content | undefined, after: Content | undefined): boolean {
  if (!after) return !before || readField(before, "inventoryReservationState") !== "reserved";
  return listChangedFields(before?.fields, after.fields).every((name) => TILL_MARKS.includes(name));
}

/** Holds how each device is reached by push messages. Only functions send them. */
const DEVICES_TO_NOTIFY = "notification_tokens";

/**
 * Returns whether the caller may write the entry by which a device gets notices. The owner may write any, and everybody
 * else only one that names themselves.
 */
function speaksForItself({ caller }: Visitor, { ownerUid, content }: GuardedRecord): boolean {
  return caller?.uid === ownerUid || (content !== undefined && readField(content, "userId") === caller?.uid);
}

/** Returns whether a collection holds credentials. No function writes such a collection on a caller's behalf. */
export function holdsCredentials(collection: string): boolean {
  return OWNER_ONLY_COLLECTIONS.has(collection);
}

/** The record that decides who may use a path: the document itself, or the record that the document lies below. */
interface GuardedRecord {
  /** Empty for collections outside of any account. */
  ownerUid: string;
  collection: string;
  id: string;
  content: Content | undefined;
  /** True when the path leads to something below the record. */
  isAbove: boolean;
}

/** The collection and the id, at the end of a record's path. */
const RECORD_NAME = /[^/]+\/[^/]+$/s;

const RECORD_PATH = /^(?:artifacts\/QUORVI\/accounts\/([^/]+)\/public\/data\/)?([^/]+)\/([^/]+)(\/.+)?$/s;

function findRecord({ reader }: Visitor, path: string, content: Content | undefined): GuardedRecord {
  const [, ownerUid = "", collection = "", id = "", below] = RECORD_PATH.exec(path) ?? [];
  if (!below) return { ownerUid, collection, id, content, isAbove: false };
  // Below a record that doesn't exist, nothing belongs to anybody.
  const record = readDocument(reader, path.slice(0, -below.length)) ?? { fields: {} };
  return { ownerUid, collection, id, content: record, isAbove: true };
}

function mayUseAccountRecord(visitor: Visitor, record: GuardedRecord, rights: readonly Right[] = []): boolean {
  const { ownerUid, collection, content } = record;
  if (holdsCredentials(collection)) return visitor.caller?.uid === ownerUid;
  if (!content) return worksInAccount(visitor, ownerUid);
  return actsForStore(visitor, placeOfRecord(record, content), rights);
}

function placeOfRecord({ ownerUid, collection, id }: GuardedRecord, content: Content): StorePlace {
  if (!ownerUid) return readPlace(content);
  // In `users`, `storeId` is the store that opens first for the person, not one that the record belongs to.
  if (collection === "users") return { ownerUid, storeId: "" };
  return { ownerUid, storeId: collection === "stores" ? id : readField(content, "storeId") };
}

/**
 * Returns the account and the store that a stored document belongs to. `ownerUid` is empty when it belongs to no
 * account.
 */
export function findDocumentPlace(reader: RowReader, path: string, document: Content): StorePlace {
  const record = findRecord({ caller: undefined, reader }, path, document);
  return record.content ? placeOfRecord(record, record.content) : { ownerUid: "", storeId: "" };
}

export function readPlace(content: Content): StorePlace {
  return { ownerUid: readField(content, "ownerUid"), storeId: readField(content, "storeId") };
}

function readField({ fields }: Content, name: string): string {
  const value = fields[name];
  return value && "stringValue" in value ? value.stringValue : "";
}
