import { getOperationTime, listQueuedChanges, type QueuedChange } from "../outboxQueue";
import type { OutboxOperation } from "../outboxTypes";

/**
 * For a change that builds on others: a payment needs its store credit in the cloud. While the change that brings its
 * record, one of the further records or something it depends on still waits, it throws, so that this one is tried again
 * later and not refused for good. What a person has discarded isn't waited for.
 */
export async function requireEarlierChanges(
  operation: OutboxOperation,
  ...furtherRecordIds: (string | undefined)[]
): Promise<void> {
  const { clientMutationId, storeId, entityId, dependencies } = operation;
  const recordIds = [entityId, ...furtherRecordIds].filter(Boolean);
  const bringsRecord = (change: QueuedChange) =>
    change.recordIds.some((id) => recordIds.includes(id)) && isWholeRecord(change, getOperationTime(operation));
  const queue = await listQueuedChanges(storeId);
  const isAwaited = queue.some(
    (change) =>
      change.clientMutationId !== clientMutationId &&
      (dependencies.includes(change.clientMutationId) || bringsRecord(change)),
  );
  if (isAwaited) throw new Error("earlier-change-pending");
}

/**
 * For a change whose answer takes the place of the device's copy: sent out of turn, it would make the device forget an earlier
 * change of the record that still waits. What the cloud has refused isn't waited for, nor what is of another kind.
 */
export async function requireTurn(
  { storeId, clientMutationId }: OutboxOperation,
  recordId: string,
  kind: Partial<Pick<QueuedChange, "operationType" | "profileId">> = {},
): Promise<void> {
  const queue = await listQueuedChanges(storeId);
  const place = queue.findIndex((change) => change.clientMutationId === clientMutationId);
  const isAwaited = queue
    .slice(0, Math.max(0, place))
    .some(
      (change) =>
        (!kind.operationType || change.operationType === kind.operationType) &&
        (kind.profileId === undefined || change.profileId === kind.profileId) &&
        change.status !== "conflict" &&
        change.recordIds.includes(recordId),
    );
  if (isAwaited) throw new Error("earlier-change-pending");
}

/** A record is created once, whatever the device's clock said by then; but it can be written again after this change. */
function isWholeRecord({ operationType, createdAt }: QueuedChange, time: number): boolean {
  return ["create", "restore"].includes(operationType) || (operationType === "upsert" && createdAt <= time);
}
