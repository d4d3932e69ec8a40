import { toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { type ChatMessage, normalizeChatMessage, readIds } from "./chatMessage";
import type { ChatThread } from "./chatThread";

/**
 * A message without what is empty, for a store's chats lie in one document of at most 1 MiB: so it holds twice as many.
 * Whoever reads it puts that back.
 */
export function shortenMessage({ timestamp: _shown, ...message }: ChatMessage): Partial<ChatMessage> {
  const isFilled = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value));
  return Object.fromEntries(Object.entries(message).filter(([, value]) => isFilled(value)));
}

export const readPins = (stored: unknown): ChatThread["pinnedBy"] =>
  Object.fromEntries(Object.entries(toFields(stored)).map(([personId, ids]) => [personId, readIds(ids)]));

/** With the sender that its place in the chat tells, for messages that name none. */
export const readMessages = (
  stored: unknown,
  findSender?: (message: unknown) => Partial<Pick<ChatMessage, "senderId" | "senderName">>,
): ChatMessage[] => asArray(stored).map((message) => normalizeChatMessage(message, findSender?.(message)));
