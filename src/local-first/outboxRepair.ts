import { asArray, toText } from "../core/rules/text";
import { shareRunning } from "../core/runtime/shareRunning";
import { getLocalDbRecord, putLocalDbRecord } from "./localDatabase";
import { type LocalStoreName, WAITING_COPIES } from "./localDatabaseSchema";
import { deleteOutboxOperation } from "./outbox";
import { listQueuedChanges, readOutboxOperations } from "./outboxQueue";
import type { OutboxEntityType, OutboxOperation } from "./outboxTypes";
import { listPayloadRecords, listStockProducts } from "./payloadRecords";
import { isLocallyDirtyRecord } from "./recordStamps";

interface RepairResult {
  repaired: boolean;
  discarded: number;
  retained: number;
}

/**
 * Versions before this one left failed changes on invited devices whose records the cloud has long had. They would be
 * reported as problems for good, so they go: only those from before the device's first repair, and none that still matters.
 */
export const repairOrphanedOutboxFailuresOnce = shareRunning(repairOrphanedOutboxFailures);

async function repairOrphanedOutboxFailures(storeId: string): Promise<RepairResult> {
  const result: RepairResult = { repaired: false, discarded: 0, retained: 0 };
  const cutoff = storeId ? await readCutoff(storeId) : 0;
  if (!cutoff) return result;
  const queue = await listQueuedChanges(storeId);
  const awaitedIds = new Set(queue.flatMap(({ dependencies }) => dependencies));
  const old = queue.filter(({ createdAt, status }) => createdAt <= cutoff && ["failed", "conflict"].includes(status));
  const ids = old.map(({ clientMutationId }) => clientMutationId);
  for (const operation of await readOutboxOperations(ids)) {
    if (!isOrphanedOutboxFailureCandidate(operation, cutoff)) continue;
    const { clientMutationId } = operation;
    if (awaitedIds.has(clientMutationId) || (await hasLocalOutboxEntity(operation))) result.retained++;
    else if (await deleteOutboxOperation(clientMutationId, operation)) result.discarded++;
  }
  return { ...result, repaired: true };
}

const CUTOFF_KEY = "outbox-repair:profile-invite-orphaned-failures-v2";
const CUTOFF_BEFORE_FIRST_REPAIR_MS = 30 * 60_000;

/** Fixed at the first repair: what fails from then on isn't old. */
async function readCutoff(storeId: string): Promise<number> {
  const key = `${CUTOFF_KEY}:${storeId}`;
  const marker = await getLocalDbRecord<{ cutoffAtLocal?: string }>("appMeta", key);
  if (marker) return Date.parse(marker.cutoffAtLocal ?? "") || 0;
  const cutoff = Date.now() - CUTOFF_BEFORE_FIRST_REPAIR_MS;
  await putLocalDbRecord("appMeta", { key, storeId, cutoffAtLocal: new Date(cutoff).toISOString() });
  return cutoff;
}

/** Where the device keeps the records of a change. Changes of all others are left alone. */
const ENTITY_STORES: Partial<Record<OutboxEntityType, LocalStoreName[]>> = {
  sale: ["salesPending", "sales"],
  order: ["ordersPending", "orders"],
  finance: ["finances"],
  layaway: ["layaways", "ordersPending", "orders"],
  customer: ["customers"],
  product: ["inventory"],
  supplier: ["suppliers"],
  supplier_purchase: ["supplier_purchases"],
  supplier_payable: ["supplier_payables"],
  supplier_payment: ["supplier_payments"],
  restaurant_order: ["ordersPending", "orders"],
};

/** A change of a record alone, which a person hasn't looked at: no void, and nothing that moves stock. */
function isOrphanedOutboxFailureCandidate(operation: OutboxOperation, cutoff: number): boolean {
  const { status, entityType, operationType, manualReviewAt, payload, createdAtLocal } = operation;
  const movesStock = listStockProducts(payload).length > 0 || asArray(payload.itemsToSell).length > 0;
  const createdAt = Date.parse(createdAtLocal);
  return (
    ["failed", "conflict"].includes(status) &&
    ["create", "update", "upsert"].includes(operationType) &&
    !manualReviewAt &&
    !payload.reversal &&
    payload.type !== "reversal" &&
    !movesStock &&
    entityType in ENTITY_STORES &&
    createdAt > 0 &&
    createdAt <= cutoff
  );
}

/** Whether one of its records still waits for the cloud. */
async function hasLocalOutboxEntity(operation: OutboxOperation): Promise<boolean> {
  for (const { entityType, id } of listTouchedRecords(operation)) {
    for (const storeName of ENTITY_STORES[entityType] ?? []) {
      const record = await getLocalDbRecord(storeName, id);
      const isWaiting = Object.values(WAITING_COPIES).includes(storeName);
      if (record?.storeId === operation.storeId && (isWaiting || isLocallyDirtyRecord(record))) return true;
    }
  }
  return false;
}

function listTouchedRecords({ entityType, entityId, payload }: OutboxOperation) {
  const namedId = toText(payload[`${entityType}Id`]);
  return [{ entityType, id: entityId }, { entityType, id: namedId }, ...listPayloadRecords(payload)];
}
