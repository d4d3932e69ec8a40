import { buildChatParticipant, type ChatUser } from "../../../chat/chatParticipant";
import { supportParticipant } from "../../../chat/hosts/supportChat";
import {
  addMissingMessages,
  type ChatMessage,
  getChatMessagePreview,
  normalizeChatMessage,
  toChatTime,
} from "../../../chat/records/chatMessage";
import { type ChatThread, emptyThread } from "../../../chat/records/chatThread";
import type { DeveloperClientRecord } from "../../../core/rules/accountRecords";
import { toFields } from "../../../core/rules/cloudValues";
import { firstText, toLowerText, toText } from "../../../core/rules/text";
import { supportEmail } from "../../../core/settings/deploymentSettings";

/** A store's conversation with Quorvi's staff, as the staff see it. */
export interface SupportInboxThread {
  /**
   * The uid of the account with the id of the conversation, because conversations of two accounts may have the same id.
   */
  key: string;
  id: string;
  /** The id among all conversations, if the backend gives one. */
  globalId: string;
  clientUid: string;
  storeId: string;
  clientEmail: string;
  clientName: string;
  storeName: string;
  status: string;
  preserved: boolean;
  /** True while nobody of Quorvi's staff has read the newest message. */
  unreadDeveloper: boolean;
  hiddenFromSupportInbox: boolean;
  lastMessage: string;
  lastMessageAt: string;
  createdAt: string;
  /** The messages as they were last read. Null before the first time. */
  messages: ChatMessage[] | null;
  /** The `lastMessageAt` of the newest message in `messages`. */
  readUntil: string;
  /** The state of the conversation in which `messages` were read. The cloud doesn't send them again while it is the same. */
  messagesUpdatedAt: string;
  /** The messages that were written in this inbox. Their status is "sent" until the cloud has them. */
  ownMessages: ChatMessage[];
  /** The ids of messages that the cloud refuses for good. */
  refusedIds: string[];
}

const DEVELOPER_ID = supportParticipant.id;

export const buildDeveloperUser = (email: string | null): ChatUser => ({
  ...supportParticipant,
  email: email || supportEmail,
});

/**
 * Returns the store as a participant of the chat. An account can have several stores, so each answers with its own
 * name.
 */
export const buildStoreUser = ({ key, storeName, clientName, clientEmail }: SupportInboxThread): ChatUser => ({
  ...buildChatParticipant(null, {
    id: `store-${key}`,
    name: storeName || clientName || "Tienda",
    role: clientEmail || "Cliente",
    email: clientEmail,
  }),
  // It isn't known whether they are online, so this line names the store's owner instead.
  status: clientEmail || "Cliente",
});

/** Reads a conversation from the backend's list. */
export function readInboxThread(stored: unknown): SupportInboxThread {
  const thread = toFields(stored);
  const id = firstText(thread.id, thread.storeId);
  const clientUid = firstText(thread.clientUid, thread.ownerUid);
  return {
    key: `${clientUid}:${id}`,
    id,
    globalId: firstText(thread.threadId),
    clientUid,
    storeId: firstText(thread.storeId, id),
    clientEmail: firstText(thread.clientEmail, thread.ownerEmail, thread.adminEmail),
    clientName: firstText(thread.clientName, thread.adminName),
    storeName: firstText(thread.storeName),
    status: firstText(thread.status) || "open",
    preserved: Boolean(thread.preserved || thread.conserved),
    unreadDeveloper: Boolean(thread.unreadDeveloper || thread.unreadForDeveloper),
    hiddenFromSupportInbox: thread.hiddenFromSupportInbox === true,
    lastMessage: toText(thread.lastMessage),
    lastMessageAt: firstText(thread.lastMessageAt, thread.updatedAt, thread.createdAt),
    createdAt: toText(thread.createdAt),
    messages: null,
    readUntil: "",
    messagesUpdatedAt: "",
    ownMessages: [],
    refusedIds: [],
  };
}

/**
 * Returns the backend's new list, with the messages that were already read or written here. Archived conversations
 * return while they are unread. A conversation with messages that aren't sent yet is kept, even if the new list lacks
 * it.
 */
export function takeInboxList(
  stored: readonly unknown[],
  known: readonly SupportInboxThread[],
): readonly SupportInboxThread[] {
  const listed = stored
    .map((row) => {
      const thread = readInboxThread(row);
      const { messages, readUntil, messagesUpdatedAt, ownMessages, refusedIds } =
        known.find(({ key }) => key === thread.key) ?? thread;
      return { ...thread, messages, readUntil, messagesUpdatedAt, ownMessages, refusedIds };
    })
    .filter(({ hiddenFromSupportInbox, unreadDeveloper }) => !hiddenFromSupportInbox || unreadDeveloper);
  const listedKeys = new Set(listed.map(({ key }) => key));
  return [...listed, ...known.filter((thread) => !listedKeys.has(thread.key) && listUnsentMessages(thread).length > 0)];
}

