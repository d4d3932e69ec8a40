import { readLocalDb } from "../localTransaction";
import { getMutationTime } from "../outbox";
import { listQueuedChanges, type QueuedChange, readOutboxOperations } from "../outboxQueue";
import type { OutboxOperation } from "../outboxTypes";
import { listCachedStoreScopedRecords } from "../recordCache";
import { isRestoredCopy } from "../recordStamps";
import { isReversalOperation } from "./reversalQueue";

/** All that the centre's rows are made of. The rows of the outbox are shown also where the others can't be read. */
export async function readSyncCenterSources(storeId: string) {
  const [outboxOperations, salesPending, ordersPending] = await Promise.all([
    readCenterOperations(storeId),
    listWaitingRecords("salesPending", storeId),
    listWaitingRecords("ordersPending", storeId),
  ]);
  return { outboxOperations, salesPending, ordersPending };
}

/** Without what came back from a backup: nobody sends it. */
async function listWaitingRecords(storeName: "salesPending" | "ordersPending", storeId: string) {
  const records = await listCachedStoreScopedRecords(storeName, storeId).catch(() => []);
  return records.filter((record) => !isRestoredCopy(record));
}

const RECENTLY_SYNCED = 50;

/** What the cloud has stays in the outbox, tens of thousands of sales after a year: of it only the newest is read. */
async function readCenterOperations(storeId: string): Promise<OutboxOperation[]> {
  const [queue, [discarded, synced]] = await Promise.all([
    listQueuedChanges(storeId),
    readLocalDb(["outbox"], (transaction) =>
      Promise.all([
        transaction.findKeys("outbox", "status", "discarded"),
        transaction.findKeys("outbox", "status", "synced"),
      ]),
    ),
  ]);
  const timed = synced.map((id) => ({ id, time: getMutationTime(id) })).sort((one, other) => other.time - one.time);
  // The few voids that were made without a network don't say when in their ids.
  const isVoid = (id: string) => id.startsWith("reversal-");
  const newest = timed.filter(({ id }, place) => place < RECENTLY_SYNCED || isVoid(id)).map(({ id }) => id);
  const waiting = queue.map(({ clientMutationId }) => clientMutationId);
  const operations = await readOutboxOperations([...new Set([...waiting, ...newest, ...discarded])]);
  const recent = operations
    .filter(({ status }) => status === "synced")
    .sort((one, other) => other.createdAtLocal.localeCompare(one.createdAtLocal))
    .slice(0, RECENTLY_SYNCED);
  return operations.filter(
    (operation) => operation.storeId === storeId && (operation.status !== "synced" || recent.includes(operation)),
  );
}

const REVERSAL_KEYS = ["sale:cancel", "order:cancel", "finance:reverse"];

/** Voids that were made without a connection. The cloud's are found by their keys, without reading the sales. */
export async function readReversalOperations(storeId: string): Promise<OutboxOperation[]> {
  const [waiting, keyed] = await Promise.all([
    listQueuedChanges(storeId).then(readWaitingReversals),
    readLocalDb(["outbox"], (transaction) =>
      Promise.all(REVERSAL_KEYS.map((key) => transaction.findKeys("outbox", "idempotencyKey", `${storeId}:${key}:`))),
    ),
  ]);
  const isNew = (id: string) => !waiting.some(({ clientMutationId }) => clientMutationId === id);
  const settled = await readOutboxOperations(keyed.flat().filter(isNew));
  return [...waiting, ...settled.filter(isReversalOperation)];
}

export async function readWaitingReversals(queue: readonly QueuedChange[]): Promise<OutboxOperation[]> {
  const voids = queue.filter(({ operationType }) => operationType === "cancel" || operationType === "reverse");
  const operations = await readOutboxOperations(voids.map(({ clientMutationId }) => clientMutationId));
  return operations.filter(isReversalOperation);
}
