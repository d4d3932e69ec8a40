import type { Transaction } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { TAKEN_CHANGES } from "../../core/rules/storeCollections";
import type { OutboxOperation } from "../outboxTypes";
import type { SyncSession } from "./syncSession";

/**
 * The cloud notes each change that it takes, in the same transaction, under the change's own id. A device that missed the
 * answer sends its change again, and learns by this that others may have corrected or deleted the record since. The
 * record itself can't tell: it may be gone.
 */
interface NotedChange {
  /** Whose data the change is part of. */
  ownerUid: string;
  storeId: string;
  /** Made once for the change, and the same each time that it is sent. */
  changeId: string;
}

/** Returns what an operation of the outbox does to one record. It can change several, each by itself. */
export const toNotedChange = (
  { ownerUid }: Pick<SyncSession, "ownerUid">,
  { storeId, clientMutationId }: Pick<OutboxOperation, "storeId" | "clientMutationId">,
  recordId: string,
): NotedChange => ({ ownerUid, storeId, changeId: `${clientMutationId}:${recordId}` });

/** No device is away for longer, and still sends what it had. */
const KEPT_MS = 366 * 24 * 60 * 60_000;

// What an id is made of may contain a slash.
const findNote = ({ ownerUid, changeId }: Omit<NotedChange, "storeId">) =>
  ownerDoc(ownerUid, TAKEN_CHANGES, encodeURIComponent(changeId));

/** Returns whether the cloud has taken the change before. Ask it before the transaction writes anything. */
export async function isChangeTaken(
  transaction: Transaction,
  change: Pick<NotedChange, "ownerUid" | "changeId">,
): Promise<boolean> {
  return (await transaction.get(findNote(change))).exists();
}

export function noteTakenChange(transaction: Transaction, change: NotedChange): void {
  // The cloud deletes the note by itself then.
  const until = new Date(Date.parse(getCloudTime()) + KEPT_MS);
  transaction.set(findNote(change), { storeId: change.storeId, until });
}
