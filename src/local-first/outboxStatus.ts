import { toText } from "../core/rules/text";
import { updateLocalDbRecord } from "./localDatabase";
import { announceOutboxChange } from "./outbox";
import type { OutboxOperation, OutboxStatus } from "./outboxTypes";

/** Null when there is no such operation, or a person has discarded it. */
export function setOutboxOperationStatus(
  clientMutationId: string,
  status: OutboxStatus,
  extraFields: object = {},
): Promise<OutboxOperation | null> {
  return changeOperation(clientMutationId, (stored) => ({ ...stored, ...extraFields, status }));
}

export function markOutboxOperationSyncing(clientMutationId: string): Promise<OutboxOperation | null> {
  return setOutboxOperationStatus(clientMutationId, "syncing");
}

export function markOutboxOperationSynced(
  clientMutationId: string,
  extraFields: object = {},
): Promise<OutboxOperation | null> {
  const syncedAtLocal = new Date().toISOString();
  return setOutboxOperationStatus(clientMutationId, "synced", { ...extraFields, syncedAtLocal, lastError: "" });
}

export function markOutboxOperationFailed(
  clientMutationId: string,
  error: unknown,
  extraFields: object = {},
): Promise<OutboxOperation | null> {
  return changeOperation(clientMutationId, (stored) => ({
    ...stored,
    ...extraFields,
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

async function changeOperation(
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

/** At which step an inventory change stopped. Who throws it has taken out what names people and products. */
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

const DISCARD_AFTER_MS = 30 * 60_000;

interface DiscardRequest {
  storeId: string;
  profileId: string;
  now?: number;
}

/** Only what was refused or failed, a while ago, and by who made it. */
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

const PAYLOAD_RECORDS = ["sale", "order", "finance", "layaway", "customer", "product"];

/** Keeps of the change only which records it was about. */
export async function discardOutboxOperation(clientMutationId: string, request: DiscardRequest): Promise<boolean> {
  const discarded = await changeOperation(clientMutationId, (stored) =>
    canDiscardOutboxOperation(stored, request)
      ? {
          ...stored,
          status: "discarded",
          discardedAtLocal: new Date().toISOString(),
          payload: keepRecordIds(stored.payload),
          lastError: "",
          type: "",
          subtype: "",
          reversalId: "",
        }
      : null,
  );
  return discarded !== null;
}

function keepRecordIds(payload: Record<string, unknown>): Record<string, unknown> {
  const ids = PAYLOAD_RECORDS.flatMap((name) => {
    const record = payload[name] as { id?: unknown } | null | undefined;
    return record?.id ? [[name, { id: record.id }]] : [];
  });
  return Object.fromEntries(ids);
}
