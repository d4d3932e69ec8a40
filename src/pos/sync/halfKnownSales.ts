import { type DocumentData, setDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { changeOutboxOperation } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { prepareCloudRecord, type RecordOutcome } from "../../local-first/sync/recordOutcome";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { type MovedRecord, moveToNewIds } from "./newSaleIds";
import { TransactionRefusal } from "./transactionRefusal";

/**
 * Of some sales the cloud has only a part, or something under their id that doesn't carry their mark: a record was deleted
 * or rewritten there before the device heard of it. No other attempt cures that, and the money was taken. So a person who
 * has read of it lets the rest go up:
 *
 *   a part of it            ──> the other part follows, without taking stock again
 *   the same sale, remarked ──> it counts as sent
 *   another sale            ──> this one gets an id of its own, and goes up whole
 */
export function isHalfKnownSale({ status, lastError }: OutboxOperation): boolean {
  return status === "conflict" && ["partial-remote-sync", "duplicate-remote-id"].includes(lastError);
}

/** Sends the missing records, and returns those that got a new id. */
export async function sendMissingPart(operation: OutboxOperation): Promise<MovedRecord[]> {
  const takenIds = asArray(toFields(operation.providerResult).takenIds) as string[];
  if (takenIds.length > 0) return moveToNewIds(operation, takenIds);
  await changeOutboxOperation(operation.clientMutationId, (stored) =>
    isHalfKnownSale(stored) ? { ...stored, status: "pending", lastError: "", sendsMissingPart: true } : null,
  );
  return [];
}

/** A new record of a sale, and what the cloud has under its id. */
interface Found extends RecordOutcome {
  cloudFields: DocumentData | undefined;
}

/** Ends when the cloud has the whole sale, and refuses it for as long as a person has to decide. */
export async function completeInCloud(
  operation: OutboxOperation,
  { ownerUid }: SyncSession,
  found: readonly Found[],
): Promise<void> {
  const { clientMutationId, sendsMissingPart } = operation;
  const remarked = found.filter(({ cloudFields }) => cloudFields && cloudFields.clientMutationId !== clientMutationId);
  const taken = remarked.filter((place) => !isSameSale(place));
  if (taken.length > 0 || (remarked.length > 0 && !sendsMissingPart)) {
    const takenIds = taken.map(({ record }) => record.id);
    throw new TransactionRefusal("duplicate-remote-id", [], { takenIds });
  }
  const missing = found.filter(({ cloudFields }) => !cloudFields);
  if (missing.length === 0) return;
  if (!sendsMissingPart) throw new TransactionRefusal("partial-remote-sync");
  const writes = missing.map(({ collection, record }) => {
    const document = { ...prepareCloudRecord(operation, record), clientMutationId };
    return awaitCloudWrite(() => setDoc(ownerDoc(ownerUid, collection, record.id), document));
  });
  await Promise.all(writes);
}

/** Whether it is the same sale: whoever rewrote it kept the number that the customer has, or the time of the sale. */
function isSameSale({ record, cloudFields = {} }: Found): boolean {
  const { orderNumber, createdAt } = toFields(record);
  const soldAt = toTimestampMs(createdAt);
  return (
    (toText(orderNumber) !== "" && orderNumber === cloudFields.orderNumber) ||
    (soldAt !== undefined && soldAt === toTimestampMs(cloudFields.createdAt))
  );
}
