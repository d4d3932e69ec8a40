import { decodeFields } from "../src/core/backend/documentValues";
import { isStoreMember } from "../src/core/rules/storeMembership";
import { premiumAssetExtensions, premiumAssetRules } from "../src/online-store/builder/images/assetRules";
import { invoiceReaderLimits } from "../src/suppliers/invoiceReader/limits";
import type { Caller } from "./auth/tokens";
import { approvesItself, keepsVerdict, showsVerdict } from "./catalogVerdict";
import { type DeviceAccess, findDeviceAccess } from "./deviceAccess/deviceAccess";
import type { Draft, RowReader } from "./draft";
import { deleteDocument, isValidName, readDocument, type StoredDocument, writeDocument } from "./firestore/documents";
import { encodeFields, type PlainRecord } from "./firestore/values";
import { isMaker } from "./makers";
import {
  findFileRight,
  INBOX_READERS,
  listChangedFields,
  listNeededRights,
  listReadingRights,
  type Right,
  type WorkingProfile,
} from "./profileRights";

/**
 * Who may read and write what. A thing belongs to an account and, nearly always, to one of its stores. Who may use it:
 *
 * - the owner of the account;
 * - the devices that the owner let into that store. Those whose profile works in all stores may use what belongs to any
 *   of them, or to none. A device that was put out, or whose profile is gone, may use nothing. What it may change there
 *   also depends on the rights of that profile (`profileRights`).
 *
 * | what                                      | its store                         | otherwise than above           |
 * |-------------------------------------------|-----------------------------------|--------------------------------|
 * | in an account: `users`, `profiles`        | none: they hold credential hashes | the owner alone                |
 * | `stores/{id}`                             | that of the id                    |                                |
 * | all other records                         | in `storeId`; without it, none    |                                |
 * | a restaurant's `orders`                   | in `storeId`                      | only functions write           |
 * | `notification_tokens`                     | in `storeId`                      | the owner alone reads; others  |
 * |                                           |                                   | write what names them          |
 * | whatever lies below a record              | that of the record                |                                |
 * | `deletedStores/{store}`, beside these     | none                              | the owner alone asks for one;  |
 * |                                           |                                   | only functions write           |
 * | `devices/{uid}`, beside these             | none                              | only functions read and write  |
 * | outside: `public_catalogs`                | in `ownerUid` and `storeId`       | everybody reads                |
 * | `public_catalog_orders`,                  | in `ownerUid` and `storeId`       | functions add them, for buyers;|
 * | `public_customer_forms`                   |                                   | on an order, a till only marks |
 * |                                           |                                   | what became of it              |
 * | `restaurant_operation_signals`            | in `ownerUid` and `storeId`       | only functions write           |
 * | `catalog_checkout_sessions`,              | in `ownerUid` and `storeId`       | only functions read and write  |
 * | `restaurant_tables`,                      |                                   |                                |
 * | `restaurant_catering_events`              |                                   |                                |
 * | `developer_clients/{uid}`                 | none                              | that person and Quorvi's own   |
 * | files: `inventoryMedia/{store}/…`         | in the path                       | everybody reads                |
 * | `storeMedia/{store}/…`                    | in the path                       | everybody reads `public/…`,    |
 * |                                           |                                   | who keeps the catalog the rest |
 * | `premiumStores/{store}/…`                 | in the path                       | everybody reads                |
 * | `supplierInvoices/{store}/…`              | in the path                       |                                |
 * | `invoiceScannerSources/{owner}/{store}/…` | in the path                       |                                |
 * | `catalog-snapshots/{id}/…`                | that of `public_catalogs/{id}`    | everybody reads                |
 * | any other file                            | none                              | nobody adds one                |
 *
 * A file whose path names no account belongs to the one in its metadata `ownerUid`, for good, and that account must have the
 * store: without the name nobody adds it. One that is there already is replaced only by who may use it. No address opens a
 * private file by itself: it would go on doing so for a device that was put out.
 *
 * Quorvi's own people (`makers`) help accounts into which nobody let them. Of any store they read its record, its products and
 * sales, and the photos by which its owner proves who they are. They decide whether buyers see its catalog, and publish it anew for
 * that: nothing else of the store changes by them, and chats, staff and credentials stay closed.
 *
 * Nobody of a store, its owner included, opens a catalog that Quorvi's own people have blocked (`catalogVerdict`). An account
 * without a name publishes none, and adds no file that everybody reads.
 *
 * Nobody changes what belongs to a deleted store: a sale that a till brings days later doesn't begin it anew. Only its owner
 * may still ask for what is left of it, as for anything in the account.
 *
 * Whoever works in the account may ask for a document that isn't there. A query is judged by what it could find, as one
 * document with the fields that it compares by "==": a device names its store in each. Where it asks for documents by their
 * names, each of them is judged as well, and one that isn't there has the whole query refused to a device of one store.
 */

