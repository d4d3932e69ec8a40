import { type ChatMessage, describeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";

/** What becomes of a message or a conversation when somebody does something with it. What doesn't change stays the same object. */

/** The six to choose from, in their order. */
export const chatReactionEmojis = ["👍", "❤️", "😂", "😮", "😢", "🙏"] as const;

/** One a person: another one takes its place, and the same one again takes it back. */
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

/** For that person alone, after what they have pinned before. */
export const togglePinned = (thread: ChatThread, userId: string, messageId: string): ChatThread => ({
  ...thread,
  pinnedBy: { ...thread.pinnedBy, [userId]: toggle(listPinned(thread, userId), messageId) },
});

export const listPinned = ({ pinnedBy }: Pick<ChatThread, "pinnedBy">, userId: string): readonly string[] =>
  (Object.hasOwn(pinnedBy, userId) && pinnedBy[userId]) || emptyThread.pinnedMessageIds;

const toggle = (list: readonly string[], value: string): string[] =>
  list.includes(value) ? list.filter((item) => item !== value) : [...list, value];

/** Only one's own last words can still be changed. */
export const isEditable = (message: ChatMessage, { messages }: ChatThread, userId: string): boolean =>
  message.type === "text" && message.senderId === userId && messages.at(-1)?.id === message.id;

/** Without words nothing changes. Somebody may have answered meanwhile: then theirs stays the last word. */
export function editText(thread: ChatThread, messageId: string, words: string, now: string): ChatThread {
  const text = words.trim();
  if (!text) return thread;
  const messages = thread.messages.map((message) =>
    message.id === messageId ? { ...message, text, edited: true } : message,
  );
  return { ...thread, messages, lastMessage: describeChatMessage(messages.at(-1)), updatedAt: now };
}

/** What others wrote and this person hasn't read. */
export const listUnread = (messages: readonly ChatMessage[], userId: string): ChatMessage[] =>
  messages.filter(({ senderId, readBy }) => senderId !== userId && !readBy.includes(userId));

export const markRead = (thread: ChatThread, userId: string): ChatThread => ({
  ...thread,
  messages: thread.messages.map((message) => {
    const { senderId, readBy, status } = message;
    if (senderId === userId || (status === "read" && readBy.includes(userId))) return message;
    return { ...message, readBy: include(readBy, userId), status: "read" };
  }),
});

/** A photo that each person sees once: this one has. */
export const noteView = (message: ChatMessage, userId: string): ChatMessage => ({
  ...message,
  viewedBy: include(message.viewedBy, userId),
});

const include = (list: string[], value: string): string[] => (list.includes(value) ? list : [...list, value]);

/**
 * What goes along when a message is sent on: it answers nothing there. Whoever has seen its photo sees it no second time in the
 * other conversation either.
 */
export function copyForForwarding({ type, text, fileUrl, fileName, viewOnce, viewedBy }: ChatMessage) {
  return { type, text, fileUrl, fileName, viewOnce, viewedBy, replyTo: null };
}
