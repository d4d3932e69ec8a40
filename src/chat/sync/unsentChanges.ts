import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { LOCAL_FIRST_UPDATED_EVENT } from "../../local-first/outbox";
import { listQueuedChanges, listUnsentIds, readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { layThreadChanges } from "../hosts/threadChanges";
import type { ChatThread } from "../records/chatThread";
import { type ChatKind, chatCollections, readChatChange } from "./chatChange";
import { type UnsentChange, useUnsentChanges } from "./unsentList";

const isChat = (entityType: string): entityType is ChatKind => Object.hasOwn(chatCollections, entityType);

export function addUnsentChange(change: UnsentChange): void {
  useUnsentChanges.setState(({ changes }) => ({
    changes: [...changes.filter(({ id }) => id !== change.id), change],
  }));
}

/** Removes the changes from memory when the account signs out. They stay on the device. */
export const forgetUnsentChanges = (): void => useUnsentChanges.setState({ changes: [] });

export const dropUnsentChange = (id: string): void =>
  useUnsentChanges.setState(({ changes }) => ({ changes: changes.filter((change) => change.id !== id) }));

/**
 * Loads the changes that were still queued when the page was closed, and keeps track of them until the returned
 * function is called.
 */
export function followUnsentChanges(storeId: string): () => void {
  findUnsentChanges(storeId).catch((error) => console.warn("What waits in the chats could not be read:", error));
  window.addEventListener(LOCAL_FIRST_UPDATED_EVENT, settleUnsentChanges);
  return () => window.removeEventListener(LOCAL_FIRST_UPDATED_EVENT, settleUnsentChanges);
}

export async function findUnsentChanges(storeId: string): Promise<void> {
  const queue = (await listQueuedChanges(storeId)).filter(({ entityType }) => isChat(entityType));
  const operations = await readOutboxOperations(queue.map(({ clientMutationId }) => clientMutationId));
  useUnsentChanges.setState(({ changes }) => {
    const known = new Set(changes.map(({ id }) => id));
    const found = operations.flatMap(toUnsentChange).filter(({ id }) => !known.has(id));
    // Changes that were made while loading are newer, so they come last.
    return found.length ? { changes: [...found, ...changes] } : {};
  });
}

/** Whether this person has written something here that the cloud doesn't have yet. */
export async function hasUnsentMessage(storeId: string, profileId: string): Promise<boolean> {
  const operations = await readOutboxOperations(await listUnsentIds(storeId, "chats", profileId));
  return operations.some((operation) => readChatChange(operation)?.threads.some(({ sent }) => sent.length > 0));
}

function toUnsentChange(operation: OutboxOperation): UnsentChange[] {
  const { clientMutationId: id, entityType, storeId, status, remoteResult } = operation;
  const change = readChatChange(operation);
  if (!isChat(entityType) || !change) return [];
  const inCloudSince = status === "synced" ? toText(toFields(remoteResult).updatedAt) : "";
  return [{ ...change, id, kind: entityType, storeId, inCloudSince, isRefused: status === "conflict" }];
}

/** The time for which a sent change is kept. It is long enough for the cloud's own copy to arrive. */
const KEPT_AFTER_SENDING_MS = 60_000;

export async function settleUnsentChanges(): Promise<void> {
  const waiting = useUnsentChanges.getState().changes.filter(({ inCloudSince }) => !inCloudSince);
  if (!waiting.length) return;
  const queue = await listQueuedChanges("").catch(() => null);
  if (!queue) return;
  const queued = new Map(queue.map(({ clientMutationId, status }) => [clientMutationId, status]));
  for (const change of waiting) {
    const isRefused = queued.get(change.id) === "conflict";
    if (queued.has(change.id) && isRefused !== change.isRefused) replace({ ...change, isRefused });
  }
  const settledIds = waiting.map(({ id }) => id).filter((id) => !queued.has(id));
  for (const { clientMutationId, status, remoteResult } of await readOutboxOperations(settledIds).catch(() => [])) {
    if (status === "discarded") dropUnsentChange(clientMutationId);
    else if (status === "synced") noteSent(clientMutationId, toText(toFields(remoteResult).updatedAt));
  }
}

function noteSent(id: string, updatedAt: string): void {
  const inCloudSince = updatedAt || new Date().toISOString();
  useUnsentChanges.setState(({ changes }) => ({
    changes: changes.map((change) => (change.id === id ? { ...change, inCloudSince } : change)),
  }));
  setTimeout(() => dropUnsentChange(id), KEPT_AFTER_SENDING_MS);
}

const replace = (changed: UnsentChange): void =>
  useUnsentChanges.setState(({ changes }) => ({
    changes: changes.map((change) => (change.id === changed.id ? changed : change)),
  }));

/**
 * Returns the conversations as this device knows them. These are the cloud's, last changed at `copiedAt`, with the
 * changes that they don't contain yet.
 */
export function layUnsentChanges(
  threads: readonly ChatThread[],
  changes: readonly UnsentChange[],
  copiedAt: string,
): readonly ChatThread[] {
  return changes
    .filter(({ inCloudSince }) => !inCloudSince || inCloudSince > copiedAt)
    .reduce((current, { threads: changed, personId, inCloudSince }) => {
      const status = inCloudSince ? "delivered" : "sent";
      return layThreadChanges(current, changed, { personId, status });
    }, threads);
}