/** Whose a thing is. What belongs to no store of the account has an empty `storeId`. */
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

/** It has come back with all that it had. */
export function liftStoreDeletion(draft: Draft, place: StorePlace): void {
  deleteDocument(draft, deletedStorePath(place));
}

/** It is asked for by its name: no search finds one. */
const DELETED_STORE_PATH = /^artifacts\/QUORVI\/accounts\/([^/]+)\/deletedStores\/(?!\.$)[^/]+$/s;

function deletedStorePath({ ownerUid, storeId }: StorePlace): string {
  return `artifacts/QUORVI/accounts/${ownerUid}/deletedStores/${storeId}`;
}

export interface Visitor {
  caller: Caller | undefined;
  /** Where accepted devices are looked up, anew at each question: access ends when the owner revokes it. */
  reader: RowReader;
  /** A function writes for them, and judges what it writes as well. */
  asksFunction?: boolean;
}

/** Whether somebody may use what belongs to a store, in a way that takes these rights. All other questions end here. */
export function actsForStore(visitor: Visitor, place: StorePlace, rights: readonly Right[] = []): boolean {
  const access = findAccess(visitor, place.ownerUid);
  if (!access || (access.storeId && access.storeId !== place.storeId)) return false;
  if (isStoreDeleted(visitor.reader, place)) return false;
  if (access === OWNER || (access.storeId && rights.length === 0)) return true;
  const profile: PlainRecord & WorkingProfile = {
    ...decodeFields(readProfile(visitor.reader, place.ownerUid, access.profileId)?.fields),
    id: access.profileId,
  };
  // Access to all stores ends with the profile's right to it, whoever forgot to say so.
  const worksThere = access.storeId || profile.storeId === place.storeId || isStoreMember(profile);
  return Boolean(worksThere) && rights.every((isHeldBy) => isHeldBy(profile));
}

/** Whether somebody works in one of the account's stores at all. It opens nothing that is in them. */
export function worksInAccount(visitor: Visitor, ownerUid: string): boolean {
  return findAccess(visitor, ownerUid) !== undefined;
}

/** Works in all stores, and under no profile that could lack a right. */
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
 * The profile that is open on a device that still works in the store: the owner's own devices say themselves which it is, and
 * give an empty one here.
 */
export function findProfileAtWork(reader: RowReader, place: StorePlace, deviceUid: string): string | undefined {
  const visitor: Visitor = { caller: { uid: deviceUid, provider: "anonymous" }, reader };
  if (!actsForStore(visitor, place)) return undefined;
  return findAccess(visitor, place.ownerUid)?.profileId;
}

/** What the rules ask of a document. */
type Content = Pick<StoredDocument, "fields">;

