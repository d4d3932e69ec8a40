import { type Fields, toFields } from "../../core/rules/cloudValues";
import { quorviProductName } from "../../core/rules/codes";
import { firstText, toText } from "../../core/rules/text";
import { buildChatParticipant, type ChatUser } from "../chatParticipant";
import { type ChatMessage, getChatMessagePreview, readIds } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { readMessages, readPins, shortenMessage } from "../records/storedChat";

const SUPPORT_THREAD_ID = "support";
const SUPPORT_NAME = `Soporte ${quorviProductName}`;

/** Quorvi's support, as stores see it. */
export const supportParticipant: ChatUser = {
  ...buildChatParticipant(null, {
    id: "developer",
    name: SUPPORT_NAME,
    role: "Desarrollador",
    bio: "Soporte directo de la aplicación.",
  }),
  status: "Disponible",
};

/** Reads a store's conversation with Quorvi's support. */
export function readSupportThread(stored: unknown, writer: Pick<ChatUser, "id" | "name">): ChatThread {
  const chat = toFields(stored);
  const now = new Date().toISOString();
  const messages = readMessages(chat.messages, (message) => {
    const { id, name } = toFields(message).from === "developer" ? supportParticipant : writer;
    return { senderId: id, senderName: name };
  });
  return {
    ...emptyThread,
    id: SUPPORT_THREAD_ID,
    name: SUPPORT_NAME,
    participants: [writer.id, supportParticipant.id],
    pinnedMessageIds: readIds(chat.pinnedMessageIds),
    pinnedBy: readPins(chat.pinnedBy),
    messages,
    createdAt: firstText(chat.createdAt) || now,
    updatedAt: firstText(chat.updatedAt) || now,
    lastMessage: toText(chat.lastMessage) || getChatMessagePreview(messages.at(-1)),
    preserved: chat.preserved === true,
    retainedUntil: toText(chat.retainedUntil),
  };
}

/**
 * Returns what a store changes in its conversation with support, besides adding messages. This doesn't mark the
 * conversation as unread for support, because only new messages should do that, and not a reaction.
 */
export const describeSupportChat = ({ messages, pinnedBy }: ChatThread): Fields => ({
  messages: messages.map(describeSupportMessage),
  pinnedBy,
  unreadStore: false,
});

export function describeSupportMessage(message: ChatMessage): Fields {
  const isFromSupport = message.senderId === supportParticipant.id;
  return { ...shortenMessage(message), from: isFromSupport ? "developer" : "store" };
}
