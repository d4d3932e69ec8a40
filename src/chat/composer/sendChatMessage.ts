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

/**
 * The content of a message. All other fields are derived from the sender, the time and the reply, unless they are given
 * here.
 */
export type MessageContent = Pick<ChatMessage, "type"> & Partial<ChatMessage>;

/**
 * Shows a new message at once and saves it. Resolves to false when that failed. The message then remains on the screen
 * and the chat tells why, but one whose file doesn't fit is never added.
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
  // A failure of the host's callback doesn't matter here.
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

/** Returns the message that the next one replies to, as it is now. */
export function quoteReply({
  overlays: { reply },
  users,
}: Pick<ChatState, "overlays" | "users">): QuotedMessage | null {
  if (!reply) return null;
  return { id: reply.id, text: describeChatMessage(reply), senderName: nameAuthor(reply, users) };
}

/** Returns the author's current name, or else the one that they had when they wrote the message. */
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