/** `document` is undefined when there is none at the path. */
export function mayReadDocument(visitor: Visitor, path: string, document: Content | undefined): boolean {
  const record = findRecord(visitor, path, document);
  const owner = DELETED_STORE_PATH.exec(path)?.[1] ?? record.ownerUid;
  if (owner && visitor.caller?.uid === owner) return true;
  if (isForMakers(record) && isMaker(visitor.caller)) return true;
  if (record.collection === DEVICES_TO_NOTIFY) return false;
  if (record.ownerUid) return mayUseAccountRecord(visitor, record);
  if (record.collection === "public_catalogs") return true;
  if (record.collection === "developer_clients") return record.id === visitor.caller?.uid;
  if (!STORE_INBOXES.has(record.collection) && record.collection !== "restaurant_operation_signals") return false;
  return record.content ? actsForStore(visitor, readPlace(record.content)) : visitor.caller !== undefined;
}

/**
 * Nobody answers for an account without a name, and whoever wants another has it at once. It may found a store and try everything
 * there, but shows nothing to everybody, and lets no device in, which could do so in its place.
 */
export function isNamelessOwner(caller: Caller | undefined, ownerUid: string): boolean {
  return caller?.uid === ownerUid && caller.provider === "anonymous";
}

/** No document has this name: a search finds those of any name. */
const ANY_ID = ".";

/** A search is judged by what it could find, whatever it finds: else its answers would tell what stands elsewhere. */
export function maySearch(visitor: Visitor, collection: string, demanded: Content): boolean {
  if (!mayReadDocument(visitor, `${collection}/${ANY_ID}`, demanded)) return false;
  const right = INBOX_READERS[collection];
  return !right || actsForStore(visitor, readPlace(demanded), [right]);
}

const isForMakers = ({ ownerUid, collection, isAbove }: GuardedRecord): boolean =>
  !isAbove && (ownerUid ? ["stores", "inventory", "sales"] : ["developer_clients"]).includes(collection);

/** What the makers decide of a store's catalog, and what a publication notes on its record. */
const MAKERS_FIELDS = [
  ...["catalogVerificationStatus", "catalogVerificationDecisionMessage", "catalogIdentityRequired"],
  ...["catalogVerificationReviewedAt", "catalogVerificationReviewedBy"],
  ...["catalogEnabled", "catalogAccessBlocked", "catalogStatus", "catalogSlugTaken", "publicSlug"],
  ...["catalogPublishedAt", "catalogPublishedSignature", "updatedAt"],
];

/** They add and change, and delete nothing. */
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
  return isSame && !isStoreDeleted(visitor.reader, place) && leavesVerdict(visitor, old, changed);
}

/** Both states count: nobody takes over another's document, or gives one away. */
export function mayWriteDocument(
  visitor: Visitor,
  path: string,
  before: Content | undefined,
  after: Content | undefined,
): boolean {
  const [old, changed] = [findRecord(visitor, path, before), findRecord(visitor, path, after)];
  if (mayMakerWrite(visitor, old, changed)) return true;
  // To write below a record takes as much as to delete it.
  const left = old.isAbove ? undefined : changed.content?.fields;
  const rights = listNeededRights(old.collection, old.content?.fields, left, {
    id: old.id,
    isDirect: !visitor.asksFunction,
    // An id that comes with the change could lead below another record, where anybody may write.
    read: (collection, id) =>
      isValidName(id)
        ? readDocument(
            visitor.reader,
            path.replace(RECORD_NAME, () => `${collection}/${id}`),
          )
        : undefined,
  });
  if (old.collection === DEVICES_TO_NOTIFY && !speaksForItself(visitor, changed)) return false;
  if (!old.isAbove && !leavesVerdict(visitor, old, changed)) return false;
  if (old.ownerUid && old.collection === "orders" && [old, changed].some(isOfKitchen)) return false;
  if (old.ownerUid) return [old, changed].every((record) => mayUseAccountRecord(visitor, record, rights));
  if (old.collection === "developer_clients") return old.id === visitor.caller?.uid;
  if (old.collection === "public_catalogs" && changed.content) {
    if (isNamelessOwner(visitor.caller, readPlace(changed.content).ownerUid)) return false;
  }
  if (old.collection !== "public_catalogs" && !(STORE_INBOXES.has(old.collection) && old.content)) return false;
  if (old.collection === "public_catalog_orders" && !setsTillMarks(old.content, changed.content)) return false;
  return [old, changed].every(({ content }) => !content || actsForStore(visitor, readPlace(content), rights));
}

