import { type Fields, toFields } from "../../core/rules/cloudValues";
import { generateShortId } from "../../core/rules/codes";
import { asArray, firstText, toText } from "../../core/rules/text";
import { getChatMessagePreview, readIds } from "../records/chatMessage";
import { type ChatThread, emptyThread, sortThreads } from "../records/chatThread";
import { readMessages, readPins, shortenMessage } from "../records/storedChat";

/** A person of the store, as its chats store them. */
export interface ChatMember {
  id: string;
  name: string;
}

/**
 * Reads the conversations between a store's staff, which are in one document. If there are none, it returns one for
 * everybody. That contains the messages from the time when a store had only one conversation.
 */
export function readInternalThreads(stored: unknown, members: readonly ChatMember[]): ChatThread[] {
  const chat = toFields(stored);
  const threads = asArray(chat.threads).map((thread) => readThread(toFields(thread), chat));
  if (!threads.length) return [readCommonThread(chat, members)];
  return threads.map((thread) =>
    isCommonThread(thread) ? { ...thread, participants: listEverybody(thread, members) } : thread,
  );
}

/** Returns the store's people as the cloud knew them at the last message. */
export const readTeam = (stored: unknown): ChatMember[] =>
  asArray(toFields(stored).participants).map((member) => {
    const { id, name } = toFields(member);
    return { id: toText(id), name: toText(name) };
  });

/**
 * Returns everybody of the store, also colleagues who came after the first message. The earlier participants stay in
 * front, because the first one manages the group.
 */
function listEverybody({ participants }: ChatThread, members: readonly ChatMember[]): string[] {
  const ids = members.map(({ id }) => id);
  return [...new Set([...participants.filter((id) => ids.includes(id)), ...ids])];
}

const COMMON_THREAD_ID = "general";

/** Whether the conversation is everybody's who belongs to the store. */
export const isCommonThread = ({ id }: { id?: unknown }): boolean => id === COMMON_THREAD_ID;

function readThread(thread: Fields, chat: Fields): ChatThread {
  const type = thread.type === "direct" ? "direct" : "group";
  const messages = readMessages(thread.messages);
  return {
    ...emptyThread,
    id: firstText(thread.id) || generateShortId(),
    type,
    name: toText(thread.name) || (type === "group" ? "Grupo" : ""),
    avatar: toText(thread.avatar),
    participants: readIds(thread.participants),
    createdBy: toText(thread.createdBy),
    pinnedMessageIds: readIds(thread.pinnedMessageIds),
    pinnedBy: readPins(thread.pinnedBy),
    messages,
    createdAt: readTime(thread.createdAt, chat.createdAt),
    updatedAt: readTime(thread.updatedAt, chat.updatedAt),
    lastMessage: toText(thread.lastMessage) || getChatMessagePreview(messages.at(-1)),
  };
}

function readCommonThread(chat: Fields, members: readonly ChatMember[]): ChatThread {
  const messages = readMessages(chat.messages);
  return {
    ...emptyThread,
    id: COMMON_THREAD_ID,
    type: "group",
    name: "General",
    participants: members.map(({ id }) => id),
    pinnedBy: readPins(chat.pinnedBy),
    messages,
    createdAt: readTime(chat.createdAt),
    updatedAt: readTime(chat.updatedAt),
    lastMessage: getChatMessagePreview(messages.at(-1)),
  };
}

const readTime = (...times: unknown[]): string => firstText(...times) || new Date().toISOString();

/**
 * Returns the document for the cloud. Its own list of messages is empty, because the old messages are now in one of the
 * conversations.
 */
export function describeInternalChat(given: readonly ChatThread[], members: readonly ChatMember[]): Fields {
  const threads = sortThreads(given);
  return {
    threads: threads.map(({ typingBy: _passing, messages, ...thread }) => ({
      ...thread,
      messages: messages.map(shortenMessage),
    })),
    messages: [],
    lastMessage: threads[0]?.lastMessage ?? "",
    participants: members.map(({ id, name }) => ({ id, name })),
  };
}
