import { getCloudTime } from "../../core/backend/cloudTime";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { DAY_MS } from "../keptDays";
import { type ChatMessage, getMessageTime, toChatTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

interface Retention {
  retentionDays: number;
  permanentHistory?: boolean;
}

/** All messages of a conversation are looked through at each of its changes, and most changes are none of theirs. */
const getOldestTime = rememberPerRecord((messages: readonly ChatMessage[]) =>
  messages.reduce((oldest, message) => Math.min(oldest, getMessageTime(message)), Number.POSITIVE_INFINITY),
);

/** What somebody saved or pinned, also when that wasn't noted by person yet. */
export function findWanted({ pinnedBy, pinnedMessageIds }: ChatThread): (message: ChatMessage) => boolean {
  const pinnedIds = new Set([...pinnedMessageIds, ...Object.values(pinnedBy).flat()]);
  return ({ id, saved, savedBy }) => saved || savedBy.length > 0 || pinnedIds.has(id);
}

/**
 * Takes out what is too old. What somebody pinned or saved stays, and so does all of a conversation that support keeps. One that
 * loses nothing stays the same object. The cloud's clock counts: a phone whose calendar is a month ahead would empty all chats.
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
