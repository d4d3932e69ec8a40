/*
 * Finds or creates a conversation and brings it to the front. Both kinds of new conversation go
 * through `beginThread`, which commits the thread to the store and shows it, while a direct chat
 * that already exists is only shown.
 */
import { getCloudTime } from "../../core/backend/cloudTime";
import { type ChatStore, closeOverlays, commitThreads, openThread } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import { createChatMessageId } from "../records/chatMessage";
import { type ChatThread, emptyThread, isBetweenSameTwo } from "../records/chatThread";

/** Opens the conversation with a person, or starts one. Resolves to its id once the host was asked to save it. */
export async function openDirectChat(store: ChatStore, { id }: Pick<ChatUser, "id">): Promise<string> {
  const ownId = getOwnId(store);
  const wanted = { type: "direct" as const, participants: [ownId, id] };
  const known = store.getState().threads.find((thread) => isBetweenSameTwo(wanted, thread));
  if (!known) return beginThread(store, { id: `c_${createChatMessageId()}`, ...wanted });
  showThread(store, known.id);
  return known.id;
}

/** Starts a group. The person who creates it also manages it. */
export function createGroupChat(
  store: ChatStore,
  { name, memberIds }: { name: string; memberIds: readonly string[] },
): Promise<string> {
  const ownId = getOwnId(store);
  return beginThread(store, {
    id: `g_${createChatMessageId()}`,
    type: "group",
    name: name.trim() || "Nuevo grupo",
    participants: [ownId, ...memberIds],
    createdBy: ownId,
  });
}

/**
 * Without a current user, `openDirectChat` rejects its promise, but `createGroupChat` isn't async
 * and throws at once, before there is a promise to catch.
 */
function getOwnId(store: ChatStore): string {
  const { currentUser } = store.getState();
  if (!currentUser) throw new Error("chat-user-missing");
  return currentUser.id;
}

async function beginThread(store: ChatStore, beginning: Partial<ChatThread> & { id: string }): Promise<string> {
  const now = getCloudTime();
  // The order matters: `beginning` comes last so that its type, participants and name replace the
  // empty defaults.
  const thread = { ...emptyThread, createdAt: now, updatedAt: now, ...beginning };
  // The commit starts before the thread is shown, but its answer is awaited afterwards, so the
  // screen doesn't wait for saving. If saving fails, the caller gets the error with the
  // conversation already opened.
  const answer = commitThreads(store, [thread, ...store.getState().threads]);
  showThread(store, thread.id);
  await answer;
  return thread.id;
}

function showThread(store: ChatStore, threadId: string): void {
  openThread(store, threadId);
  closeOverlays(store, "profile", "chatInfo", "newChatModal");
}
