import { setDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getLocalStoreNameForCollection, type SyncedCollection } from "../../core/backend/collectionSettings";
import { isRecord, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { getLocalDbRecord } from "../localDatabase";
import type { LocalSyncModule } from "./moduleMarkers";
import { type OutboxHandler, refuse } from "./outboxHandlerTable";
import { confirmRecords, prepareCloudRecord } from "./recordOutcome";

/** For changes that carry one record, under the name of what it is: `{ customer: { id, … } }`. */
export function createUpsertHandler(
  collection: SyncedCollection & LocalSyncModule,
  /** Says that the record is missing, nameless or another store's. */
  invalidCode: string,
): OutboxHandler {
  return async (operation, session) => {
    const { entityType, entityId, storeId, payload } = operation;
    const given = toFields(payload[entityType]);
    const id = firstText(given.id, entityId);
    const summary = { [`${entityType}Id`]: id };
    const isForeign = given.storeId !== undefined && given.storeId !== storeId;
    if (!isRecord(payload[entityType]) || !isValidDocumentId(id) || isForeign) {
      return refuse(invalidCode, summary);
    }
    const record = prepareCloudRecord(operation, await readNewestValues(collection, { ...given, id }));
    await awaitCloudWrite(() => setDoc(ownerDoc(session.ownerUid, collection, id), record, { merge: true }));
    const { updatedAt } = record;
    await confirmRecords(session, operation, [{ collection, record, cloudFields: { updatedAt } }]);
    session.noteCloudChange([collection], `outbox-${entityType}-upsert`);
    return { summary };
  };
}

/**
 * The fields that a change carries, as the device holds them now. One that failed before is sent again after newer edits
 * of the same record, and must not bring the old values back.
 */
async function readNewestValues<Row extends { id: string }>(collection: SyncedCollection, record: Row): Promise<Row> {
  const stored = await getLocalDbRecord(getLocalStoreNameForCollection(collection), record.id);
  const newest = Object.entries({ ...record, ...stored }).filter(([field]) => field in record);
  return Object.fromEntries(newest) as Row;
}
