import { drawRandomCharacters } from "../core/rules/codes";
import { toText } from "../core/rules/text";
import { deleteLocalDbRecord, listLocalDbRecords, listLocalDbRecordsByIndex } from "./localDatabase";
import type { LocalStoreName } from "./localDatabaseSchema";
import { writeLocalDb } from "./localTransaction";
import type { OutboxOperation, OutboxOperationInput, OutboxOperationType, OutboxStatus } from "./outboxTypes";

/** Raised on the window whenever the outbox changes, without details. */
export const LOCAL_FIRST_UPDATED_EVENT = "quorvi:local-first-updated";

export function announceOutboxChange(): void {
  window.dispatchEvent(new Event(LOCAL_FIRST_UPDATED_EVENT));
}

export function createClientMutationId(prefix = "op"): string {
  return `${prefix}-${Date.now().toString(36)}-${drawRandomCharacters(8)}`;
}

interface IdempotencyParts {
  storeId?: string;
  entityType?: string;
  operationType?: string;
  entityId?: string;
  /** Where the same record can change more than once, the change's own id: else only the first would be sent. */
  provider?: string;
}

export function buildOutboxIdempotencyKey(parts: IdempotencyParts): string {
  const { storeId, entityType, operationType, entityId, provider } = parts;
  return [storeId, entityType, operationType, entityId, provider]
    .map((part) => toText(part).trim())
    .filter(Boolean)
    .join(":");
}

/** What happens to a record once in its life: a second such change is the first one again, under another id. */
const ONLY_ONCE: OutboxOperationType[] = ["create", "cancel", "deliver", "reverse"];

export function createOutboxOperation(input: OutboxOperationInput): OutboxOperation {
  const { entityType = "order", operationType = "upsert", payload = {}, dependencies, metadata } = input;
  const storeId = toText(input.storeId).trim();
  if (!storeId) throw new Error("local-first-store-id-required");
  if (!entityType.trim()) throw new Error("local-first-entity-type-required");
  if (!operationType.trim()) throw new Error("local-first-operation-type-required");

  const clientMutationId = toText(input.clientMutationId).trim() || createClientMutationId(entityType);
  const entityId = toText(input.entityId || payload.id).trim();
  const isOnlyOnce = entityId !== "" && ONLY_ONCE.includes(operationType);
  const provider = isOnlyOnce ? "" : clientMutationId;
  const now = new Date().toISOString();
  return {
    clientMutationId,
    storeId,
    profileId: toText(input.profileId).trim(),
    userId: toText(input.userId).trim(),
    entityType,
    operationType,
    entityId,
    payload,
    dependencies: (dependencies ?? []).filter(Boolean),
    idempotencyKey:
      input.idempotencyKey || buildOutboxIdempotencyKey({ storeId, entityType, operationType, entityId, provider }),
    status: "pending",
    retryCount: 0,
    lastError: "",
    createdAtLocal: now,
    updatedAtLocal: now,
    ...metadata,
  };
}

export interface LocalWrite {
  storeName: LocalStoreName;
  record: object;
}

/**
 * Keeps a change for the cloud, together with the records that it changes on the device: all in one commit. A change
 * that is known already, by its id or its idempotency key, is neither sent nor written again.
 */
export async function enqueueOutboxOperation(
  input: OutboxOperationInput,
  writes: LocalWrite[] = [],
): Promise<{ operation: OutboxOperation; deduplicated: boolean }> {
  const operation = structuredClone(createOutboxOperation(input));
  const { clientMutationId, idempotencyKey } = operation;
  const storeNames = new Set<LocalStoreName>(["outbox", ...writes.map(({ storeName }) => storeName)]);
  const known = await writeLocalDb([...storeNames], async (transaction) => {
    const sameChange = await transaction.get<OutboxOperation>("outbox", clientMutationId);
    if (sameChange) return sameChange;
    const sameKey = await transaction.list<OutboxOperation>("outbox", "idempotencyKey", idempotencyKey);
    const live = sameKey.find(({ status }) => status !== "discarded");
    if (live) return live;
    await transaction.put("outbox", operation);
    await Promise.all(writes.map(({ storeName, record }) => transaction.put(storeName, record)));
    return null;
  });
  if (known) return { operation: known, deduplicated: true };
  announceOutboxChange();
  return { operation, deduplicated: false };
}

interface OutboxFilter {
  status?: OutboxStatus;
  storeId?: string;
}

export async function listOutboxOperations({ status, storeId }: OutboxFilter = {}): Promise<OutboxOperation[]> {
  if (!status && !storeId) return listLocalDbRecords("outbox");
  if (!status) return listLocalDbRecordsByIndex("outbox", "storeId", storeId ?? "");
  const operations = await listLocalDbRecordsByIndex<OutboxOperation>("outbox", "status", status);
  return operations.filter((operation) => !storeId || operation.storeId === storeId);
}

const WAITING_STATUSES: OutboxStatus[] = ["pending", "syncing", "failed", "conflict"];

export async function countPendingOutboxOperations(storeId: string): Promise<number> {
  const waiting = await Promise.all(WAITING_STATUSES.map((status) => listOutboxOperations({ status, storeId })));
  return waiting.flat().length;
}

/** With the copy that the decision to delete was based on, only an operation that hasn't changed since. */
export async function deleteOutboxOperation(
  clientMutationId: string,
  expectedOperation?: OutboxOperation,
): Promise<boolean> {
  const isExpected = (stored: object | undefined) =>
    !expectedOperation || JSON.stringify(stored) === JSON.stringify(expectedOperation);
  const deleted = await deleteLocalDbRecord("outbox", clientMutationId.trim(), isExpected);
  if (deleted) announceOutboxChange();
  return deleted;
}
