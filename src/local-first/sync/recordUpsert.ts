import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { getLocalStoreNameForCollection, type SyncedCollection } from "../../core/backend/collectionSettings";
import { type Fields, isRecord, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { findDeletion } from "../deleteWithUndo";
import { readLocalDb } from "../localTransaction";
import type { OutboxOperation } from "../outboxTypes";
import { dropRecordStamps } from "../recordStamps";
import { isChangeTaken, noteTakenChange, toNotedChange } from "./changeNotes";
import type { LocalSyncModule } from "./moduleMarkers";
import { type OutboxHandler, refuse } from "./outboxHandlerTable";
import { confirmRecords, dropDeletedRecord, prepareCloudRecord } from "./recordOutcome";
import { requireTurn } from "./requireEarlierChanges";
import type { SyncSession } from "./syncSession";

/**
 * Joins what a change sets with what others have made of the record since. It gets the change's payload, which can say how
 * the record was before.
 */
type JoinChange = (changes: Given, payload: Fields, current: Fields) => Given;

/** For changes that carry one record, or the changed fields of one, under the name of what it is: `{ customer: { id, … } }`. */
export function createUpsertHandler(
  collection: SyncedCollection & LocalSyncModule,
  /** Says that the record is missing, nameless or another store's. */
  invalidCode: string,
  joinChange: JoinChange = (changes) => changes,
): OutboxHandler {
  return async (operation, session) => {
    const { entityType, entityId, storeId, payload } = operation;
    const given = toFields(payload[entityType]);
    const id = firstText(given.id, entityId);
    const summary = { [`${entityType}Id`]: id };
    const isOfStore = (record: Fields) => firstText(record.storeId, storeId) === storeId;
    if (!isRecord(payload[entityType]) || !isValidDocumentId(id) || !isOfStore(given)) {
      return refuse(invalidCode, summary);
    }
    // Without an earlier change that still waits, the record would look deleted.
    if (payload.staysDeleted === true) await requireTurn(operation, id);
    const cloudCopy = await writeRecord(session, operation, collection, { ...given, id }, joinChange);
    if (cloudCopy && !isOfStore(cloudCopy)) return refuse(invalidCode, summary);
    if (cloudCopy) await confirmRecords(session, operation, [{ collection, record: cloudCopy, cloudCopy }]);
    else await dropDeletedRecord(session, operation, collection, id);
    session.noteCloudChange([collection], `outbox-${entityType}-upsert`);
    return { summary };
  };
}

type Given = Fields & { id: string };

/**
 * Writes a change once, however often it is sent, and returns the record as the cloud has it then. Undefined for one that
 * somebody has deleted, and that this change doesn't bring back.
 */
async function writeRecord(
  session: SyncSession,
  operation: OutboxOperation,
  collection: SyncedCollection,
  given: Given,
  joinChange: JoinChange,
): Promise<Given | undefined> {
  const { ownerUid } = session;
  const { storeId, payload } = operation;
  const change = toNotedChange(session, operation, given.id);
  const place = ownerDoc(ownerUid, collection, given.id);
  const held = await readHeldRecord(ownerUid, collection, given.id);
  const write = () =>
    runCloudTransaction(place.firestore, async (transaction) => {
      const [isTaken, stored] = await Promise.all([isChangeTaken(transaction, change), transaction.get(place)]);
      const current = stored.data();
      const isForeign = current && firstText(current.storeId, storeId) !== storeId;
      const staysDeleted = !current && payload.staysDeleted === true;
      if (isTaken || isForeign || staysDeleted) return current && { ...current, id: given.id };
      noteTakenChange(transaction, change);
      // A few fields alone would be a record without a name.
      const changes = current ? joinChange(takeNewestValues(given, held), payload, current) : { ...given, ...held };
      const record = prepareCloudRecord(operation, dropRecordStamps(changes));
      if (current) transaction.update(place, record);
      else transaction.set(place, record);
      return { ...current, ...record };
    });
  return awaitCloudWrite(write);
}

/** Returns the device's copy, also of a record that a person has just deleted: they may still want it back. */
function readHeldRecord(ownerUid: string, collection: SyncedCollection, id: string): Promise<object> {
  const place = getLocalStoreNameForCollection(collection);
  return readLocalDb([place, "settings"], async (transaction) => {
    const stored = await transaction.get(place, id);
    return stored ?? (await findDeletion(transaction, { ownerUid, collectionName: collection, id }))?.itemData ?? {};
  });
}

/**
 * The fields that a change carries, as the device holds them now. One that failed before is sent again after newer edits
 * of the same record, and must not bring the old values back.
 */
function takeNewestValues(given: Given, held: object): Given {
  const newest = Object.entries({ ...given, ...held }).filter(([field]) => field in given);
  return Object.fromEntries(newest) as Given;
}
