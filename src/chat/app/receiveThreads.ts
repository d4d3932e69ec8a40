import type { ChatThread } from "../records/chatThread";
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

/** Where nobody begins conversations, one that the host no longer has is gone. */
function keepPossible({ enableNewChats, threads }: ChatHost, shown: readonly ChatThread[]): readonly ChatThread[] {
  if (enableNewChats) return shown;
  const ids = new Set(threads.map(({ id }) => id));
  return shown.filter(({ id }) => ids.has(id));
}
