import { type ChatThread, isBetweenSameTwo } from "../records/chatThread";
import type { ChatHost } from "./chatHost";
import { keepUnchangedThreads } from "./keepUnchanged";
import { mergeRecentOwnMessages } from "./recentOwnWork";
import { applyChatRetention } from "./retention";

/** Returns the conversations to show after the host has provided a new list. */
export function receiveThreads(host: ChatHost, shown: readonly ChatThread[]): readonly ChatThread[] {
  const received = applyChatRetention(host.threads, host);
  const threads = host.currentUser
    ? mergeRecentOwnMessages(received, keepPossible(host, shown), host.currentUser.id)
    : received;
  return keepUnchangedThreads(threads, shown);
}

/**
 * Removes conversations that the host no longer has, if people can't start any here. Otherwise a missing one may have
 * been joined with another, whose id it then takes.
 */
function keepPossible({ enableNewChats, threads }: ChatHost, shown: readonly ChatThread[]): readonly ChatThread[] {
  const ids = new Set(threads.map(({ id }) => id));
  if (!enableNewChats) return shown.filter(({ id }) => ids.has(id));
  return shown.map((thread) => (ids.has(thread.id) ? thread : { ...thread, id: findLastingId(threads, thread) }));
}

/**
 * Returns the id under which the host keeps the conversation. When two people have both started one with each other,
 * the host keeps only one of them.
 */
export const findLastingId = (threads: readonly ChatThread[], thread: ChatThread): string =>
  (threads.find(({ id }) => id === thread.id) ?? threads.find((other) => isBetweenSameTwo(thread, other)) ?? thread).id;
