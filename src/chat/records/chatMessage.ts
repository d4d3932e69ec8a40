import { type Fields, toFields } from "../../core/rules/cloudValues";
import { drawRandomCharacters, generateShortId } from "../../core/rules/codes";
import { createDateStyle } from "../../core/rules/dateTexts";
import { asArray, firstText, removeAccents, toText } from "../../core/rules/text";

export type ChatMessageType = "text" | "image" | "audio" | "file" | "authorization";

interface ChatReaction {
  emoji: string;
  userId: string;
}

/** What somebody answers, as it was then: the message itself may be gone, or in another conversation. */
export interface QuotedMessage {
  id: string;
  text: string;
  senderName: string;
}

/** One message, whole: photos, documents and voice notes lie in it. People are named by the ids of their `ChatUser`. */
export interface ChatMessage {
  id: string;
  type: ChatMessageType;
  text: string;
  senderId: string;
  senderName: string;
  createdAt: string;
  /** The time of day, as the device that wrote it shows it. */
  timestamp: string;
  /** "sent" until the cloud has it, "read" from its first reader on. */
  status: "sent" | "delivered" | "read";
  /** One a person. */
  reactions: ChatReaction[];
  readBy: string[];
  /** From before each person saved messages for themselves. */
  saved: boolean;
  savedBy: string[];
  replyTo: QuotedMessage | null;
  edited: boolean;
  /** What the message carries, as a `data:` address; empty for anything else. */
  fileUrl: string;
  fileName: string;
  /** A photo that each person opens once. */
  viewOnce: boolean;
  viewedBy: string[];
}

/** Its words are what it says. The others carry a file. */
export const isTextMessage = ({ type }: Pick<ChatMessage, "type">): boolean =>
  type === "text" || type === "authorization";

const MESSAGE_TYPES: ChatMessageType[] = ["text", "image", "audio", "file", "authorization"];

/** Reads a stored message. The fallback says whose it is where it doesn't: the oldest ones had no author. */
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

/** Whoever writes a chat could name any address here, and somebody else would open it. */
function readDataAddress(stored: unknown): string {
  const address = toText(stored);
  return /^data:/i.test(address) ? address : "";
}

/** For whatever begins here; conversations put a letter before it. */
export const createChatMessageId = (): string => `${Date.now()}_${drawRandomCharacters(6)}`;

/** As every search of the chat compares texts. */
export const foldChatSearchText = (text: string): string => removeAccents(text).toLowerCase();

type PreviewedMessage = Partial<Pick<ChatMessage, "type" | "text" | "fileName" | "viewOnce">>;

/** One line of a conversation for the list of them all. */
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

/** The same where there must be something to read. */
export function describeChatMessage(message: PreviewedMessage | null | undefined): string {
  if (!message) return "Sin mensajes";
  return getChatMessagePreview(message) || (message.type === "authorization" ? "Solicitud de autorización" : "");
}

const clockStyle = createDateStyle({ hour: "2-digit", minute: "2-digit" });

/** By the minute of the day: a conversation is read anew, with all its times, at each message that arrives. */
const clockTexts: string[] = [];

/** Empty for a time that can't be read. */
export function formatChatTime(time: string): string {
  const date = new Date(time);
  const minute = date.getHours() * 60 + date.getMinutes();
  if (Number.isNaN(minute)) return "";
  clockTexts[minute] ??= clockStyle.format(date);
  return clockTexts[minute];
}

/** A time that can't be read is older than any other. */
export const toChatTime = (time: string): number => Date.parse(time) || 0;

/** When it was written: the oldest messages say it in another field. */
export const getMessageTime = ({ createdAt, timestamp }: Pick<ChatMessage, "createdAt" | "timestamp">): number =>
  toChatTime(createdAt || timestamp);

/** With those that aren't among them yet, each by its time. The same list when there are none. */
export function addMissingMessages(messages: ChatMessage[], others: readonly ChatMessage[]): ChatMessage[] {
  if (!others.length) return messages;
  const knownIds = new Set(messages.map(({ id }) => id));
  return others.filter(({ id }) => !knownIds.has(id)).reduce(insertByTime, messages);
}

/** Its place is near the end, among thousands. */
function insertByTime(messages: ChatMessage[], message: ChatMessage): ChatMessage[] {
  const time = getMessageTime(message);
  const before = messages.findLastIndex((other) => getMessageTime(other) <= time);
  return messages.toSpliced(before + 1, 0, message);
}
