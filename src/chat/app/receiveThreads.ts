import { type ChatThread, isBetweenSameTwo } from "../records/chatThread";
import type { ChatHost } from "./chatHost";
import { keepUnchangedThreads } from "./keepUnchanged";
import { mergeRecentOwnMessages } from "./recentOwnWork";
import { applyChatRetention } from "./retention";

/** What the screen shows once the host gives a new list. */
export function receiveThreads(host: ChatHost, shown: readonly ChatThread[]): readonly ChatThread[] {
  const received = applyChatRetention(host.threads, host);
  const threads = host.currentUser
    ? mergeRecentOwnMessages(received, keepPossible(host, shown), host.currentUser.id)
    : received;
  return keepUnchangedThreads(threads, shown);
}

/** Where nobody begins conversations, one that the host no longer has is gone. Elsewhere it may be part of another by now. */
function keepPossible({ enableNewChats, threads }: ChatHost, shown: readonly ChatThread[]): readonly ChatThread[] {
  const ids = new Set(threads.map(({ id }) => id));
  if (!enableNewChats) return shown.filter(({ id }) => ids.has(id));
  return shown.map((thread) => (ids.has(thread.id) ? thread : { ...thread, id: findLastingId(threads, thread) }));
}

/** Of a conversation that both people began, the host keeps one. */
export const findLastingId = (threads: readonly ChatThread[], thread: ChatThread): string =>
  (threads.find(({ id }) => id === thread.id) ?? threads.find((other) => isBetweenSameTwo(thread, other)) ?? thread).id;
