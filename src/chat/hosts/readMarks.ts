import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { noteReader } from "../messages/messageChanges";
import { readIds } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";
import { readInternalThreads } from "./internalChat";

/**
 * The messages that a person has read and that don't say so themselves yet. Each person has a small record of their own
 * beside the store's chats, so that reading doesn't write all conversations, which every device would then load again.
 * The next message that somebody writes takes these marks into the conversations.
 *
 * The record lists messages instead of a time, because one that was written offline arrives among older ones that were
 * read long ago.
 */
export interface ReadMark {
  id: string;
  storeId: string;
  readerId: string;
  messageIds: string[];
  updatedAt: string;
}

export const getReadMarkId = (storeId: string, personId: string): string => `read_${storeId}_${personId}`;

/** Returns true for the records about reading among all that a store has about its chats. */
export const isReadMark = (row: unknown): boolean => toText(toFields(row).readerId) !== "";

/** The people who have read a message, by its id. */
export type Readers = ReadonlyMap<string, readonly string[]>;

export function listReaders(rows: readonly unknown[]): Readers {
  const readers = new Map<string, string[]>();
  for (const { readerId, messageIds } of rows.filter(isReadMark).map(toFields)) {
    for (const id of readIds(messageIds)) readers.set(id, [...(readers.get(id) ?? []), toText(readerId)]);
  }
  return readers;
}

/** Notes in the messages who has read them. Conversations that say so already stay the same objects. */
export function layReadMarks(threads: readonly ChatThread[], readers: Readers): readonly ChatThread[] {
  if (!readers.size) return threads;
  return threads.map((thread) => {
    const messages = thread.messages.map((message) => (readers.get(message.id) ?? []).reduce(noteReader, message));
    return messages.every((message, place) => message === thread.messages[place]) ? thread : { ...thread, messages };
  });
}

/**
 * Returns which messages a person's record has to list from now on, after they have read some more. `chat` is the
 * device's copy of the conversations. Messages that have taken over the mark are left out, and so are deleted ones: a
 * copy that is newer than the record has all that it lists.
 */
export function continueReadMark(stored: Fields, newIds: readonly string[], chat: Fields, personId: string): string[] {
  const messages = readInternalThreads(chat, []).flatMap((thread) => thread.messages);
  const known = new Map(messages.map((message) => [message.id, message]));
  const isCopyNewer = toText(chat.updatedAt) > toText(stored.updatedAt);
  const isNeeded = (id: string) => {
    const message = known.get(id);
    return message ? !message.readBy.includes(personId) : !isCopyNewer;
  };
  return [...new Set([...readIds(stored.messageIds).filter(isNeeded), ...newIds])];
}
