import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { toChatDateKey } from "../records/chatDays";
import { type ChatMessage, foldChatSearchText, isTextMessage } from "../records/chatMessage";

/** A conversation is searched at each letter; what was said in it is folded once. */
const getFoldedText = rememberPerRecord(({ text }: ChatMessage) => foldChatSearchText(text));

/** What was said, in the conversation's order. Names of files aren't searched. */
export function findMessages(messages: readonly ChatMessage[], query: string): ChatMessage[] {
  const wanted = foldChatSearchText(query);
  if (!wanted) return [];
  return messages.filter((message) => isTextMessage(message) && getFoldedText(message).includes(wanted));
}

/** From the last hit on to the first, and back. */
export const stepAround = (position: number, step: 1 | -1, count: number): number => (position + step + count) % count;

/** On the device's own calendar. */
export const findFirstOfDay = (messages: readonly ChatMessage[], day: string): ChatMessage | undefined =>
  messages.find(({ createdAt }) => toChatDateKey(createdAt) === day);
