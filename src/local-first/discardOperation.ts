import { isRecord } from "../core/rules/cloudValues";
import { buildCollectionSyncKey, type CollectionSyncState } from "./collectionSyncState";
import { type LocalStoreName, WAITING_COPIES } from "./localDatabaseSchema";
import type { LocalSettingRecord } from "./localSettings";
import { writeLocalDb } from "./localTransaction";
import type { LocalTransaction } from "./localWork";
import { announceOutboxChange } from "./outbox";
import type { LocalFirstRecordState, OutboxOperation } from "./outboxTypes";
import { listPayloadRecords, listStockProducts } from "./payloadRecords";
import { returningCollections } from "./restoredRecords";

const DISCARD_AFTER_MS = 30 * 60_000;

interface DiscardRequest {
  storeId: string;
  profileId: string;
  now?: number;
}

/** Only a change that was refused or failed, that is old enough, and that this profile made. */
export function canDiscardOutboxOperation(
  operation: OutboxOperation,
  { storeId, profileId, now = Date.now() }: DiscardRequest,
): boolean {
  const createdAt = Date.parse(operation.createdAtLocal);
  return (
    storeId !== "" &&
    operation.storeId === storeId &&
    profileId !== "" &&
    (!operation.profileId || operation.profileId === profileId) &&
    ["failed", "conflict"].includes(operation.status) &&
    createdAt > 0 &&
    now - createdAt >= DISCARD_AFTER_MS
  );
}

/**
 * Gives up a change that the cloud doesn't take. Its records no longer count as unsent, so the cloud's copies replace
 * them.
 */
export async function discardOutboxOperation(clientMutationId: string, request: DiscardRequest): Promise<boolean> {
  const isDiscarded = await writeLocalDb(["outbox", "settings", ...RECORD_STORES], async (transaction) => {
    const operation = await transaction.get<OutboxOperation>("outbox", clientMutationId.trim());
    if (!operation || !canDiscardOutboxOperation(operation, request)) return false;
    await giveUpOperation(transaction, operation);
    await releaseRecords(transaction, operation);
    return true;
  });
  if (isDiscarded) announceOutboxChange();
  return isDiscarded;
}

/** Drops a refused change that has left no mark on any record, once a person has read of it. */
export async function dismissOperation(
  clientMutationId: string,
  isMeant: (operation: OutboxOperation) => boolean,
): Promise<void> {
  await writeLocalDb(["outbox"], async (transaction) => {
    const operation = await transaction.get<OutboxOperation>("outbox", clientMutationId);
    if (operation && isMeant(operation)) await giveUpOperation(transaction, operation);
  });
  announceOutboxChange();
}

/** Marks the change as given up, and keeps nothing of its content but the ids of its records. */
export async function giveUpOperation(transaction: LocalTransaction, operation: OutboxOperation): Promise<void> {
  const now = new Date().toISOString();
  await transaction.put("outbox", {
    ...operation,
    status: "discarded",
    discardedAtLocal: now,
    updatedAtLocal: now,
    payload: keepRecordIds(operation.payload),
    lastError: "",
    type: "",
    subtype: "",
    reversalId: "",
  });
}

function keepRecordIds(payload: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(listPayloadRecords(payload).map(({ entityType, id }) => [entityType, { id }]));
}

/** Where a change can have left its mark on a record. */
const RECORD_STORES: LocalStoreName[] = [...Object.values(WAITING_COPIES), ...returningCollections, "inventory"];

async function releaseRecords(transaction: LocalTransaction, operation: OutboxOperation): Promise<void> {
  const { clientMutationId, storeId, entityId, payload } = operation;
  const ids = [...new Set([entityId, ...listNamedIds(payload)])].filter(Boolean);
  for (const storeName of RECORD_STORES) {
    const records = await Promise.all(
      ids.map((id) => transaction.get<{ id: string; localFirst?: LocalFirstRecordState }>(storeName, id)),
    );
    // A record that was changed again carries the newer change's mark, and goes on waiting for that one.
    const marked = records.filter((record) => record?.localFirst?.clientMutationId === clientMutationId);
    for (const record of marked) {
      const localFirst = { ...record?.localFirst, pendingSync: false, status: "local_undo", conflictReason: "" };
      if (Object.values(WAITING_COPIES).includes(storeName)) await transaction.delete(storeName, record?.id ?? "");
      else await transaction.put(storeName, { ...record, localFirst });
    }
    const hasMovedStock = storeName === "inventory" && listStockProducts(payload).length > 0;
    if (marked.length > 0 || hasMovedStock) await askForAll(transaction, storeId, storeName);
  }
}

/** Whatever a change or a record names: records, and what they were made from. */
export function listNamedIds(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(listNamedIds);
  if (!isRecord(value)) return [];
  return Object.entries(value).flatMap(([name, member]) =>
    typeof member === "string" && /id$/i.test(name) ? [member] : listNamedIds(member),
  );
}

/**
 * Has the whole collection read again. The cloud's copy didn't change, so reading only the changes wouldn't bring it.
 */
async function askForAll(transaction: LocalTransaction, storeId: string, collectionName: string): Promise<void> {
  const key = buildCollectionSyncKey(storeId, collectionName);
  const setting = await transaction.get<LocalSettingRecord>("settings", key);
  if (!setting) return;
  const unread: Partial<CollectionSyncState> = { lastFullSyncAt: "", savedAt: "" };
  await transaction.put("settings", { ...setting, value: { ...(setting.value as CollectionSyncState), ...unread } });
}
