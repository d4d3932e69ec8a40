/*
 * Turns a change to the chats into one notification request for each new message in it. The change
 * supplies the writer and the messages, while the stored conversation decides who is addressed.
 * The requests are started without waiting for them, so the caller learns nothing of their
 * outcome.
 */
import { notificationDispatchClient } from "../../core/backend/notificationDispatch";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { findChangedPlace } from "../hosts/threadChanges";
import type { ChatThread } from "../records/chatThread";
import type { ChatChange } from "./chatChange";

/**
 * Sends notices about new messages. This happens only when the cloud has them, so that whoever opens a notice finds its
 * message, even one that was written offline.
 */
export function tellOthers(
  { personId, threads, members, isSilent }: ChatChange,
  stored: readonly ChatThread[],
  { storeId, userId }: OutboxOperation,
  { ownerUid }: SyncSession,
): void {
  if (isSilent) return;
  for (const change of threads) {
    const thread = stored[findChangedPlace(stored, change)];
    if (!thread) continue;
    const { id: threadId, participants } = thread;
    // A conversation without participants is addressed to all members of the change. For
    // participants "ana" and "luis" and a message by "ana", only "luis" remains as a target.
    const readers = participants.length ? participants : members.map(({ id }) => id);
    const targetProfileIds = readers.filter((id) => id && id !== personId);
    if (!targetProfileIds.length) continue;
    for (const { id } of change.sent) {
      // The key joins store, conversation and message, so sending the same message again gives the
      // same key.
      void notificationDispatchClient.dispatchChat({
        eventType: "internal_chat_message_received",
        storeId,
        ownerUid,
        actorUserId: userId || ownerUid,
        actorProfileId: personId,
        targetUserIds: [ownerUid],
        targetProfileIds,
        threadId,
        route: "/?open=chats",
        sourceModule: "internal_chat",
        dedupeKey: `internal_chat_message_received:${storeId}:${threadId}:${id}`,
      });
    }
  }
}
