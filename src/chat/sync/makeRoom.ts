import type { Fields } from "../../core/rules/cloudValues";
import { MAX_RECORD_BYTES, measureRecordBytes } from "../../core/rules/recordSize";
import { applyChatRetention, findWanted } from "../app/retention";
import { type ChatMessage, getChatMessagePreview, getMessageTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

interface ChatDocument {
  retentionDays: number;
  /** The ids of messages that nobody else has seen yet. */
  newIds: readonly string[];
  describe: (threads: readonly ChatThread[]) => Fields;
}

/** Returns the document of the chats without expired messages, reduced to the size that the cloud accepts. */
export function fitInDocument(
  threads: readonly ChatThread[],
  { retentionDays, newIds, describe }: ChatDocument,
): Fields {
  const current = applyChatRetention(threads, { retentionDays });
  const chat = describe(current);
  const missingBytes = measureRecordBytes(chat) - MAX_RECORD_BYTES;
  return missingBytes > 0 ? describe(makeRoom(current, missingBytes, new Set(newIds))) : chat;
}

/**
 * Reduces the size of the chats. They share one document, and if it didn't fit, no later message could be saved. The
 * oldest photos and files are removed first, and then the oldest messages. Saved and pinned ones come last, and
 * messages that nobody else has seen yet are never removed.
 */
function makeRoom(
  threads: readonly ChatThread[],
  missingBytes: number,
  newIds: ReadonlySet<string>,
): readonly ChatThread[] {
  let missing = missingBytes;
  const replaced = new Map<string, ChatMessage | null>();
  const oldestFirst = listMessages(threads, newIds);
  for (const { message } of oldestFirst) {
    if (missing <= 0) break;
    if (!message.fileUrl) continue;
    replaced.set(message.id, dropFile(message));
    missing -= message.fileUrl.length;
  }
  for (const { message } of oldestFirst) {
    if (missing <= 0) break;
    replaced.set(message.id, null);
    missing -= JSON.stringify({ ...message, fileUrl: "" }).length / 2;
  }
  const replace = (message: ChatMessage) => {
    const replacement = replaced.get(message.id);
    return replacement === undefined ? message : replacement;
  };
  return threads.map((thread) => ({
    ...thread,
    messages: thread.messages.map(replace).filter((message) => message !== null),
  }));
}

function listMessages(threads: readonly ChatThread[], newIds: ReadonlySet<string>) {
  const messages = threads.flatMap((thread) => {
    const isWanted = findWanted(thread);
    return thread.messages
      .filter(({ id }) => !newIds.has(id))
      .map((message) => ({ message, isKept: isWanted(message) }));
  });
  return messages.sort(
    (one, other) =>
      Number(one.isKept) - Number(other.isKept) || getMessageTime(one.message) - getMessageTime(other.message),
  );
}

/** Replaces a file by a text, so that the conversation still shows that there was one. */
const dropFile = (message: ChatMessage): ChatMessage => ({
  ...message,
  type: "text",
  text: `${getChatMessagePreview(message)}: ya no se conserva.`,
  fileUrl: "",
});
