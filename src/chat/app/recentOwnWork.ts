import { getCloudTime } from "../../core/backend/cloudTime";
import { addMissingMessages, type ChatMessage, describeChatMessage, getMessageTime } from "../records/chatMessage";
import { type ChatThread, getThreadTime, sortThreads } from "../records/chatThread";

/** The longest time that the cloud may need to return what somebody wrote here. */
const ECHO_MS = 120_000;

/** Adds the person's recent messages and conversations to those of the host, which may not contain them yet. */
export function mergeRecentOwnMessages(
  received: readonly ChatThread[],
  shown: readonly ChatThread[],
  ownId: string,
): readonly ChatThread[] {
  const since = Date.parse(getCloudTime()) - ECHO_MS;
  const isRecentOwn = (message: ChatMessage) =>
    message.senderId === ownId && message.id !== "" && getMessageTime(message) >= since;
  const shownById = new Map(shown.map((thread) => [thread.id, thread]));
  const threads = received.map((thread) => {
    const recent = shownById.get(thread.id)?.messages.filter(isRecentOwn) ?? [];
    shownById.delete(thread.id);
    return addMissing(thread, recent);
  });
  const own = [...shownById.values()].filter(
    (thread) => getThreadTime(thread) >= since || thread.messages.some(isRecentOwn),
  );
  return sortThreads([...threads, ...own]);
}

function addMissing(thread: ChatThread, recent: ChatMessage[]): ChatThread {
  const messages = addMissingMessages(thread.messages, recent);
  if (messages === thread.messages) return thread;
  const last = messages.at(-1);
  return {
    ...thread,
    messages,
    lastMessage: describeChatMessage(last),
    updatedAt: last?.createdAt || thread.updatedAt,
  };
}
