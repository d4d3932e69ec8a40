import { type ChatMessage, normalizeChatMessage } from "../../src/chat/records/chatMessage";
import { toFields } from "../../src/core/rules/cloudValues";
import { findProfileAtWork, type StorePlace } from "../accessRules";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { isMaker } from "../makers";
import { openStore } from "../openStore";
import { readText } from "../plainData";
import type { SupportMessage, SupportSide } from "./supportThreads";

/** Somebody at one of the two ends of a store's conversation with support. */
export interface SupportCaller {
  place: StorePlace;
  store: PlainRecord;
  side: SupportSide;
}

/**
 * Opens a conversation. Quorvi's own staff can open any, and a store's people their own. If a member of Quorvi's staff
 * has a store, they are its customer there, unless they say that they are answering.
 */
export function joinSupportThread(request: PlainRecord, call: FunctionCall): SupportCaller {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  const isAnswer = readText(toFields(request.message), "from") === "developer";
  if (!isMaker(call.caller) || (!isAnswer && call.actsForStore(place))) {
    return { ...openStore(request, call), side: "store" };
  }
  const store = place.storeId && call.accountDocuments(place.ownerUid).get("stores", place.storeId);
  // With this error the device doesn't send the answer again, which has nowhere to go.
  if (!store) throw new ServiceError("FAILED_PRECONDITION", "Esta tienda ya no existe.");
  return { place, store, side: "developer" };
}

/** The name and the id that Quorvi's staff have in every conversation. */
const SUPPORT: Sender = { senderId: "developer", senderName: "Soporte Quorvi" };

type Sender = Pick<ChatMessage, "senderId" | "senderName">;

const MAX_ID_LENGTH = 120;

/** Reads what somebody has written. The call tells who the sender is, and never the message. */
export function readSupportMessage(
  request: PlainRecord,
  { place, store, side }: SupportCaller,
  call: FunctionCall,
): SupportMessage {
  const given = toFields(request.message);
  const { text, type, replyTo, fileUrl, fileName } = given;
  const id = readText(given, "id");
  if (!id || id.length > MAX_ID_LENGTH) throw refuse("El mensaje no trae un identificador válido.");
  const sender = side === "developer" ? SUPPORT : findStoreSender(request, place, store, call);
  const message = normalizeChatMessage({
    id,
    text,
    replyTo,
    fileUrl,
    fileName,
    ...sender,
    type: type === "authorization" ? "text" : type,
    createdAt: readTime(given, call.now),
    readBy: [sender.senderId],
  });
  if (fileUrl && !message.fileUrl) throw refuse("El archivo del mensaje no viene dentro de él.");
  if (!message.text.trim() && !message.fileUrl) throw refuse("El mensaje está vacío.");
  return { ...message, from: side };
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

/** Returns the profile that is open on the device. The owner's own devices say which one it is. */
function findStoreSender(request: PlainRecord, place: StorePlace, store: PlainRecord, call: FunctionCall): Sender {
  const { uid, name = "" } = call.requireCaller();
  const profileId = findProfileAtWork(call.draft, place, uid) || readText(request, "profileId");
  const profile = profileId ? call.accountDocuments(place.ownerUid).get("profiles", profileId) : undefined;
  const senderName = readText(profile ?? {}, "name") || name || readText(store, "name");
  return { senderId: profile ? profileId : uid, senderName };
}
