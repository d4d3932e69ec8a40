import type { Fields } from "../../core/rules/cloudValues";
import { MAX_RECORD_BYTES, measureRecordBytes } from "../../core/rules/recordSize";
import { applyChatRetention, findWanted } from "../app/retention";
import { type ChatMessage, getChatMessagePreview, getMessageTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";
import { shortenMessage } from "../records/storedChat";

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

/** Returns the size of what isn't removed to make room: saved and pinned messages, and the groups' photos and names. */
export const measureLasting = (threads: readonly ChatThread[]): number =>
  measureRecordBytes(
    threads.map((thread) => ({ ...thread, messages: thread.messages.filter(findWanted(thread)).map(shortenMessage) })),
  );

/** Returns the size of the files that were sent after a time, without saved and pinned ones. */
export function measureFilesSince(time: number, threads: readonly ChatThread[]): number {
  const files = threads.flatMap((thread) => {
    const isWanted = findWanted(thread);
    return thread.messages.filter((message) => message.fileUrl && getMessageTime(message) > time && !isWanted(message));
  });
  return files.reduce((bytes, { fileUrl }) => bytes + fileUrl.length, 0);
}

/**
 * Reduces the size of the chats. They share one document, and if it didn't fit, no later message could be saved. The
 * oldest photos and files are removed first, and then the oldest messages. Saved and pinned ones come after all others,
 * and messages that nobody else has seen yet are never removed.
 */
function makeRoom(
  threads: readonly ChatThread[],
  missingBytes: number,
  newIds: ReadonlySet<string>,
): readonly ChatThread[] {
  let missing = missingBytes;
  const replaced = new Map<string, ChatMessage | null>();
  for (const messages of listRemovable(threads, newIds)) {
    for (const message of messages) {
      if (missing <= 0) break;
      if (!message.fileUrl) continue;
      replaced.set(message.id, dropFile(message));
      missing -= message.fileUrl.length;
    }
    for (const message of messages) {
      if (missing <= 0) break;
      replaced.set(message.id, null);
      missing -= measureRecordBytes(shortenMessage({ ...message, fileUrl: "" }));
    }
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

/** Returns the messages that can be removed, and then the saved and pinned ones, each oldest first. */
function listRemovable(threads: readonly ChatThread[], newIds: ReadonlySet<string>): ChatMessage[][] {
  const [others, kept]: [ChatMessage[], ChatMessage[]] = [[], []];
  for (const thread of threads) {
    const isWanted = findWanted(thread);
    for (const message of thread.messages) {
      if (!newIds.has(message.id)) (isWanted(message) ? kept : others).push(message);
    }
  }
  return [others, kept].map((messages) => messages.sort((one, other) => getMessageTime(one) - getMessageTime(other)));
}

/** Replaces a file by a text, so that the conversation still shows that there was one. */
const dropFile = (message: ChatMessage): ChatMessage => ({
  ...message,
  type: "text",
  text: `${getChatMessagePreview(message)}: ya no se conserva.`,
  fileUrl: "",
});
