import { getCloudTime } from "../../core/backend/cloudTime";
import { getLocalStoreNameForCollection, type SyncedCollection } from "../../core/backend/collectionSettings";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { findDeletion, keepDeletion } from "../deleteWithUndo";
import type { LocalDbRecord } from "../localDatabase";
import { type LocalStoreName, WAITING_COPIES } from "../localDatabaseSchema";
import { writeLocalDb } from "../localTransaction";
import type { LocalTransaction, LocalWork } from "../localWork";
import { announceOutboxChange } from "../outbox";
import { settleAsSynced } from "../outboxStatus";
import type { LocalFirstRecordState, OutboxOperation } from "../outboxTypes";
import { shortenPayload } from "../payloadRecords";
import { prepareRecord } from "../recordCache";
import { dropPendingMarks, isLocalFirstPending } from "../recordStamps";
import { archiveLocalRecoveryRecords } from "../recoveryHistory";
import type { OutboxHandlerResult } from "./outboxHandlerTable";
import type { SyncSession } from "./syncSession";

interface SyncedRecord {
  id: string;
  storeId?: string;
  localFirst?: LocalFirstRecordState;
}

export interface RecordOutcome {
  collection: SyncedCollection;
  /** As the change carried it: for a device that has no copy of its own any more. */
  record: SyncedRecord;
  /** Fields in which the cloud's copy differs from the record. */
  cloudFields?: object;
  /**
   * The cloud's whole copy, where it is known. It replaces the device's, which may hold changes that the cloud never
   * took.
   */
  cloudCopy?: object;
}

/**
 * Notes on the device's records that the cloud has the change. One that changed again since keeps waiting for that newer
 * change. Never fails: what the cloud has isn't sent again because the device is full.
 */
export function confirmRecords(
  session: SyncSession,
  operation: OutboxOperation,
  outcomes: readonly RecordOutcome[],
): Promise<void> {
  return settleRecords(session, operation, outcomes, createSyncedMark());
}

/**
 * Notes the outcome on the records and on the operation in one commit, for kinds of changes of which hundreds may wait.
 * Nobody needs to await it: whoever asks the device later is answered after it, and what it can't write down is sent
 * again.
 */
export function confirmOperation(
  session: SyncSession,
  operation: OutboxOperation,
  outcomes: readonly RecordOutcome[],
  remoteResult: object,
): OutboxHandlerResult {
  const settleOperation = async (transaction: LocalTransaction) => {
    const stored = await transaction.get<OutboxOperation>("outbox", operation.clientMutationId);
    if (!stored) return;
    const fields = { remoteResult, requiresManualReview: false, payload: shortenPayload(stored.payload) };
    await transaction.put("outbox", settleAsSynced(stored, fields));
  };
  void settleRecords(session, operation, outcomes, createSyncedMark(), settleOperation).then(announceOutboxChange);
  return { summary: remoteResult, isNoted: true };
}

/** What a record says of itself once the cloud has it. */
export function createSyncedMark(now = new Date().toISOString()): LocalFirstRecordState {
  return { pendingSync: false, status: "synced", syncedAt: now, conflictReason: "" };
}

/**
 * The record as the cloud keeps it. Other devices ask for what changed since they last looked, so it carries the time at
 * which it gets there, and not that of an edit without a network.
 */
export function prepareCloudRecord<Row extends object>(
  { storeId }: OutboxOperation,
  record: Row & Pick<SyncedRecord, "storeId" | "localFirst">,
): Row & { storeId: string; updatedAt: string } {
  const updatedAt = getCloudTime();
  const localFirst = { ...record.localFirst, ...createSyncedMark(updatedAt) };
  return sanitizeForCloudWrite({ ...record, storeId: record.storeId || storeId, localFirst, updatedAt });
}

/** A record for the cloud, of which the device then notes when it got there. */
export function prepareOutcome(
  operation: OutboxOperation,
  collection: SyncedCollection,
  given: SyncedRecord,
  updatedAt = getCloudTime(),
): RecordOutcome {
  const record = { ...prepareCloudRecord(operation, given), updatedAt };
  return { collection, record, cloudFields: { updatedAt } };
}

interface Refusal {
  /** A code, or a text for people. */
  reason: string;
  conflicts?: unknown[];
}

