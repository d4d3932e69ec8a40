import { isDeviceOnline } from "../core/native/deviceNetwork";
import { drawRandomCharacters } from "../core/rules/codes";
import { withTimeout } from "../core/runtime/timeLimits";
import { putLocalDbRecord } from "./localDatabase";
import { LOCAL_FIRST_UPDATED_EVENT } from "./outbox";
import { listUnsentIds, type OutboxLane, readOutboxOperations } from "./outboxQueue";
import {
  markOutboxOperationConflict,
  markOutboxOperationFailed,
  markOutboxOperationSynced,
  markOutboxOperationsSyncing,
} from "./outboxStatus";
import type { OutboxOperation } from "./outboxTypes";
import { carriesFile } from "./payloadRecords";
import { isRecoverableInventoryOutboxOperation } from "./recoverableInventoryEdit";
import { listStockRetries } from "./stockRetries";
import type { OutboxHandlerResult, OutboxHandlerTable } from "./sync/outboxHandlerTable";

/**
 * Sends what waits on the device to the cloud, oldest first and one after the other:
 *
 *   pending, failed ──> syncing ──> synced
 *                          ├──────> failed     the next pass tries again
 *                          └──────> conflict   a person decides, or new stock cures it
 *
 * A page that closes leaves its operation in "syncing", and the next pass takes it again.
 */
interface OutboxSyncSummary {
  synced: number;
  failed: number;
  conflicts: number;
  /** Without a handler, or discarded meanwhile. */
  skipped: number;
  reason?: "offline";
}

interface OutboxPass {
  /** Without one, every store's operations are sent. */
  storeId: string;
  handlers: OutboxHandlerTable;
  /** Which of its changes; the business itself if nothing is said. */
  lane?: OutboxLane;
  /** Whose changes; everybody's if nothing is said. */
  profileId?: string;
  maxOperations?: number;
  /** Sends this change of a product and nothing else, also when it was refused before. */
  inventoryRetryMutationId?: string;
}

interface ListedPass extends OutboxPass {
  /** All that waits when a turn begins, in the order in which it goes. */
  ids: readonly string[];
  /** What the cloud will answer to files that others have overtaken, by the ids of their changes. */
  begun: Map<string, Promise<OutboxHandlerResult>>;
}

const runningPasses = new Map<string, Promise<OutboxSyncSummary>>();

/** One pass at a time for each store and lane. Who asks during a pass gets its outcome; a change to be retried waits for its end. */
export async function runOutboxSyncExclusive(pass: OutboxPass): Promise<OutboxSyncSummary> {
  const { storeId, lane = "business", inventoryRetryMutationId } = pass;
  const name = `${lane}:${storeId}`;
  const running = runningPasses.get(name);
  if (running && !inventoryRetryMutationId) return running;
  if (running) {
    await running;
    return runOutboxSyncExclusive(pass);
  }
  const started = runOutboxSync(pass).finally(() => runningPasses.delete(name));
  runningPasses.set(name, started);
  return started;
}

export async function runOutboxSync(pass: OutboxPass): Promise<OutboxSyncSummary> {
  const summary: OutboxSyncSummary = { synced: 0, failed: 0, conflicts: 0, skipped: 0 };
  if (!isDeviceOnline()) return { ...summary, reason: "offline" };
  const { storeId, lane, profileId } = pass;
  const begun: ListedPass["begun"] = new Map();
  let isOvertaken: boolean;
  do {
    // What has failed is tried again.
    summary.failed = 0;
    const listed = { ...pass, begun, ids: await listUnsentIds(storeId, lane, profileId) };
    isOvertaken = await sendTurn(await listTurn(listed), listed, summary);
    if (!isOvertaken && lane !== "chats") await sendTurn(await listStockRetries(storeId), listed, summary);
  } while (isOvertaken);
  await writeSyncLog({ storeId, summary });
  return summary;
}

const DEFAULT_MAX_OPERATIONS = 20;

/** How often each has failed since the page opened. */
const failures = new Map<string, number>();

/** What this pass sends. Where more waits than it takes, those that keep failing let the others go first. */
async function listTurn({
  storeId,
  ids,
  maxOperations,
  inventoryRetryMutationId,
}: ListedPass): Promise<OutboxOperation[]> {
  if (inventoryRetryMutationId) {
    const [operation] = await readOutboxOperations([inventoryRetryMutationId]);
    const mayRetry = operation?.storeId === storeId && isRecoverableInventoryOutboxOperation(operation);
    return mayRetry ? [operation] : [];
  }
  const countFailures = (id: string) => failures.get(id) ?? 0;
  const turn = new Set(
    ids
      .toSorted((one, other) => countFailures(one) - countFailures(other))
      .slice(0, maxOperations || DEFAULT_MAX_OPERATIONS),
  );
  return readOutboxOperations(ids.filter((id) => turn.has(id)));
}