/** One of the owner's own devices may come back with yesterday's order as well. */
const isOfKitchen = ({ content }: GuardedRecord): boolean => {
  const mark = content?.fields.restaurantMode;
  return mark !== undefined && "booleanValue" in mark && mark.booleanValue;
};

/** Whether buyers see a catalog isn't for its store alone to say. */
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

function findStoreRecord(reader: RowReader, { ownerUid, storeId }: StorePlace): PlainRecord | undefined {
  const record = readDocument(reader, `artifacts/QUORVI/accounts/${ownerUid}/public/data/stores/${storeId}`);
  return record && decodeFields(record.fields);
}

const OWNER_ONLY_COLLECTIONS = new Set(["users", "profiles"]);
const STORE_INBOXES = new Set(["public_catalog_orders", "public_customer_forms"]);

/** What tills note on a buyer's order. The rest is the buyer's, and the goods that are held for them: functions alone change it. */
const TILL_MARKS = [
  ...["status", "orderStatus", "updatedAt", "loadedAt", "loadedBy", "savedCartId"],
  ...["processedAt", "processedBy", "orderNumber", "quorviSaleId", "quorviOrderId", "linkedCustomerId"],
  ...["cancelledAt", "cancelledByStore", "cancellationReason"],
];

/** Deleted while it holds goods, it would take them along: nobody could sell them, or give them back. */
function setsTillMarks(before: Content | undefined, after: Content | undefined): boolean {
  if (!after) return !before || readField(before, "inventoryReservationState") !== "reserved";
  return listChangedFields(before?.fields, after.fields).every((name) => TILL_MARKS.includes(name));
}

/** How each device is reached. Only functions send anything there. */
const DEVICES_TO_NOTIFY = "notification_tokens";

/** Under whose name notices come, and who may stop them: a device speaks for itself. */
function speaksForItself({ caller }: Visitor, { ownerUid, content }: GuardedRecord): boolean {
  return caller?.uid === ownerUid || (content !== undefined && readField(content, "userId") === caller?.uid);
}

/** Collections that no function writes for whoever asks. */
export function holdsCredentials(collection: string): boolean {
  return OWNER_ONLY_COLLECTIONS.has(collection);
}

/** What a path is judged by: the document itself, or the record that it lies below. */
interface GuardedRecord {
  /** Empty for the collections outside of any account. */
  ownerUid: string;
  collection: string;
  id: string;
  content: Content | undefined;
  /** The path leads to something below the record. */
  isAbove: boolean;
}

/** The last two parts of an account record's path. */
const RECORD_NAME = /[^/]+\/[^/]+$/s;

const RECORD_PATH = /^(?:artifacts\/QUORVI\/accounts\/([^/]+)\/public\/data\/)?([^/]+)\/([^/]+)(\/.+)?$/s;

function findRecord({ reader }: Visitor, path: string, content: Content | undefined): GuardedRecord {
  const [, ownerUid = "", collection = "", id = "", below] = RECORD_PATH.exec(path) ?? [];
  if (!below) return { ownerUid, collection, id, content, isAbove: false };
  // What lies below nothing belongs to nobody.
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
  // The store that a person opens first isn't the one that they belong to.
  if (collection === "users") return { ownerUid, storeId: "" };
  return { ownerUid, storeId: collection === "stores" ? id : readField(content, "storeId") };
}

/** Whose a stored document is. The owner is empty where it belongs to no account. */
export function findDocumentPlace(reader: RowReader, path: string, document: Content): StorePlace {
  const record = findRecord({ caller: undefined, reader }, path, document);
  return record.content ? placeOfRecord(record, record.content) : { ownerUid: "", storeId: "" };
}

