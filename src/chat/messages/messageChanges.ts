import { type ChatMessage, describeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";

/** These functions return a message or conversation after somebody's action. Unchanged ones stay the same objects. */

/** The six reactions to choose from, in the order of the menu. */
export const chatReactionEmojis = ["👍", "❤️", "😂", "😮", "😢", "🙏"] as const;

/**
 * Sets the person's reaction. Each person has one per message: another one replaces it, and the same one again removes
 * it.
 */
export function toggleReaction(message: ChatMessage, userId: string, emoji: string): ChatMessage {
  const others = message.reactions.filter((reaction) => reaction.userId !== userId);
  const isTakenBack = message.reactions.some((reaction) => reaction.userId === userId && reaction.emoji === emoji);
  return { ...message, reactions: isTakenBack ? others : [...others, { emoji, userId }] };
}

export const toggleSaved = (message: ChatMessage, userId: string): ChatMessage => ({
  ...message,
  savedBy: toggle(message.savedBy, userId),
});

export const isSavedBy = ({ savedBy }: ChatMessage, userId: string): boolean => savedBy.includes(userId);

/** Pins a message for this person only, after those that they have pinned before, or removes the pin. */
export const togglePinned = (thread: ChatThread, userId: string, messageId: string): ChatThread => ({
  ...thread,
  pinnedBy: { ...thread.pinnedBy, [userId]: toggle(listPinned(thread, userId), messageId) },
});

export const listPinned = ({ pinnedBy }: Pick<ChatThread, "pinnedBy">, userId: string): readonly string[] =>
  (Object.hasOwn(pinnedBy, userId) && pinnedBy[userId]) || emptyThread.pinnedMessageIds;

const toggle = (list: readonly string[], value: string): string[] =>
  list.includes(value) ? list.filter((item) => item !== value) : [...list, value];

/** Returns true for the person's own text message, if it is the last one of the conversation. */
export const isEditable = (message: ChatMessage, { messages }: ChatThread, userId: string): boolean =>
  message.type === "text" && message.senderId === userId && messages.at(-1)?.id === message.id;

/**
 * Changes the text of a message. Does nothing when the new text is empty. Somebody may have written meanwhile, so the
 * list's preview is taken from the last message.
 */
export function editText(thread: ChatThread, messageId: string, words: string, now: string): ChatThread {
  const text = words.trim();
  if (!text) return thread;
  const messages = thread.messages.map((message) =>
    message.id === messageId ? { ...message, text, edited: true } : message,
  );
  return { ...thread, messages, lastMessage: describeChatMessage(messages.at(-1)), updatedAt: now };
}

/** Lists the messages of others that this person hasn't read. */
export const listUnread = (messages: readonly ChatMessage[], userId: string): ChatMessage[] =>
  messages.filter(({ senderId, readBy }) => senderId !== userId && !readBy.includes(userId));

export const markRead = (thread: ChatThread, userId: string): ChatThread => ({
  ...thread,
  messages: thread.messages.map((message) => noteReader(message, userId)),
});

/** Records that this person has read the message, unless it is their own. */
export function noteReader(message: ChatMessage, userId: string): ChatMessage {
  const { senderId, readBy, status } = message;
  if (senderId === userId || (status === "read" && readBy.includes(userId))) return message;
  return { ...message, readBy: include(readBy, userId), status: "read" };
}

/** Records that this person has seen a photo that can be seen only once. */
export const noteView = (message: ChatMessage, userId: string): ChatMessage => ({
  ...message,
  viewedBy: include(message.viewedBy, userId),
});

const include = (list: string[], value: string): string[] => (list.includes(value) ? list : [...list, value]);

/**
 * Returns the fields that are copied when a message is forwarded. The copy is no reply. People who have already seen a
 * photo that can be seen only once can't see it again in the other conversation.
 */
export function copyForForwarding({ type, text, fileUrl, fileName, viewOnce, viewedBy }: ChatMessage) {
  return { type, text, fileUrl, fileName, viewOnce, viewedBy, replyTo: null };
}
