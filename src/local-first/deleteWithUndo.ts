import { getDocFromServer } from "firebase/firestore";
import { ownerDoc } from "../core/backend/accountPaths";
import { awaitCloudWrite } from "../core/backend/awaitedWrites";
import { passOverForeign } from "../core/backend/cloudErrors";
import { runCloudTransaction } from "../core/backend/cloudTransaction";
import { getLocalStoreNameForCollection } from "../core/backend/collectionSettings";
import type { StoreCollection } from "../core/rules/storeCollections";
import { firstText } from "../core/rules/text";
import { giveUpOperation } from "./discardOperation";
import { isOwnChange } from "./forgetRecords";
import type { LocalStoreName } from "./localDatabaseSchema";
import { readLocalDb, writeLocalDb } from "./localTransaction";
import type { LocalTransaction } from "./localWork";
import { announceOutboxChange } from "./outbox";
import { listQueuedChanges, readOutboxOperations } from "./outboxQueue";
import { stampRecord } from "./recordStamps";
import { isChangeTaken, noteTakenChange } from "./sync/changeNotes";

export const UNDO_MS = 10_000;

/**
 * A record that a person has deleted, until the cloud has deleted it too. The device keeps it with all that this takes, so
 * that neither a closed application nor another account that signs in changes anything of it:
 *
 *   deleted ──10 s──> due ── the cloud can be reached ──> gone
 *      └── undone         └── the cloud refuses ──> back
 */
export interface PendingDeletion {
  ownerUid: string;
  storeId: string;
  collectionName: StoreCollection;
  id: string;
  /** The record as it was. */
  itemData: object;
  /** Until then it can be undone. */
  dueAt: number;
}

type DeletedRecord = Pick<PendingDeletion, "ownerUid" | "collectionName" | "id">;

const getKey = ({ ownerUid, collectionName, id }: DeletedRecord) =>
  `pending-deletion:${ownerUid}:${collectionName}:${id}`;

export function listPendingDeletions(ownerUid: string): Promise<PendingDeletion[]> {
  const start = `pending-deletion:${ownerUid}:`;
  const listing = readLocalDb(["settings"], (transaction) =>
    transaction.listBetween<{ value: PendingDeletion }>("settings", start, `${start}\uffff`),
  );
  return listing.then((settings) => settings.map(({ value }) => value));
}

/** What a person has deleted and may still want back, for a commit that hears of it from the cloud. */
export async function findDeletion(
  transaction: LocalTransaction,
  record: DeletedRecord,
): Promise<PendingDeletion | undefined> {
  return (await transaction.get<{ value: PendingDeletion }>("settings", getKey(record)))?.value;
}

export function keepDeletion(transaction: LocalTransaction, deletion: PendingDeletion): Promise<unknown> {
  return transaction.put("settings", stampRecord({ key: getKey(deletion), value: deletion }));
}

/** Takes the record out of the device's copy. */
export function storeDeletion(deletion: PendingDeletion): Promise<void> {
  return changeBoth(deletion, async (transaction, place) => {
    const stored = place && (await transaction.get(place, deletion.id));
    await keepDeletion(transaction, { ...deletion, itemData: stored || deletion.itemData });
    if (place) await transaction.delete(place, deletion.id);
  });
}

/** Puts the record back as it was. Null when it has been settled already. */
export function takeBackDeletion(deletion: PendingDeletion): Promise<object | null> {
  return changeBoth(deletion, async (transaction, place) => {
    const kept = await findDeletion(transaction, deletion);
    if (!kept) return null;
    const { itemData } = kept;
    if (place) await transaction.put(place, itemData);
    await transaction.delete("settings", getKey(deletion));
    return itemData;
  });
}

/**
 * Deletes it in the cloud. False while a change of the record is still on its way there: it would bring it back. One that
 * didn't get there is given up, for it may never do so.
 */
export async function finishDeletion(deletion: PendingDeletion): Promise<boolean> {
  const { storeId, id } = deletion;
  const queue = (await listQueuedChanges(storeId)).filter(({ recordIds }) => recordIds.includes(id));
  const queuedIds = queue.map(({ clientMutationId }) => clientMutationId);
  const changes = await readOutboxOperations(queuedIds);
  const ownChanges = changes.filter((change) => isOwnChange(change, new Set([id])));
  const stuck = ownChanges.filter(({ status }) => status === "failed" || status === "conflict");
  if (changes.some((change) => change.status !== "conflict" && !stuck.includes(change))) return false;
  const isDeleted = await awaitCloudWrite(() => deleteOwnRecord(deletion));
  await changeBoth(deletion, async (transaction, place) => {
    for (const change of stuck) await giveUpOperation(transaction, change);
    // What was read from the cloud in between may have brought it here again.
    if (place && isDeleted) await transaction.delete(place, id);
    await transaction.delete("settings", getKey(deletion));
  });
  if (stuck.length > 0) announceOutboxChange();
  return true;
}

/**
 * A merged backup may have brought the double of another store's record, under the same id. Only the double goes: that store
 * keeps its own. False where the record was deleted before, and the answer lost: another device may have brought it back since.
 */
async function deleteOwnRecord({ ownerUid, storeId, collectionName, id, dueAt }: PendingDeletion): Promise<boolean> {
  const record = ownerDoc(ownerUid, collectionName, id);
  // Whoever may not read it can't delete another store's either.
  const stored = await getDocFromServer(record).catch(passOverForeign);
  const isGone = stored?.exists() === false;
  if (isGone || firstText(stored?.get("storeId"), storeId) !== storeId) return true;
  const change = { ownerUid, storeId, changeId: `deletion-${collectionName}-${id}-${dueAt}` };
  return runCloudTransaction(record.firestore, async (transaction) => {
    if (await isChangeTaken(transaction, change)) return false;
    noteTakenChange(transaction, change);
    transaction.delete(record);
    return true;
  });
}

function changeBoth<Result>(
  { collectionName }: PendingDeletion,
  change: (transaction: LocalTransaction, place: LocalStoreName | "") => Promise<Result>,
): Promise<Result> {
  // Some collections have no copy on the device.
  const place = getLocalStoreNameForCollection(collectionName);
  return writeLocalDb(["outbox", "settings", ...(place ? [place] : [])], (transaction) => change(transaction, place));
}
