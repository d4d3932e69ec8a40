import { describeSupportChat, describeSupportMessage, readSupportThread } from "../../src/chat/hosts/supportChat";
import { layThreadChanges } from "../../src/chat/hosts/threadChanges";
import { SUPPORT_CHAT_DAYS } from "../../src/chat/keptDays";
import { type ChatMessage, getChatMessagePreview } from "../../src/chat/records/chatMessage";
import { getTimeAfter } from "../../src/chat/sync/dateArrival";
import { fitInDocument } from "../../src/chat/sync/makeRoom";
import { toFields } from "../../src/core/rules/cloudValues";
import { MAX_RECORD_BYTES, measureRecordBytes } from "../../src/core/rules/recordSize";
import { asArray } from "../../src/core/rules/text";
import type { PersonChange } from "../chats/personChanges";
import { correctQuote } from "../chats/sentMessages";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";

/**
 * The collection of what Quorvi's staff see of conversations in their inbox, and what they have decided about them.
 * Only functions read and write it. So the list is small, and no store can say there who it is. The messages are in the
 * store's `support_chats`, which its devices share.
 */
export const SUPPORT_THREADS = "support_threads";
const SUPPORT_CHATS = "support_chats";

/** The side that writes: Quorvi's own staff, or the store. */
export type SupportSide = "developer" | "store";

export type SupportMessage = ChatMessage & { from: SupportSide };

export interface SupportThread {
  /** What Quorvi's staff know of the conversation. Undefined before the first message. */
  record: PlainRecord | undefined;
  /** The store's own copy, with the messages. */
  chat: PlainRecord;
  changeRecord(fields: PlainRecord): void;
  changeChat(fields: PlainRecord): void;
}

export function openSupportThread(draft: Draft, place: StorePlace): SupportThread {
  const account = new PlainDocuments(draft, accountDataPath(place.ownerUid));
  const root = new PlainDocuments(draft, "");
  const id = toThreadId(place);
  const chat = account.get(SUPPORT_CHATS, place.storeId) ?? {};
  return {
    record: root.get(SUPPORT_THREADS, id),
    chat,
    changeRecord: (fields) => root.merge(SUPPORT_THREADS, id, { ...place, ...fields }),
    changeChat: (fields) =>
      account.merge(SUPPORT_CHATS, place.storeId, {
        ...place,
        id: place.storeId,
        ...fields,
        updatedAt: getTimeAfter(readText(chat, "updatedAt"), draft.now),
      }),
  };
}

/** Returns the id of a store's conversation. No account's id contains the sign between the two parts. */
export const toThreadId = ({ ownerUid, storeId }: StorePlace): string => `${ownerUid}_${storeId}`;

interface NewMessage {
  message: SupportMessage;
  /** What is known for certain about the sender. */
  client?: PlainRecord;
}

/** The statuses of a conversation that nobody at Quorvi has taken further. Only these change with the next message. */
const PLAIN_STATES = ["", "new", "open", "waiting_store", "waiting_support", "resolved", "archived"];
const PREVIEW_LENGTH = 200;

/** Adds a message, once for each id. Returns false if it is there already. */
export function addSupportMessage(draft: Draft, place: StorePlace, { message, client = {} }: NewMessage): boolean {
  const thread = openSupportThread(draft, place);
  const messages = asArray(thread.chat.messages);
  if (messages.some((known) => toFields(known).id === message.id)) return false;
  const isFromStore = message.from === "store";
  const unread = { unreadDeveloper: isFromStore, unreadStore: !isFromStore };
  const last = {
    lastMessage: getChatMessagePreview(message).slice(0, PREVIEW_LENGTH),
    lastSender: message.from,
  };
  const begun = thread.record ? {} : { createdAt: draft.now };
  thread.changeChat({ ...begun, ...unread, ...last, ...addToChat(thread.chat, message, place) });
  thread.changeRecord({
    ...begun,
    ...client,
    ...unread,
    ...last,
    lastMessageAt: draft.now,
    updatedAt: draft.now,
    ...(PLAIN_STATES.includes(readText(thread.record ?? {}, "status")) && reopen(isFromStore)),
  });
  return true;
}

/**
 * Changes what a person of the store has done in the conversation besides writing, such as a reaction, and returns the
 * store's copy. Quorvi's staff aren't told of it.
 */
export function markSupportMessages(draft: Draft, place: StorePlace, { personId, threads }: PersonChange): PlainRecord {
  const { chat, changeChat } = openSupportThread(draft, place);
  const known = [readSupportThread(chat, { id: place.ownerUid, name: "" })];
  const marks = threads.map((change) => ({ ...change, sent: [] }));
  const marked = layThreadChanges(known, marks, { personId, status: "delivered" });
  if (marked === known) return { ...chat, id: place.storeId, storeId: place.storeId };
  changeChat(
    fitInDocument(marked, {
      retentionDays: SUPPORT_CHAT_DAYS,
      newIds: [],
      describe: ([thread]) => (thread ? describeSupportChat(thread) : {}),
    }),
  );
  return openSupportThread(draft, place).chat;
}

/**
 * Returns the fields that bring an archived conversation back with its next message. It stays back after somebody has
 * read it.
 */
const reopen = (isFromStore: boolean): PlainRecord => ({
  status: isFromStore ? "open" : "waiting_store",
  archived: false,
  deletedSoft: false,
  hiddenFromSupportInbox: false,
});

/** Returns the store's copy with the new message. Old files are removed to make room, as on the store's own devices. */
function addToChat(chat: PlainRecord, { from: _side, ...message }: SupportMessage, place: StorePlace): PlainRecord {
  const thread = readSupportThread(chat, { id: place.ownerUid, name: "" });
  const added = fitInDocument([{ ...thread, messages: [...thread.messages, correctQuote(message, thread.messages)] }], {
    retentionDays: SUPPORT_CHAT_DAYS,
    newIds: [message.id],
    describe: ([fitting]) => ({ ...chat, messages: fitting?.messages.map(describeSupportMessage) }),
  });
  if (measureRecordBytes(added) <= MAX_RECORD_BYTES) return { messages: added.messages };
  const refusal = "Este archivo no cabe en el chat de soporte. Envía uno más pequeño, o escribe lo que muestra.";
  throw new ServiceError("FAILED_PRECONDITION", refusal);
}