/** Returns true when there are messages that weren't read yet. */
export const hasNewerMessages = ({ messages, lastMessageAt, readUntil }: SupportInboxThread): boolean =>
  !messages || toChatTime(lastMessageAt) > toChatTime(readUntil);

/** Reads the messages. If one lacks its sender, that is derived from its side of the conversation. */
export function readInboxMessages(stored: readonly unknown[], thread: SupportInboxThread): ChatMessage[] {
  const developer = buildDeveloperUser("");
  const store = buildStoreUser(thread);
  return stored.map((message) => {
    const { id: senderId, name: senderName } = toFields(message).from === "developer" ? developer : store;
    return normalizeChatMessage(message, { senderId, senderName });
  });
}

/**
 * Finds the entry of the conversation's account in the directory, if possible the one for its store. The account counts
 * too, because stores of two accounts may have the same id.
 */
export function findClient(
  rows: readonly DeveloperClientRecord[],
  { clientUid, storeId }: Pick<SupportInboxThread, "clientUid" | "storeId">,
): DeveloperClientRecord | undefined {
  const own = clientUid ? rows.filter(({ uid }) => uid === clientUid) : rows;
  return own.find((row) => row.storeId === storeId) ?? (clientUid ? own[0] : undefined);
}

/**
 * Returns true when the conversation belongs to this client's account, with whichever of its stores. Older
 * conversations don't name an account and are compared by store.
 */
export const isThreadOf = (
  { clientUid, storeId }: Pick<SupportInboxThread, "clientUid" | "storeId">,
  client: DeveloperClientRecord,
): boolean => (clientUid ? clientUid === client.uid : storeId !== "" && storeId === client.storeId);

/**
 * Adds names to the conversations. Older ones don't name their client, so the directory is used. When several stores
 * have the same name, the person's name is added, so that no answer goes to the wrong store.
 */
export function nameClients(
  threads: readonly SupportInboxThread[],
  rows: readonly DeveloperClientRecord[],
): SupportInboxThread[] {
  const named = threads.map((thread) => nameClient(thread, rows));
  const names = named.map(({ storeName }) => toLowerText(storeName));
  return named.map((thread, index) => {
    const person = thread.clientName || thread.clientEmail;
    const isOnly = names.filter((name) => name === names[index]).length === 1;
    return isOnly || !person ? thread : { ...thread, storeName: `${thread.storeName} · ${person}` };
  });
}

function nameClient(thread: SupportInboxThread, rows: readonly DeveloperClientRecord[]): SupportInboxThread {
  const client = findClient(rows, thread);
  return {
    ...thread,
    clientEmail: thread.clientEmail || toText(client?.email),
    clientName: thread.clientName || toText(client?.name),
    storeName: thread.storeName || firstText(client?.storeName, client?.name) || "Tienda",
  };
}

const WAITING_STATES = ["pending", "open", "urgent", "payment_review"];

/** Returns the conversation in the form that the chat needs. */
export function toSupportChatThread(thread: SupportInboxThread): ChatThread {
  const messages = listMessages(thread);
  return {
    ...emptyThread,
    id: thread.key,
    name: thread.storeName || thread.clientName || "Tienda",
    participants: [DEVELOPER_ID, buildStoreUser(thread).id],
    messages,
    createdAt: thread.createdAt,
    updatedAt: thread.lastMessageAt,
    lastMessage: thread.lastMessage || getChatMessagePreview(messages.at(-1)),
    lastMessageAt: thread.lastMessageAt,
    preserved: thread.preserved,
    isUnread: thread.unreadDeveloper,
    isUrgent: thread.unreadDeveloper || WAITING_STATES.includes(toLowerText(thread.status)),
  };
}

const listMessages = ({ messages, ownMessages }: SupportInboxThread): ChatMessage[] =>
  addMissingMessages(messages ?? [], ownMessages);

/**
 * Returns the messages that were written in the chat since it received this conversation. After each change the chat
 * hands over all conversations, most of them without their messages, so all other differences are ignored.
 */
export function listNewMessages(thread: SupportInboxThread, chat: ChatThread): ChatMessage[] {
  const known = new Set([...listMessages(thread).map(({ id }) => id), ...thread.refusedIds]);
  return chat.messages.filter(({ id, senderId }) => senderId === DEVELOPER_ID && id && !known.has(id));
}

export const listUnsentMessages = ({ ownMessages }: SupportInboxThread): ChatMessage[] =>
  ownMessages.filter(({ status }) => status === "sent");
