import { getCloudTime } from "../../core/backend/cloudTime";
import { type ChatState, type ChatStore, changeThread, closeOverlays, showChatToast } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import {
  type ChatMessage,
  createChatMessageId,
  describeChatMessage,
  formatChatTime,
  type QuotedMessage,
} from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";
import { describeFullChat, measureAttachmentRoom } from "./attachments";
import { forgetTyping } from "./typingMark";

/** What a message says. The rest follows from who sends it, when, and what they answer, unless it is said here. */
export type MessageContent = Pick<ChatMessage, "type"> & Partial<ChatMessage>;

/**
 * Shows a new message at once and has it stored. False when it wasn't: either it stays on the screen and the chat tells why, or
 * its photo, document or sound didn't fit, and it never was in the conversation.
 */
export async function sendChatMessage(store: ChatStore, threadId: string, content: MessageContent): Promise<boolean> {
  const state = store.getState();
  const { currentUser, host } = state;
  const thread = state.threads.find(({ id }) => id === threadId);
  if (!currentUser || !thread) return false;
  if (content.fileUrl) {
    const room = measureAttachmentRoom(state, threadId);
    if (content.fileUrl.length > room) {
      showChatToast(store, describeFullChat(content.type, room));
      return false;
    }
  }
  const message = { ...writeMessage(currentUser), replyTo: quoteReply(state), ...content };
  const chat = addMessage(thread, message);
  forgetTyping(store, threadId);
  if (content.replyTo === undefined) closeOverlays(store, "reply");
  const isStored = await changeThread(store, threadId, () => chat);
  // Whoever is told of it has no say here.
  new Promise((resolve) => resolve(host.onMessageCommitted?.({ chatId: threadId, chat, message }))).catch(() => {});
  return isStored;
}

function writeMessage({ id: senderId, name: senderName }: ChatUser): ChatMessage {
  const createdAt = getCloudTime();
  return {
    id: createChatMessageId(),
    type: "text",
    text: "",
    senderId,
    senderName,
    createdAt,
    timestamp: formatChatTime(createdAt),
    status: "delivered",
    reactions: [],
    readBy: [senderId],
    saved: false,
    savedBy: [],
    replyTo: null,
    edited: false,
    fileUrl: "",
    fileName: "",
    viewOnce: false,
    viewedBy: [],
  };
}

/** What the next message answers, as it is now. */
export function quoteReply({
  overlays: { reply },
  users,
}: Pick<ChatState, "overlays" | "users">): QuotedMessage | null {
  if (!reply) return null;
  return { id: reply.id, text: describeChatMessage(reply), senderName: nameAuthor(reply, users) };
}

/** As they are called now, else as they were when they wrote. */
export const nameAuthor = (
  { senderId, senderName }: Pick<ChatMessage, "senderId" | "senderName">,
  users: ChatState["users"],
): string => users.get(senderId)?.name || senderName || "Usuario";

const addMessage = (thread: ChatThread, message: ChatMessage): ChatThread => ({
  ...thread,
  messages: [...thread.messages, message],
  typingBy: thread.typingBy.filter((id) => id !== message.senderId),
  lastMessage: describeChatMessage(message),
  updatedAt: message.createdAt,
});