function readPlace(content: Content): StorePlace {
  return { ownerUid: readField(content, "ownerUid"), storeId: readField(content, "storeId") };
}

function readField({ fields }: Content, name: string): string {
  const value = fields[name];
  return value && "stringValue" in value ? value.stringValue : "";
}

const PUBLIC_FILES = /^(catalog-snapshots|inventoryMedia|premiumStores|storeMedia\/[^/]+\/public)\//;

export const isPublicFile = (path: string): boolean => PUBLIC_FILES.test(path);

/** By them an owner proves who they are. */
const IDENTITY_PHOTOS = /^storeMedia\/[^/]+\/verification\//;

/** `ownerUid` is the account that the file was uploaded for. */
export function mayReadFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  if (isPublicFile(path) || mayFindFile(visitor, path, ownerUid)) return true;
  return IDENTITY_PHOTOS.test(path) && isMaker(visitor.caller);
}

/** In a list: public files too are listed only for those whose they are. */
export function mayFindFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  return actsForStore(visitor, placeOfFile(visitor, path, ownerUid), listReadingRights(path));
}

/** To replace, describe or delete a file that is there. */
export function mayChangeFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  if (path.startsWith("catalog-snapshots/") && isMaker(visitor.caller)) return true;
  return actsForStore(visitor, placeOfFile(visitor, path, ownerUid), [findFileRight(path)]);
}

const placeOfFile = (visitor: Visitor, path: string, ownerUid: string): StorePlace =>
  findFilePlace(visitor, path, ownerUid) ?? { ownerUid, storeId: "" };

const PICTURES = /^(inventoryMedia|premiumStores|storeMedia)\//;

/**
 * What a file may call itself, when it is sent and later. Published catalogs open on the stores' own addresses too: a page
 * or a script among them would run there with the site's rights.
 */
export function isTypeAllowed(path: string, contentType = ""): boolean {
  if (PICTURES.test(path)) return Object.hasOwn(premiumAssetExtensions, contentType);
  return !path.startsWith("catalog-snapshots/") || contentType === "application/json";
}

/**
 * The heaviest that a store sends is a scanned invoice. Buyers load the pictures of an online store with each of its pages: those weigh no
 * more than their kind allows.
 */
export function isSizeAllowed(path: string, size: number): boolean {
  if (size > invoiceReaderLimits.maxBytes) return false;
  if (!path.startsWith("premiumStores/")) return true;
  const folder = path.split("/").slice(2, 4).join("/");
  return Object.values(premiumAssetRules).some((rules) => rules.folder === folder && size <= rules.maxBytes);
}

export function mayAddFile(visitor: Visitor, path: string, ownerUid: string): boolean {
  const place = findFilePlace(visitor, path, ownerUid);
  // A publication also adds the marked copies of products' photos.
  const isPublishing = /^(catalog-snapshots|inventoryMedia)\//.test(path) && isMaker(visitor.caller);
  if (!place || !(isPublishing || actsForStore(visitor, place, [findFileRight(path)]))) return false;
  if (isPublicFile(path) && isNamelessOwner(visitor.caller, place.ownerUid)) return false;
  return findStoreRecord(visitor.reader, place) !== undefined;
}

export function findFilePlace(
  { reader }: Pick<Visitor, "reader">,
  path: string,
  ownerUid: string,
): StorePlace | undefined {
  const [folder, first = "", second = ""] = path.split("/");
  switch (folder) {
    case "inventoryMedia":
    case "storeMedia":
    case "supplierInvoices":
    case "premiumStores":
      return { ownerUid, storeId: first };
    case "invoiceScannerSources":
      return { ownerUid: first, storeId: second };
    case "catalog-snapshots": {
      const catalog = readDocument(reader, `public_catalogs/${first}`);
      return catalog && readPlace(catalog);
    }
    default:
      return undefined;
  }
}
