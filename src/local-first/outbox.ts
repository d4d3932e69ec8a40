import { getAccountDataOwner } from "../core/backend/accountDataOwner";
import { drawRandomCharacters } from "../core/rules/codes";
import { toText } from "../core/rules/text";
import { readStored, writeStored } from "../core/runtime/deviceStorage";
import { deleteLocalDbRecord, listLocalDbRecords, listLocalDbRecordsByIndex } from "./localDatabase";
import type { LocalStoreName } from "./localDatabaseSchema";
import { writeLocalDb } from "./localTransaction";
import type { LocalWork } from "./localWork";
import type { OutboxOperation, OutboxOperationInput, OutboxOperationType, OutboxStatus } from "./outboxTypes";

/** Raised on the window whenever the outbox changes, without details. */
export const LOCAL_FIRST_UPDATED_EVENT = "quorvi:local-first-updated";

export function announceOutboxChange(): void {
  window.dispatchEvent(new Event(LOCAL_FIRST_UPDATED_EVENT));
}

export function createClientMutationId(prefix = "op"): string {
  return `${prefix}-${createMutationMark()}`;
}

/** The part that is different for every change. */
export function createMutationMark(): string {
  return `${Date.now().toString(36)}-${drawRandomCharacters(8)}`;
}

/**
 * When a change was made, by the mark in its id or the hour in that of a step of made-to-order work. Zero for an id that tells nothing of
 * it, such as that of a void.
 */
export function getMutationTime(clientMutationId: string): number {
  const time = /(?:^|-)([0-9a-z]{8})-(?!canceled$)[0-9a-z]{8}$/.exec(clientMutationId)?.[1];
  if (time) return Number.parseInt(time, 36);
  const [, day, hour] = /-(\d{8})T(\d{9})Z$/.exec(clientMutationId) ?? [];
  if (!day || !hour) return 0;
  const date = day.replace(/(....)(..)(..)/, "$1-$2-$3");
  return Date.parse(`${date}T${hour.replace(/(..)(..)(..)(...)/, "$1:$2:$3.$4")}Z`) || 0;
}

interface IdempotencyParts {
  storeId?: string;
  entityType?: string;
  operationType?: string;
  entityId?: string;
  /**
   * The change's own id, for a record that can change more than once: without it, its second change would pass for a
   * repetition of the first, and not be sent.
   */
  provider?: string;
}

export function buildOutboxIdempotencyKey(parts: IdempotencyParts): string {
  const { storeId, entityType, operationType, entityId, provider } = parts;
  return [storeId, entityType, operationType, entityId, provider]
    .map((part) => toText(part).trim())
    .filter(Boolean)
    .join(":");
}

/** Happens to a record only once. A second such change is the first one under another id, and isn't sent. */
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
    ownerUid: getAccountDataOwner(),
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
    // What is made again from a stored record has its place by the record's time.
    turnAt: metadata && "createdAtLocal" in metadata ? undefined : takeTurn(),
    ...metadata,
  };
}

const LAST_TURN_KEY = "quorvi-outbox-last-turn";
/** The browser writes its small storage to the disk late: a power cut takes the last changes' turns with it. */
const UNWRITTEN_MS = 5 * 60_000;
let lastTurnAt = 0;

/**
 * Changes go up in the order in which they were made: a payment before its removal, also where both are of one moment, or
 * somebody set the clock back in between. A computer with an empty battery does so at each start.
 */
function takeTurn(): number {
  const lastStored = Number(readStored(LAST_TURN_KEY)) || 0;
  const earliest = lastTurnAt ? Math.max(lastTurnAt, lastStored) + 1 : lastStored && lastStored + UNWRITTEN_MS;
  lastTurnAt = Math.max(Date.now(), earliest);
  writeStored(LAST_TURN_KEY, String(lastTurnAt));
  return lastTurnAt;
}

interface LocalWrite {
  storeName: LocalStoreName;
  record: object;
}

interface EnqueuedOperation {
  operation: OutboxOperation;
  deduplicated: boolean;
}

/**
 * Keeps a change for the cloud, together with the records that it changes on the device: all in one commit. A change
 * that is known already, by its id or its idempotency key, is neither sent nor written again.
 */
export function enqueueOutboxOperation(
  input: OutboxOperationInput,
  writes: LocalWrite[] = [],
): Promise<EnqueuedOperation> {
  const storeNames = writes.map(({ storeName }) => storeName);
  return commitOutboxOperation(input, storeNames, async (transaction) => {
    await Promise.all(writes.map(({ storeName, record }) => transaction.put(storeName, record)));
    return input.payload ?? {};
  });
}

/** Keeps new changes of many records in one commit: a commit for each would take minutes. */
export async function enqueueNewOperations(
  changes: readonly { input: OutboxOperationInput; writes: LocalWrite[] }[],
): Promise<void> {
  const storeNames = changes.flatMap(({ writes }) => writes.map(({ storeName }) => storeName));
  await writeLocalDb([...new Set<LocalStoreName>(["outbox", ...storeNames])], (transaction) =>
    Promise.all(
      changes.flatMap(({ input, writes }) => [
        transaction.put("outbox", createOutboxOperation(input)),
        ...writes.map(({ storeName, record }) => transaction.put(storeName, record)),
      ]),
    ),
  );
  announceOutboxChange();
}

/**
 * Keeps a change whose content depends on what the device holds at that moment: the work reads and writes the records,
 * and returns the payload.
 */
export async function commitOutboxOperation(
  input: OutboxOperationInput,
  storeNames: readonly LocalStoreName[],
  work: LocalWork<object>,
  signal?: AbortSignal,
): Promise<EnqueuedOperation> {
  const planned = createOutboxOperation(input);
  const { clientMutationId, idempotencyKey } = planned;
  const keep: LocalWork<OutboxOperation> = async (transaction) => {
    const looking = Promise.all([
      transaction.get<OutboxOperation>("outbox", clientMutationId),
      transaction.list<OutboxOperation>("outbox", "idempotencyKey", idempotencyKey),
    ]).then(([sameChange, sameKey]) => {
      const known = sameChange ?? sameKey.find(({ status }) => status !== "discarded");
      if (known) throw new KnownChange(known);
    });
    const writing = work(transaction).then(async (payload) => {
      const operation: OutboxOperation = { ...planned, payload: { ...payload } };
      await transaction.put("outbox", operation);
      return operation;
    });
    // A sale waits for this, so the records are written while the outbox is searched. If the change is known already,
    // that ends the transaction, and nothing written stays.
    const [operation] = await Promise.all([writing, looking]);
    return operation;
  };
  try {
    const operation = await writeLocalDb([...new Set<LocalStoreName>(["outbox", ...storeNames])], keep, signal);
    announceOutboxChange();
    return { operation, deduplicated: false };
  } catch (error) {
    if (error instanceof KnownChange) return { operation: error.operation, deduplicated: true };
    throw error;
  }
}

/** Ends the commit that would keep a change twice. */
class KnownChange extends Error {
  constructor(readonly operation: OutboxOperation) {
    super("local-first-change-known");
  }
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

/** Given the copy on which the decision to delete was based, deletes the operation only if it hasn't changed since. */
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
