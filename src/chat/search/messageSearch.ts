import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { toChatDateKey } from "../records/chatDays";
import { type ChatMessage, foldChatSearchText, isTextMessage } from "../records/chatMessage";

/**
 * The text of a message in the form for comparing. It is remembered, because the conversation is searched on each key
 * press.
 */
const getFoldedText = rememberPerRecord(({ text }: ChatMessage) => foldChatSearchText(text));

/** Finds messages by their text, in the conversation's order. Names of files aren't searched. */
export function findMessages(messages: readonly ChatMessage[], query: string): ChatMessage[] {
  const wanted = foldChatSearchText(query);
  if (!wanted) return [];
  return messages.filter((message) => isTextMessage(message) && getFoldedText(message).includes(wanted));
}

/** Steps to the next or previous result. After the last one comes the first. */
export const stepAround = (position: number, step: 1 | -1, count: number): number => (position + step + count) % count;

/** Finds the first message of a day by the device's calendar. */
export const findFirstOfDay = (messages: readonly ChatMessage[], day: string): ChatMessage | undefined =>
  messages.find(({ createdAt }) => toChatDateKey(createdAt) === day);
