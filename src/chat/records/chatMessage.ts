import { type Fields, toFields } from "../../core/rules/cloudValues";
import { drawRandomCharacters, generateShortId } from "../../core/rules/codes";
import { createDateStyle } from "../../core/rules/dateTexts";
import { asArray, firstText, removeAccents, toText } from "../../core/rules/text";

export type ChatMessageType = "text" | "image" | "audio" | "file" | "authorization";

interface ChatReaction {
  emoji: string;
  userId: string;
}

/** The message that somebody replies to, as it was then. The original may be deleted or in another conversation. */
export interface QuotedMessage {
  id: string;
  text: string;
  senderName: string;
}

/**
 * A complete message, including its photo, document or voice note. People are identified by the ids of their
 * `ChatUser`.
 */
export interface ChatMessage {
  id: string;
  type: ChatMessageType;
  text: string;
  senderId: string;
  senderName: string;
  createdAt: string;
  /** The time of day, as the author's device displays it. */
  timestamp: string;
  /** The state: "sent" until the cloud has the message, and "read" once somebody has read it. */
  status: "sent" | "delivered" | "read";
  /** The reactions. Each person can have one. */
  reactions: ChatReaction[];
  readBy: string[];
  /** True for a message that was saved before each person had their own saved messages. */
  saved: boolean;
  savedBy: string[];
  replyTo: QuotedMessage | null;
  edited: boolean;
  /** The attached file as a data URL. Empty when there is none. */
  fileUrl: string;
  fileName: string;
  /** True for a photo that each person can open only once. */
  viewOnce: boolean;
  viewedBy: string[];
}

/** Returns true for messages that consist of text. All others carry a file. */
export const isTextMessage = ({ type }: Pick<ChatMessage, "type">): boolean =>
  type === "text" || type === "authorization";

const MESSAGE_TYPES: ChatMessageType[] = ["text", "image", "audio", "file", "authorization"];

/** Reads a stored message. `fallback` gives the sender for the oldest messages, which don't name one. */
export function normalizeChatMessage(
  stored: unknown,
  fallback: Partial<Pick<ChatMessage, "senderId" | "senderName">> = {},
): ChatMessage {
  const message = toFields(stored);
  const createdAt = firstText(message.createdAt, message.timestamp) || new Date().toISOString();
  return {
    id: firstText(message.id) || generateShortId(),
    type: MESSAGE_TYPES.find((type) => type === message.type) ?? "text",
    text: toText(message.text),
    senderId: firstText(message.senderId, message.fromProfileId, fallback.senderId),
    senderName: firstText(message.senderName, message.fromProfileName, fallback.senderName) || "Usuario",
    createdAt,
    timestamp: formatChatTime(createdAt),
    status: message.status === "sent" || message.status === "read" ? message.status : "delivered",
    reactions: asArray(message.reactions).map(readReaction),
    readBy: readIds(message.readBy),
    saved: message.saved === true,
    savedBy: readIds(message.savedBy),
    replyTo: readQuote(message.replyTo),
    edited: message.edited === true,
    fileUrl: readDataAddress(message.fileUrl),
    fileName: toText(message.fileName),
    viewOnce: message.viewOnce === true,
    viewedBy: readIds(message.viewedBy),
  };
}

export const readIds = (list: unknown): string[] => asArray(list).map(toText).filter(Boolean);

function readReaction(stored: unknown): ChatReaction {
  const { emoji, userId } = toFields(stored);
  return { emoji: toText(emoji), userId: toText(userId) };
}

function readQuote(stored: unknown): QuotedMessage | null {
  if (!stored) return null;
  const { id, text, senderName }: Fields = toFields(stored);
  return { id: toText(id), text: toText(text), senderName: toText(senderName) };
}

/**
 * Accepts only data URLs. The author of a message could otherwise store any address, which somebody else would open.
 */
function readDataAddress(stored: unknown): string {
  const address = toText(stored);
  return /^data:/i.test(address) ? address : "";
}

/** Creates an id for a message. Ids of conversations have a letter in front of it. */
export const createChatMessageId = (): string => `${Date.now()}_${drawRandomCharacters(6)}`;

/** Returns the text in the form in which all searches of the chat compare it. */
export const foldChatSearchText = (text: string): string => removeAccents(text).toLowerCase();

type PreviewedMessage = Partial<Pick<ChatMessage, "type" | "text" | "fileName" | "viewOnce">>;

/** Returns one line about a message, for the list of conversations. */
export function getChatMessagePreview(message: PreviewedMessage | null | undefined): string {
  switch (message?.type) {
    case "image":
      return message.viewOnce ? "Foto (1 vez)" : "Foto";
    case "audio":
      return "Nota de voz";
    case "file":
      return message.fileName || "Archivo";
    default:
      return message?.text ?? "";
  }
}

/** Does the same, but never returns an empty text. */
export function describeChatMessage(message: PreviewedMessage | null | undefined): string {
  if (!message) return "Sin mensajes";
  return getChatMessagePreview(message) || (message.type === "authorization" ? "Solicitud de autorización" : "");
}

const clockStyle = createDateStyle({ hour: "2-digit", minute: "2-digit" });

/**
 * The formatted times by the minute of the day. They are remembered because a conversation is read again, with all its
 * times, whenever a message arrives.
 */
const clockTexts: string[] = [];

/** Returns an empty text for an invalid time. */
export function formatChatTime(time: string): string {
  const date = new Date(time);
  const minute = date.getHours() * 60 + date.getMinutes();
  if (Number.isNaN(minute)) return "";
  clockTexts[minute] ??= clockStyle.format(date);
  return clockTexts[minute];
}

/** Returns 0 for an invalid time, so that it counts as the oldest. */
export const toChatTime = (time: string): number => Date.parse(time) || 0;

/** Returns when the message was written. The oldest messages store that in another field. */
export const getMessageTime = ({ createdAt, timestamp }: Pick<ChatMessage, "createdAt" | "timestamp">): number =>
  toChatTime(createdAt || timestamp);

/** Adds the messages that are missing, each at the position of its time. Returns the same list when there are none. */
export function addMissingMessages(messages: ChatMessage[], others: readonly ChatMessage[]): ChatMessage[] {
  if (!others.length) return messages;
  const knownIds = new Set(messages.map(({ id }) => id));
  return others.filter(({ id }) => !knownIds.has(id)).reduce(insertByTime, messages);
}

/**
 * Inserts a message. The search starts at the end, because the position is usually near it, among thousands of
 * messages.
 */
function insertByTime(messages: ChatMessage[], message: ChatMessage): ChatMessage[] {
  const time = getMessageTime(message);
  const before = messages.findLastIndex((other) => getMessageTime(other) <= time);
  return messages.toSpliced(before + 1, 0, message);
}
