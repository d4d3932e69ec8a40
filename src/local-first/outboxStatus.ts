import { toText } from "../core/rules/text";
import { updateLocalDbRecord } from "./localDatabase";
import { writeLocalDb } from "./localTransaction";
import { announceOutboxChange } from "./outbox";
import type { OutboxOperation, OutboxStatus } from "./outboxTypes";

export function setOutboxOperationStatus(
  clientMutationId: string,
  status: OutboxStatus,
  extraFields: object = {},
): Promise<OutboxOperation | null> {
  return changeOutboxOperation(clientMutationId, (stored) => ({ ...stored, ...extraFields, status }));
}

/**
 * Marks them in one commit. Returns the ids of those that it marked: a change that was settled since the pass listed it
 * isn't among them.
 */
export async function markOutboxOperationsSyncing(operations: readonly OutboxOperation[]): Promise<Set<string>> {
  const taken = new Set<string>();
  if (operations.length === 0) return taken;
  await writeLocalDb(["outbox"], async (transaction) => {
    const take = async ({ clientMutationId }: OutboxOperation) => {
      const stored = await transaction.get<OutboxOperation>("outbox", clientMutationId);
      if (!stored || stored.status === "synced" || stored.status === "discarded") return;
      taken.add(clientMutationId);
      await transaction.put("outbox", { ...stored, status: "syncing", updatedAtLocal: new Date().toISOString() });
    };
    await Promise.all(operations.map(take));
  });
  announceOutboxChange();
  return taken;
}

export function markOutboxOperationSynced(
  clientMutationId: string,
  extraFields: object = {},
): Promise<OutboxOperation | null> {
  return changeOutboxOperation(clientMutationId, (stored) => settleAsSynced(stored, extraFields));
}

/** The operation as it stands once the cloud has it, for callers that write it in one commit with its records. */
export function settleAsSynced(operation: OutboxOperation, extraFields: object): OutboxOperation {
  const now = new Date().toISOString();
  return { ...operation, ...extraFields, status: "synced", syncedAtLocal: now, updatedAtLocal: now, lastError: "" };
}

export function markOutboxOperationFailed(clientMutationId: string, error: unknown): Promise<OutboxOperation | null> {
  return changeOutboxOperation(clientMutationId, (stored) => ({
    ...stored,
    ...readSyncDiagnostics(error),
    status: "failed",
    retryCount: (Number(stored.retryCount) || 0) + 1,
    lastError: redactOutboxError(error),
  }));
}

export function markOutboxOperationConflict(
  clientMutationId: string,
  error: unknown,
  extraFields: object = {},
): Promise<OutboxOperation | null> {
  return setOutboxOperationStatus(clientMutationId, "conflict", {
    ...extraFields,
    lastError: redactOutboxError(error),
  });
}

/** Null when there is nothing to change, also where a person has discarded it. */
export async function changeOutboxOperation(
  clientMutationId: string,
  change: (stored: OutboxOperation) => OutboxOperation | null,
): Promise<OutboxOperation | null> {
  const changed = await updateLocalDbRecord<OutboxOperation>("outbox", clientMutationId.trim(), (stored) => {
    const operation = stored.status === "discarded" ? null : change(stored);
    return operation && { ...operation, updatedAtLocal: new Date().toISOString() };
  });
  if (changed) announceOutboxChange();
  return changed;
}

/**
 * What the error tells of the step at which an inventory change stopped. Whoever threw it has left out the names of
 * people and products.
 */
function readSyncDiagnostics(error: unknown): { providerResult?: unknown } {
  const isDiagnosed = error instanceof Error && "syncDiagnostics" in error && error.syncDiagnostics;
  return isDiagnosed ? { providerResult: { syncDiagnostics: error.syncDiagnostics } } : {};
}

const MAX_ERROR_LENGTH = 220;

function redactOutboxError(error: unknown): string {
  const message = typeof error === "string" ? error : toText((error as Error | null)?.message);
  return (message || "No se pudo sincronizar")
    .replace(/bearer\s+[\w.~+/=-]+/gi, "bearer [redacted]")
    .replace(/token[:=]\s*[\w.~+/=-]+/gi, "token=[redacted]")
    .slice(0, MAX_ERROR_LENGTH);
}