/** Notes on the records that the cloud refused the change. They keep it, for a person to decide. */
export function markRecordsRefused(
  session: SyncSession,
  operation: OutboxOperation,
  outcomes: readonly RecordOutcome[],
  { reason, conflicts = [] }: Refusal,
): Promise<void> {
  const refused = { pendingSync: true, status: "conflict", conflictReason: reason, conflicts } as const;
  return settleRecords(session, operation, outcomes, refused);
}

async function settleRecords(
  session: SyncSession,
  operation: OutboxOperation,
  outcomes: readonly RecordOutcome[],
  mark: LocalFirstRecordState,
  settleOperation?: LocalWork<void>,
): Promise<void> {
  // The outbox is locked too, even if nothing in it changes: an operation may count as sent only once its records say
  // so.
  const storeNames: LocalStoreName[] = [
    "outbox",
    "settings",
    ...outcomes.flatMap(({ collection }) => listPlaces(collection)),
  ];
  try {
    const settled = await writeLocalDb([...new Set(storeNames)], async (transaction) => {
      const settling = outcomes.map((outcome) => settleRecord(transaction, operation, outcome, mark, session));
      const [records] = await Promise.all([Promise.all(settling), settleOperation?.(transaction)]);
      return records;
    });
    for (const [index, { collection }] of outcomes.entries()) session.showRecords(collection, [settled[index] ?? {}]);
  } catch (error) {
    console.warn("What became of a change could not be noted on the device:", error);
  }
}

function listPlaces(collection: SyncedCollection): LocalStoreName[] {
  const place = getLocalStoreNameForCollection(collection);
  const waitingCopies = WAITING_COPIES[place];
  return waitingCopies ? [place, waitingCopies] : [place];
}

async function settleRecord(
  transaction: LocalTransaction,
  operation: OutboxOperation,
  { collection, record, cloudFields, cloudCopy }: RecordOutcome,
  mark: LocalFirstRecordState,
  { ownerUid }: SyncSession,
): Promise<object> {
  const place = getLocalStoreNameForCollection(collection);
  const stored = await transaction.get<SyncedRecord>(place, record.id);
  // A record that a person has deleted sends its last change before its deletion. It must not appear here again, unless
  // the person takes the deletion back.
  const deleted = { ownerUid, collectionName: collection, id: record.id };
  const deletion = stored ? undefined : await findDeletion(transaction, deleted);
  const held = stored ?? (deletion?.itemData as SyncedRecord | undefined);
  if (held && waitsForAnother(held, operation)) return stored ?? {};
  const current: SyncedRecord = { ...(cloudCopy ?? held ?? record), ...cloudFields, id: record.id };
  const { clientMutationId } = operation;
  const localFirst = { ...record.localFirst, ...held?.localFirst, clientMutationId, ...mark };
  const known = mark.pendingSync ? current : dropPendingMarks(current);
  const settled = prepareRecord(place, current.storeId || operation.storeId, { ...known, localFirst });
  if (deletion) {
    await keepDeletion(transaction, { ...deletion, itemData: settled });
    return {};
  }
  await transaction.put(place, settled);
  const waitingCopies = WAITING_COPIES[place];
  if (waitingCopies && mark.pendingSync) await transaction.put(waitingCopies, settled);
  else if (waitingCopies) await transaction.delete(waitingCopies, record.id);
  return settled;
}

/**
 * Takes a record out of the device that somebody has deleted in the cloud. It can be brought back from the device's
 * history. One that was changed again here stays until that change is sent.
 */
export async function dropDeletedRecord(
  session: SyncSession,
  operation: OutboxOperation,
  collection: SyncedCollection,
  id: string,
): Promise<void> {
  const place = getLocalStoreNameForCollection(collection);
  const dropped = await writeLocalDb([place], async (transaction) => {
    const stored = await transaction.get<SyncedRecord & LocalDbRecord>(place, id);
    if (!stored || waitsForAnother(stored, operation)) return undefined;
    await transaction.delete(place, id);
    return stored;
  });
  if (!dropped) return;
  const { storeId } = operation;
  await archiveLocalRecoveryRecords({ storeId, localStoreName: place, records: [dropped] }).catch(() => {});
  session.dropRecords(collection, [id]);
}

/** Whether the record has changed again since, and the cloud has yet to learn of that. */
export function waitsForAnother(
  stored: Pick<SyncedRecord, "localFirst">,
  { clientMutationId }: Pick<OutboxOperation, "clientMutationId">,
): boolean {
  const waiting = isLocalFirstPending(stored) ? stored.localFirst?.clientMutationId : undefined;
  return waiting !== undefined && waiting !== "" && waiting !== clientMutationId;
}