/**
 * What was sold stays sold while it waits. So a pass takes all new records at once, and sends each without waiting for the
 * device in between. Any other change is taken when its turn comes: until then a payment can be undone. Returns whether something came
 * that goes before the rest.
 */
async function sendTurn(
  turn: readonly OutboxOperation[],
  pass: ListedPass,
  summary: OutboxSyncSummary,
): Promise<boolean> {
  const isNew = ({ operationType }: OutboxOperation) => operationType === "create";
  const takenAtOnce = await markOutboxOperationsSyncing(turn.filter(isNew));
  for (const operation of turn) {
    const taken = isNew(operation) ? takenAtOnce : await markOutboxOperationsSyncing([operation]);
    const outcome = taken.has(operation.clientMutationId) ? await sendOperation(operation, pass, turn) : "skipped";
    if (outcome === "overtaken") return true;
    summary[outcome]++;
  }
  return false;
}

/** A handler that never ends, as the cloud's own calls can without a network, would hold up all that comes after. */
const HANDLER_LIMIT_MS = 90_000;

type Outcome = "synced" | "failed" | "conflicts" | "skipped" | "overtaken";

async function sendOperation(
  operation: OutboxOperation,
  pass: ListedPass,
  turn: readonly OutboxOperation[],
): Promise<Outcome> {
  const { clientMutationId } = operation;
  const handle = resolveOutboxHandler(pass.handlers, operation);
  if (!handle) {
    await markOutboxOperationConflict(clientMutationId, "sync-handler-not-available", { requiresManualReview: true });
    return "skipped";
  }
  const mayWait = carriesFile(operation.payload) && !pass.inventoryRetryMutationId;
  const others = mayWait ? watchForOthers(pass, clientMutationId) : undefined;
  const begun = pass.begun.get(clientMutationId);
  pass.begun.delete(clientMutationId);
  try {
    const answer = begun ?? withTimeout(handle(operation, turn), HANDLER_LIMIT_MS);
    const result = await (others ? Promise.race([answer, others.haveCome]) : answer);
    if (result === "overtaken") {
      pass.begun.set(clientMutationId, answer);
      return result;
    }
    const summary = result.summary ?? null;
    if (result.conflict) {
      await markOutboxOperationConflict(clientMutationId, result.error, { providerResult: summary });
      return "conflicts";
    }
    if (!result.isNoted) noteSynced(clientMutationId, summary);
    return "synced";
  } catch (error) {
    failures.set(clientMutationId, (failures.get(clientMutationId) ?? 0) + 1);
    await markOutboxOperationFailed(clientMutationId, error);
    return "failed";
  } finally {
    others?.stop();
  }
}

/**
 * No sale waits behind a photo: as soon as something comes that goes before it, that is sent. The photo goes on by itself meanwhile, and
 * isn't sent a second time.
 */
function watchForOthers({ storeId, lane, profileId, ids }: ListedPass, clientMutationId: string) {
  const known = new Set(ids);
  let stop = () => {};
  const haveCome = new Promise<"overtaken">((resolve) => {
    const look = async () => {
      const unsent = await listUnsentIds(storeId, lane, profileId).catch(() => [clientMutationId]);
      const place = unsent.indexOf(clientMutationId);
      if (unsent.some((id, index) => index < place && !known.has(id))) resolve("overtaken");
    };
    void look();
    window.addEventListener(LOCAL_FIRST_UPDATED_EVENT, look);
    stop = () => window.removeEventListener(LOCAL_FIRST_UPDATED_EVENT, look);
  });
  return { haveCome, stop };
}

/**
 * The next change goes out while the device is still writing this down: whoever asks the outbox meanwhile is answered
 * after that. What can't be written is sent again, and found in the cloud.
 */
function noteSynced(clientMutationId: string, remoteResult: object | null): void {
  markOutboxOperationSynced(clientMutationId, { remoteResult, requiresManualReview: false }).catch((error) => {
    console.warn("The device could not note that the cloud has a change:", error);
  });
}

function resolveOutboxHandler(
  handlers: OutboxHandlerTable,
  { entityType, operationType }: OutboxOperation,
): OutboxHandlerTable[string] | undefined {
  return handlers[`${entityType}:${operationType}`] ?? handlers[entityType] ?? handlers.default;
}

interface SyncLog {
  storeId: string;
  summary: OutboxSyncSummary;
}

function writeSyncLog(entry: SyncLog): Promise<object> {
  const id = `sync-${Date.now()}-${drawRandomCharacters(6)}`;
  return putLocalDbRecord("syncLogs", { id, createdAtLocal: new Date().toISOString(), ...entry });
}
