import { isDeviceOnline } from "../../core/native/deviceNetwork";
import { withTimeout } from "../../core/runtime/timeLimits";
import { createClientMutationId, enqueueOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import type { ChatThread } from "../records/chatThread";
import type { ChatChange, ChatKind } from "../sync/chatChange";
import { addUnsentChange, dropUnsentChange } from "../sync/unsentChanges";
import { useUnsentChanges } from "../sync/unsentList";
import type { ChatMember } from "./internalChat";
import { findThreadChanges } from "./threadChanges";

/** The chat and the person who writes in it. */
export interface ChatWriter {
  kind: ChatKind;
  storeId: string;
  personId: string;
  members: ChatMember[];
  isSilent?: boolean;
  author: Pick<OutboxOperationInput, "profileId" | "userId">;
  /** Sends the queued changes to the cloud. */
  sendNow(): void;
}

const titles: Record<ChatKind, string> = { internal_chat: "del equipo", support_chat: "con soporte" };

/**
 * Saves on the device what the person has done since `known`, and sends it. Rejects when it doesn't reach the cloud in
 * time, but it is still sent once there is a network. Resolves to false when nothing has to be saved.
 */
export async function saveThreads(
  { kind, storeId, personId, members, isSilent, author, sendNow }: ChatWriter,
  known: readonly ChatThread[],
  threads: readonly ChatThread[],
): Promise<boolean> {
  const changed = findThreadChanges(known, threads, personId);
  if (!changed.length) return false;
  const id = createClientMutationId(kind);
  const change: ChatChange = { personId, threads: changed, members, isSilent };
  // This comes before the first `await`, so that the next render already contains the change.
  addUnsentChange({ ...change, id, kind, storeId, inCloudSince: "", isRefused: false });
  try {
    await enqueueOutboxOperation({
      ...author,
      clientMutationId: id,
      storeId,
      entityType: kind,
      operationType: "update",
      entityId: `${kind}:${storeId}`,
      payload: { ...change, title: titles[kind] },
    });
  } catch (error) {
    dropUnsentChange(id);
    throw error;
  }
  sendNow();
  if (!isDeviceOnline()) throw new Error("Sin conexión a internet.");
  await withTimeout(waitUntilSent(id), ANSWER_LIMIT_MS);
  return true;
}

const ANSWER_LIMIT_MS = 20_000;

function waitUntilSent(id: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const look = () => {
      const change = useUnsentChanges.getState().changes.find((waiting) => waiting.id === id);
      const isWaiting = change?.inCloudSince === "" && !change.isRefused;
      if (isWaiting) return;
      unsubscribe();
      if (change?.isRefused) reject(new Error("chat-change-refused"));
      else resolve();
    };
    const unsubscribe = useUnsentChanges.subscribe(look);
    look();
  });
}
