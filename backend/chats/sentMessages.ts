import { type ChatMessage, describeChatMessage, normalizeChatMessage } from "../../src/chat/records/chatMessage";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";

/** The name and the id under which somebody writes. */
export type Sender = Pick<ChatMessage, "senderId" | "senderName">;

const MAX_ID_LENGTH = 120;

/** Reads what somebody has written. Who the sender is never comes from the message. */
export function readSentMessage(given: PlainRecord, sender: Sender, now: string): ChatMessage {
  const { text, type, replyTo, fileUrl, fileName } = given;
  const id = readText(given, "id");
  if (!id || id.length > MAX_ID_LENGTH) throw refuse("El mensaje no trae un identificador válido.");
  const message = normalizeChatMessage({
    id,
    text,
    replyTo,
    fileUrl,
    fileName,
    ...sender,
    type: type === "authorization" ? "text" : type,
    createdAt: readTime(given, now),
    readBy: [sender.senderId],
  });
  if (fileUrl && !message.fileUrl) throw refuse("El archivo del mensaje no viene dentro de él.");
  if (!message.text.trim() && !message.fileUrl) throw refuse("El mensaje está vacío.");
  return message;
}

/**
 * Returns the message with its quote as the quoted person has it. The request could put other words into their mouth, so
 * what isn't among the store's messages any more isn't quoted.
 */
export function correctQuote(message: ChatMessage, known: readonly ChatMessage[]): ChatMessage {
  const { replyTo } = message;
  const original = replyTo && known.find(({ id }) => id === replyTo.id);
  if (!original) return { ...message, replyTo: null };
  const { id, senderName } = original;
  return { ...message, replyTo: { id, text: describeChatMessage(original), senderName } };
}

const refuse = (message: string) => new ServiceError("INVALID_ARGUMENT", message);

/**
 * Returns when a message was written, since one from a device without a network arrives later. A time in the future is
 * replaced: it would keep the message below all others.
 */
function readTime(message: PlainRecord, now: string): string {
  const time = Date.parse(readText(message, "createdAt"));
  return time < Date.parse(now) ? new Date(time).toISOString() : now;
}
