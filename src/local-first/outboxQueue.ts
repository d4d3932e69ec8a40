import { readInTurns, readLocalDb } from "./localTransaction";
import type { OutboxOperation, OutboxStatus } from "./outboxTypes";
import { listPayloadRecords } from "./payloadRecords";

/**
 * A change that the cloud doesn't have, without the lines of its sale. What is said of it here never changes: however
 * many passes a long queue takes, each of its changes is read whole only once for it.
 */
export interface QueuedChange {
  clientMutationId: string;
  storeId: string;
  operationType: OutboxOperation["operationType"];
  createdAt: number;
  recordIds: string[];
  dependencies: string[];
}

const WAITING_STATUSES = ["pending", "syncing", "failed", "conflict"] as const satisfies OutboxStatus[];

type WaitingStatus = (typeof WAITING_STATUSES)[number];

let knownChanges = new Map<string, QueuedChange>();

/** Oldest first. Without a store, those of all. */
export async function listQueuedChanges(storeId: string): Promise<(QueuedChange & { status: WaitingStatus })[]> {
  const idsByStatus = await readLocalDb(["outbox"], (transaction) =>
    Promise.all(WAITING_STATUSES.map((status) => transaction.findKeys("outbox", "status", status))),
  );
  const newIds = idsByStatus.flat().filter((id) => !knownChanges.has(id));
  const newChanges = await readOutboxOperations(newIds, describeChange);
  const changes = new Map([...knownChanges, ...newChanges.map((change) => [change.clientMutationId, change] as const)]);
  const queue = WAITING_STATUSES.flatMap((status, position) =>
    (idsByStatus[position] ?? []).flatMap((id) => {
      const change = changes.get(id);
      return change ? [{ ...change, status }] : [];
    }),
  );
  knownChanges = new Map(queue.map(({ status, ...change }) => [change.clientMutationId, change]));
  return queue.filter((change) => !storeId || change.storeId === storeId).sort(compareAge);
}

function describeChange(operation: OutboxOperation): QueuedChange {
  const { clientMutationId, storeId, operationType, entityId, payload, dependencies } = operation;
  const recordIds = [entityId, ...listPayloadRecords(payload).map(({ id }) => id)];
  return { clientMutationId, storeId, operationType, createdAt: getOperationTime(operation), recordIds, dependencies };
}

/** When it was made on the device. */
export function getOperationTime({ createdAtLocal, updatedAtLocal }: OutboxOperation): number {
  return Date.parse(createdAtLocal || updatedAtLocal) || 0;
}

type Aged = Pick<QueuedChange, "createdAt" | "clientMutationId">;

function compareAge(one: Aged, other: Aged): number {
  return one.createdAt - other.createdAt || (one.clientMutationId < other.clientMutationId ? -1 : 1);
}

export function readOutboxOperations<Result>(
  ids: readonly string[],
  take: (operation: OutboxOperation) => Result,
): Promise<Result[]> {
  return readInTurns("outbox", ids, take);
}
