import { toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { type ChatMessage, normalizeChatMessage, readIds } from "./chatMessage";
import type { ChatThread } from "./chatThread";

/**
 * Returns a message without its empty fields. All chats of a store share a document of at most 1 MiB, which holds twice
 * as many messages this way. Reading a message adds the fields again.
 */
export function shortenMessage({ timestamp: _shown, ...message }: ChatMessage): Partial<ChatMessage> {
  const isFilled = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value));
  return Object.fromEntries(Object.entries(message).filter(([, value]) => isFilled(value)));
}

export const readPins = (stored: unknown): ChatThread["pinnedBy"] =>
  Object.fromEntries(Object.entries(toFields(stored)).map(([personId, ids]) => [personId, readIds(ids)]));

/** Reads stored messages. `findSender` derives the sender for messages that don't name one. */
export const readMessages = (
  stored: unknown,
  findSender?: (message: unknown) => Partial<Pick<ChatMessage, "senderId" | "senderName">>,
): ChatMessage[] => asArray(stored).map((message) => normalizeChatMessage(message, findSender?.(message)));
