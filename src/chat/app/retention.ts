import { getCloudTime } from "../../core/backend/cloudTime";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { DAY_MS } from "../keptDays";
import { type ChatMessage, getMessageTime, toChatTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

interface Retention {
  retentionDays: number;
  permanentHistory?: boolean;
}

/**
 * Returns the time of the oldest message. It is remembered per list, because finding it reads all messages, and most
 * changes of a conversation leave the list as it is.
 */
const getOldestTime = rememberPerRecord((messages: readonly ChatMessage[]) =>
  messages.reduce((oldest, message) => Math.min(oldest, getMessageTime(message)), Number.POSITIVE_INFINITY),
);

/**
 * Returns a function that recognises saved and pinned messages, including those from before each person had their own.
 */
export function findWanted({ pinnedBy, pinnedMessageIds }: ChatThread): (message: ChatMessage) => boolean {
  const pinnedIds = new Set([...pinnedMessageIds, ...Object.values(pinnedBy).flat()]);
  return ({ id, saved, savedBy }) => saved || savedBy.length > 0 || pinnedIds.has(id);
}

/**
 * Removes messages that are too old. Pinned and saved ones remain, and so do all messages of a conversation that
 * support has preserved. Conversations that lose nothing stay the same objects. This uses the cloud's time, because a
 * phone whose clock is a month ahead would otherwise empty all chats.
 */
export function applyChatRetention<Thread extends ChatThread>(
  threads: readonly Thread[],
  { retentionDays, permanentHistory = false }: Retention,
): readonly Thread[] {
  if (permanentHistory || !(retentionDays > 0)) return threads;
  const now = Date.parse(getCloudTime());
  return threads.map((thread) => {
    if (thread.preserved || toChatTime(thread.retainedUntil ?? "") > now) return thread;
    const oldestKept = now - retentionDays * DAY_MS;
    if (getOldestTime(thread.messages) >= oldestKept) return thread;
    const isWanted = findWanted(thread);
    const isKept = (message: ChatMessage) => getMessageTime(message) >= oldestKept || isWanted(message);
    return thread.messages.every(isKept) ? thread : { ...thread, messages: thread.messages.filter(isKept) };
  });
}
