import { toFields } from "../../src/core/rules/cloudValues";
import { readSentMessage, type Sender } from "../chats/sentMessages";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { openStore } from "../openStore";
import { readText } from "../plainData";
import { isMaker } from "../rights/makers";
import { findProfileAtWork } from "../rights/storeAccess";
import type { StorePlace } from "../storePlace";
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

/** Reads what somebody has written. The call tells who the sender is, and never the message. */
export function readSupportMessage(
  request: PlainRecord,
  { place, store, side }: SupportCaller,
  call: FunctionCall,
): SupportMessage {
  const sender = side === "developer" ? SUPPORT : findStoreSender(request, place, store, call);
  return { ...readSentMessage(toFields(request.message), sender, call.now), from: side };
}

/** Returns the profile that is open on the device. The owner's own devices say which one it is. */
function findStoreSender(request: PlainRecord, place: StorePlace, store: PlainRecord, call: FunctionCall): Sender {
  const { uid, name = "" } = call.requireCaller();
  const profileId = findProfileAtWork(call.draft, place, uid) || readText(request, "profileId");
  const profile = profileId ? call.accountDocuments(place.ownerUid).get("profiles", profileId) : undefined;
  const senderName = readText(profile ?? {}, "name") || name || readText(store, "name");
  return { senderId: profile ? profileId : uid, senderName };
}
