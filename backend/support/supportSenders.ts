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
 * Quorvi's own people at any conversation, and a store's people at their own. A maker who has a store is its customer there, unless
 * they say that they answer it.
 */
export function joinSupportThread(request: PlainRecord, call: FunctionCall): SupportCaller {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  const isAnswer = readText(toFields(request.message), "from") === "developer";
  if (!isMaker(call.caller) || (!isAnswer && call.actsForStore(place))) {
    return { ...openStore(request, call), side: "store" };
  }
  const store = place.storeId && call.accountDocuments(place.ownerUid).get("stores", place.storeId);
  // Nobody sends it again: the answer has nowhere to go.
  if (!store) throw new ServiceError("FAILED_PRECONDITION", "Esta tienda ya no existe.");
  return { place, store, side: "developer" };
}

/** Those of the makers in every conversation. */
const SUPPORT: Sender = { senderId: "developer", senderName: "Soporte Quorvi" };

type Sender = Pick<ChatMessage, "senderId" | "senderName">;

const MAX_ID_LENGTH = 120;

/** What somebody wrote, by their own name: whose it is says the call, and never the message. */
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

/** What was written without a network arrives later. A clock that is ahead would keep its message below all others. */
function readTime(message: PlainRecord, now: string): string {
  const time = Date.parse(readText(message, "createdAt"));
  return time < Date.parse(now) ? new Date(time).toISOString() : now;
}

/** The profile that is open there. The owner's own devices say themselves which it is. */
function findStoreSender(request: PlainRecord, place: StorePlace, store: PlainRecord, call: FunctionCall): Sender {
  const { uid, name = "" } = call.requireCaller();
  const profileId = findProfileAtWork(call.draft, place, uid) || readText(request, "profileId");
  const profile = profileId ? call.accountDocuments(place.ownerUid).get("profiles", profileId) : undefined;
  const senderName = readText(profile ?? {}, "name") || name || readText(store, "name");
  return { senderId: profile ? profileId : uid, senderName };
}
