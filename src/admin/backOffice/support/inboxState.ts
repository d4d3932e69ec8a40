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

/** A store's conversation with Quorvi's own people, as they see it. */
export interface SupportInboxThread {
  /** Of account and conversation: in two accounts they may have the same id. */
  key: string;
  id: string;
  /** Its id among all conversations, where the backend gives one. */
  globalId: string;
  clientUid: string;
  storeId: string;
  clientEmail: string;
  clientName: string;
  storeName: string;
  status: string;
  preserved: boolean;
  /** Nobody of Quorvi has read the newest message. */
  unreadDeveloper: boolean;
  hiddenFromSupportInbox: boolean;
  lastMessage: string;
  lastMessageAt: string;
  createdAt: string;
  /** As they were read last; null before that. */
  messages: ChatMessage[] | null;
  /** Which newest message those contain, by its `lastMessageAt`. */
  readUntil: string;
  /** Written in this inbox. Until the cloud has one it is "sent". */
  ownMessages: ChatMessage[];
  /** Of messages that the cloud will never take. */
  refusedIds: string[];
}

const DEVELOPER_ID = supportParticipant.id;

export const buildDeveloperUser = (email: string | null): ChatUser => ({
  ...supportParticipant,
  email: email || supportEmail,
});

/** An account can have several stores, and each answers by its own name. */
export const buildStoreUser = ({ key, storeName, clientName, clientEmail }: SupportInboxThread): ChatUser => ({
  ...buildChatParticipant(null, {
    id: `store-${key}`,
    name: storeName || clientName || "Tienda",
    role: clientEmail || "Cliente",
    email: clientEmail,
  }),
  // Nobody knows whether they are there. What stands below the name tells whose store it is.
  status: clientEmail || "Cliente",
});

/** Reads one of the backend's list. */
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
    ownMessages: [],
    refusedIds: [],
  };
}

/**
 * The backend's new list, with the messages that were read or written here. What was archived is back while it is unread, and
 * nothing goes that holds an answer which is still on its way.
 */
export function takeInboxList(
  stored: readonly unknown[],
  known: readonly SupportInboxThread[],
): readonly SupportInboxThread[] {
  const listed = stored
    .map((row) => {
      const thread = readInboxThread(row);
      const { messages, readUntil, ownMessages, refusedIds } = known.find(({ key }) => key === thread.key) ?? thread;
      return { ...thread, messages, readUntil, ownMessages, refusedIds };
    })
    .filter(({ hiddenFromSupportInbox, unreadDeveloper }) => !hiddenFromSupportInbox || unreadDeveloper);
  const listedKeys = new Set(listed.map(({ key }) => key));
  return [...listed, ...known.filter((thread) => !listedKeys.has(thread.key) && listUnsentMessages(thread).length > 0)];
}

/** Somebody has written since its messages were read, or they never were. */
export const hasNewerMessages = ({ messages, lastMessageAt, readUntil }: SupportInboxThread): boolean =>
  !messages || toChatTime(lastMessageAt) > toChatTime(readUntil);

/** What a message lacks follows from the side that it came from. */
export function readInboxMessages(stored: readonly unknown[], thread: SupportInboxThread): ChatMessage[] {
  const developer = buildDeveloperUser("");
  const store = buildStoreUser(thread);
  return stored.map((message) => {
    const { id: senderId, name: senderName } = toFields(message).from === "developer" ? developer : store;
    return normalizeChatMessage(message, { senderId, senderName });
  });
}

/** An account's own entry in the makers' directory, of that store where it can be found. Two accounts' stores may share an id. */
export function findClient(
  rows: readonly DeveloperClientRecord[],
  { clientUid, storeId }: Pick<SupportInboxThread, "clientUid" | "storeId">,
): DeveloperClientRecord | undefined {
  const own = clientUid ? rows.filter(({ uid }) => uid === clientUid) : rows;
  return own.find((row) => row.storeId === storeId) ?? (clientUid ? own[0] : undefined);
}

/** Of whichever of the account's stores. Only an older conversation that names no account is found by its store. */
export const isThreadOf = (
  { clientUid, storeId }: Pick<SupportInboxThread, "clientUid" | "storeId">,
  client: DeveloperClientRecord,
): boolean => (clientUid ? clientUid === client.uid : storeId !== "" && storeId === client.storeId);

/**
 * As the inbox names them. Older conversations don't say whose they are: the directory does. Where several stores have the same
 * name, it tells who writes: an answer must not go to the wrong one.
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

/** As the chat shows it. */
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
 * What was written in the chat since it got this conversation. The chat hands over all of them at each change, most without their
 * messages: whatever else differs there was never said by anybody.
 */
export function listNewMessages(thread: SupportInboxThread, chat: ChatThread): ChatMessage[] {
  const known = new Set([...listMessages(thread).map(({ id }) => id), ...thread.refusedIds]);
  return chat.messages.filter(({ id, senderId }) => senderId === DEVELOPER_ID && id && !known.has(id));
}

export const listUnsentMessages = ({ ownMessages }: SupportInboxThread): ChatMessage[] =>
  ownMessages.filter(({ status }) => status === "sent");
