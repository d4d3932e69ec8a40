import { getAccountDataOwner } from "../core/backend/accountDataOwner";
import { readInTurns, readLocalDb } from "./localTransaction";
import type { LocalTransaction } from "./localWork";
import type { OutboxOperation, OutboxStatus } from "./outboxTypes";
import {
  carriesFile,
  listOrderedDishes,
  listPayloadRecords,
  listStockedProducts,
  listStockProducts,
} from "./payloadRecords";

/**
 * A change that the cloud doesn't have, without the lines of its sale. What is said of it here never changes: however
 * many passes a long queue takes, each of its changes is read whole only once for it.
 */
export interface QueuedChange {
  clientMutationId: string;
  ownerUid: OutboxOperation["ownerUid"];
  storeId: string;
  entityType: OutboxOperation["entityType"];
  operationType: OutboxOperation["operationType"];
  /** The profile that was open when it was made. */
  profileId: string;
  createdAt: number;
  recordIds: string[];
  /** The products whose stock it moves. */
  stockProductIds: string[];
  /** What a table has ordered: the kitchen refuses dishes that the cloud doesn't have. */
  dishIds: string[];
  carriesFile: boolean;
  /** The products of which there is more to sell after it: their sales have to wait for that. */
  stockedProductIds: string[];
  dependencies: string[];
}

const WAITING_STATUSES = ["pending", "syncing", "failed", "conflict"] as const satisfies OutboxStatus[];

type WaitingStatus = (typeof WAITING_STATUSES)[number];

/** Whole, from within a transaction. Without one, `listQueuedChanges` remembers most of them. */
export async function listWaitingOperations({ list }: Pick<LocalTransaction, "list">): Promise<OutboxOperation[]> {
  const lists = WAITING_STATUSES.map((status) => list<OutboxOperation>("outbox", "status", status));
  return (await Promise.all(lists)).flat();
}

let knownChanges = new Map<string, QueuedChange>();

/** Oldest first. Without a store, those of all. */
export async function listQueuedChanges(storeId: string): Promise<(QueuedChange & { status: WaitingStatus })[]> {
  const idsByStatus = await readLocalDb(["outbox"], (transaction) =>
    Promise.all(WAITING_STATUSES.map((status) => transaction.findKeys("outbox", "status", status))),
  );
  // Another listing may end while this one reads, and replace the shared map with an older one.
  const known = knownChanges;
  const newIds = idsByStatus.flat().filter((id) => !known.has(id));
  const newChanges = await readInTurns("outbox", newIds, describeChange);
  const changes = new Map([...known, ...newChanges.map((change) => [change.clientMutationId, change] as const)]);
  const queue = WAITING_STATUSES.flatMap((status, position) =>
    (idsByStatus[position] ?? []).flatMap((id) => {
      const change = changes.get(id);
      return change ? [{ ...change, status }] : [];
    }),
  );
  knownChanges = new Map(queue.map(({ status, ...change }) => [change.clientMutationId, change]));
  return queue.filter((change) => !storeId || (change.storeId === storeId && isOfOpenAccount(change))).sort(compareAge);
}

/** What somebody did for another owner waits until they work there again, also if the store that is open has the same id. */
export function isOfOpenAccount({ ownerUid }: Pick<QueuedChange, "ownerUid">): boolean {
  const openUid = getAccountDataOwner();
  return !ownerUid || !openUid || ownerUid === openUid;
}

function describeChange(operation: OutboxOperation): QueuedChange {
  const { clientMutationId, ownerUid, storeId, entityType, operationType, profileId, entityId, payload, dependencies } =
    operation;
  return {
    clientMutationId,
    ownerUid,
    storeId,
    entityType,
    operationType,
    profileId,
    dependencies,
    createdAt: getOperationTime(operation),
    recordIds: [entityId, ...listPayloadRecords(payload).map(({ id }) => id)],
    stockProductIds: listStockProducts(payload),
    dishIds: listOrderedDishes(payload),
    carriesFile: carriesFile(payload),
    stockedProductIds: listStockedProducts(operation),
  };
}

/** When it was made on the device, for comparison with others: a later change has a later time, whatever the clock said. */
export function getOperationTime({ turnAt, createdAtLocal, updatedAtLocal }: OutboxOperation): number {
  return turnAt || Date.parse(createdAtLocal || updatedAtLocal) || 0;
}

type Aged = Pick<QueuedChange, "createdAt" | "clientMutationId">;

function compareAge(one: Aged, other: Aged): number {
  return one.createdAt - other.createdAt || (one.clientMutationId < other.clientMutationId ? -1 : 1);
}

/** Chats go up on a way of their own: no sale waits behind a photo. */
export type OutboxLane = "business" | "chats";

export const getOutboxLane = ({ entityType }: Pick<QueuedChange, "entityType">): OutboxLane =>
  entityType === "internal_chat" || entityType === "support_chat" ? "chats" : "business";

/**
 * Photos go up after everything else, and with them what needs theirs in the cloud: a later change of the same product, and the sales and
 * tables' orders of what came in with it.
 */
function putFilesLast<Change extends QueuedChange>(queue: readonly Change[]): Change[] {
  const lateIds = new Set<string>();
  const stockedIds = new Set<string>();
  const isLate = ({ clientMutationId, recordIds, ...change }: Change) => {
    const needsLate =
      [...recordIds, ...change.dependencies].some((id) => lateIds.has(id)) ||
      [...change.stockProductIds, ...change.dishIds].some((id) => stockedIds.has(id));
    if (!change.carriesFile && !needsLate) return false;
    for (const id of [clientMutationId, ...recordIds]) if (id) lateIds.add(id);
    for (const id of change.stockedProductIds) stockedIds.add(id);
    return true;
  };
  const late = new Set(queue.filter(isLate));
  return [...queue.filter((change) => !late.has(change)), ...late];
}

/** What a pass can send: all that the cloud hasn't refused, or what this profile has made of it. */
export async function listUnsentIds(
  storeId: string,
  lane: OutboxLane = "business",
  profileId?: string,
): Promise<string[]> {
  const queue = await listQueuedChanges(storeId);
  const unsent = queue
    .filter((change) => change.status !== "conflict" && getOutboxLane(change) === lane)
    .filter((change) => profileId === undefined || change.profileId === profileId);
  return putFilesLast(unsent).map(({ clientMutationId }) => clientMutationId);
}

export function readOutboxOperations(ids: readonly string[]): Promise<OutboxOperation[]> {
  return readInTurns("outbox", ids, (operation: OutboxOperation) => operation);
}
