import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type Fields, isRecord, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { OutboxOperation } from "../outboxTypes";
import { dropRecordStamps } from "../recordStamps";
import type { ReturningCollection } from "../restoredRecords";
import { isChangeTaken, noteTakenChange, toNotedChange } from "./changeNotes";
import { listLocalSyncModules } from "./moduleMarkers";
import { type OutboxHandler, refuse } from "./outboxHandlerTable";
import { confirmRecords, dropDeletedRecord, prepareCloudRecord } from "./recordOutcome";
import type { SyncSession } from "./syncSession";

type Restored = Fields & { id: string };

/**
 * Brings a record back to the cloud that was restored on this device. One that is there stays as it is. `staysGone` tells of
 * what the store has deleted on purpose since: that leaves the device, too.
 */
export function createRestoreHandler(
  collection: ReturningCollection,
  staysGone: (record: Restored, session: SyncSession) => Promise<boolean> = async () => false,
): OutboxHandler {
  return async (operation, session) => {
    const { entityType, entityId, storeId, payload } = operation;
    const record = { ...toFields(payload[entityType]), id: entityId };
    const summary = { [`${entityType}Id`]: entityId };
    const refusal = refuse("restored-record-invalid", summary);
    if (!isRecord(payload[entityType]) || !isValidDocumentId(entityId)) return refusal;
    const isGone = await staysGone(record, session);
    const cloudCopy = isGone ? undefined : await bringBack(operation, session, collection, record);
    if (cloudCopy && firstText(cloudCopy.storeId, storeId) !== storeId) return refusal;
    if (cloudCopy) await confirmRecords(session, operation, [{ collection, record, cloudCopy }]);
    else await dropDeletedRecord(session, operation, collection, entityId);
    session.noteCloudChange(listLocalSyncModules([collection]), `outbox-${entityType}-restored`);
    return { summary };
  };
}

/** Returns the cloud's copy. Undefined for a record that was sent before, and that somebody has deleted since. */
function bringBack(
  operation: OutboxOperation,
  session: SyncSession,
  collection: ReturningCollection,
  record: Restored,
): Promise<Fields | undefined> {
  const change = toNotedChange(session, operation, record.id);
  const place = ownerDoc(session.ownerUid, collection, record.id);
  return awaitCloudWrite(() =>
    runCloudTransaction(place.firestore, async (transaction) => {
      const [isTaken, stored] = await Promise.all([isChangeTaken(transaction, change), transaction.get(place)]);
      if (isTaken || stored.exists()) return stored.data();
      noteTakenChange(transaction, change);
      const document = prepareCloudRecord(operation, dropRecordStamps(record));
      transaction.set(place, document);
      return document;
    }),
  );
}
