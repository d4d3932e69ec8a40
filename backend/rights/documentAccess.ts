import { decodeFields } from "../../src/core/backend/documentValues";
import { isStoreDeleted, readDeletedStorePath } from "../deletion/deletedStores";
import { isValidName, readDocument } from "../firestore/documents";
import { findStoreRecord, type StorePlace, toStoreKey } from "../storePlace";
import { approvesItself, keepsVerdict, showsVerdict } from "./catalogVerdict";
import { changesWords } from "./chatRights";
import { type Content, findRecord, type GuardedRecord, placeOfRecord, readField, readPlace } from "./guardedRecord";
import { isMaker } from "./makers";
import { anyOf, buyerOrderKeeper, type Right } from "./profileRights";
import { listChangedFields } from "./recordChange";
import { listNeededRights } from "./recordRights";
import { actsForStore, isNamelessOwner, type Visitor, worksInAccount, worksInStore } from "./storeAccess";

/**
 * Who may read and write which document: whoever works in its store (`storeAccess`), with the exceptions below. What a
 * device may change also depends on the rights of its profile (`recordRights`).
 *
 * | what                                      | its store                         | exceptions                     |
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

/** Returns whether the visitor may read a document, which is undefined when there is none at the path. */
export function mayReadDocument(visitor: Visitor, path: string, document: Content | undefined): boolean {
  const deletedStore = readDeletedStorePath(path);
  if (deletedStore) return worksInStore(visitor, deletedStore);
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
 * Returns whether the visitor may search. What the search could find decides, not what it finds: otherwise its answers
 * would reveal what other stores have.
 */
export function maySearch(visitor: Visitor, collection: string, demanded: Content): boolean {
  if (!mayReadDocument(visitor, `${collection}/${ANY_ID}`, demanded)) return false;
  const right = INBOX_READERS[collection];
  return !right || actsForStore(visitor, readPlace(demanded), [right]);
}

/**
 * Stands for the id when a search is judged, since a search finds documents with any id. No real document has this id.
 */
const ANY_ID = ".";

/**
 * The rights to read the lists of what buyers sent. A single entry can also be read by whoever sells what it orders.
 */
const INBOX_READERS: Record<string, Right> = {
  public_catalog_orders: buyerOrderKeeper,
  public_customer_forms: anyOf("customers_edit", "catalog_manage", "settings_manage"),
};

/**
 * Returns whether the visitor may make a change. The document before and after it are both checked, so that nobody
 * takes over another's document or gives one away.
 */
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

/** The collection and the id, at the end of a record's path. */
const RECORD_NAME = /[^/]+\/[^/]+$/s;

function mayUseAccountRecord(visitor: Visitor, record: GuardedRecord, rights: readonly Right[] = []): boolean {
  const { ownerUid, collection, content } = record;
  if (holdsCredentials(collection)) return visitor.caller?.uid === ownerUid;
  if (!content) return worksInAccount(visitor, ownerUid);
  return actsForStore(visitor, placeOfRecord(record, content), rights);
}

/** Returns whether a collection holds credentials. No function writes such a collection on a caller's behalf. */
export function holdsCredentials(collection: string): boolean {
  return OWNER_ONLY_COLLECTIONS.has(collection);
}

/** The collections that hold credentials. */
const OWNER_ONLY_COLLECTIONS = new Set(["users", "profiles"]);

/** The collections that hold what buyers sent. */
const STORE_INBOXES = new Set(["public_catalog_orders", "public_customer_forms"]);

/**
 * Returns whether a colleague's record could be mistaken for the one that somebody adds. Devices read ids without the blanks
 * around them, so "cake " would take the money of the order "cake".
 */
const hasMistakableId = ({ caller }: Visitor, { ownerUid, id }: GuardedRecord): boolean =>
  id !== id.trim() && caller?.uid !== ownerUid;

/** The collection that says how each device is reached by push messages. Only functions send them. */
const DEVICES_TO_NOTIFY = "notification_tokens";

/**
 * Returns whether the caller may write the entry by which a device gets notices. The owner may write any, and everybody
 * else only one that names themselves.
 */
function speaksForItself({ caller }: Visitor, { ownerUid, content }: GuardedRecord): boolean {
  return caller?.uid === ownerUid || (content !== undefined && readField(content, "userId") === caller?.uid);
}

/**
 * Returns whether this is an order of a restaurant's kitchen, which only functions write. Even the owner's own device
 * could otherwise bring back yesterday's state of the order.
 */
const isOfKitchen = ({ content }: GuardedRecord): boolean => {
  const mark = content?.fields.restaurantMode;
  return mark !== undefined && "booleanValue" in mark && mark.booleanValue;
};

/** Returns whether a change touches what was said in a chat, which not even the owner's devices write themselves. */
function changesChat(old: GuardedRecord, { collection, id, isAbove, content }: GuardedRecord): boolean {
  if (isAbove || !content) return false;
  return changesWords(
    collection,
    readField(content, "storeId") === id,
    listChangedFields(old.content?.fields, content.fields),
  );
}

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
 * Returns whether a store's catalog can have this id. The full ones end with the account and the store, which everybody
 * can read there: nobody else may take them before that store publishes. The short ones are for whoever comes first.
 */
const mayBearName = (id: string, { ownerUid, storeId }: StorePlace): boolean =>
  !id.includes("_") || `-${id}`.endsWith(`-${ownerUid}_${storeId}`);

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

/** Returns whether Quorvi's own people may read a record. */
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

/** Returns whether Quorvi's own people may make a change. They add and change documents, but delete none. */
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
