import { SUPPORT_CHAT_DAYS } from "../../src/chat/keptDays";
import { buildSupportThreadActionPatch } from "../../src/core/backend/supportClient";
import { toFields } from "../../src/core/rules/cloudValues";
import { asArray } from "../../src/core/rules/text";
import { readPersonChange } from "../chats/personChanges";
import { countAttempt } from "../deviceAccess/attempts";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { openStore } from "../openStore";
import { readNumber, readText } from "../plainData";
import { requireMaker } from "../rights/makers";
import { toStoreKey } from "../storePlace";
import { noteInboxKeeper, tellOtherSide } from "../support/supportNotices";
import { joinSupportThread, readSupportMessage, type SupportCaller } from "../support/supportSenders";
import { addSupportMessage, markSupportMessages, openSupportThread, SUPPORT_THREADS } from "../support/supportThreads";

const MOST_THREADS = 50;

/**
 * The fields of a decision by Quorvi's own people that are copied to the store's record of the chat. Devices there drop
 * old messages according to them.
 */
const STORE_FIELDS = ["status", "preserved", "retainedUntil"];
const ACTIONS = ["read", "preserve", "unpreserve", "resolve", "archive", "escalate"] as const;

export const supportFunctions: FunctionGroup = {
  /**
   * Lists all conversations that wait for an answer, followed by the newest of the others. Messages are read one
   * conversation at a time.
   */
  supportListThreads(request, call) {
    noteInboxKeeper(call);
    const limit = readLimit(request, MOST_THREADS);
    const find = (wanted: Record<string, boolean>, count: number) =>
      call.rootDocuments.findPage(SUPPORT_THREADS, wanted, { newestBy: "lastMessageAt", limit: count });
    const unread = find({ unreadDeveloper: true }, limit);
    const others = find({ unreadDeveloper: false, hiddenFromSupportInbox: false }, limit - unread.length);
    const threads = [...unread, ...others].map(([threadId, thread]) => ({
      ...thread,
      id: thread.storeId,
      threadId,
      clientUid: thread.ownerUid,
    }));
    return { threads };
  },

  /** Lists the messages, unless the caller has those of the same `updatedAt` already. */
  supportListMessages(request, call) {
    const { place } = joinSupportThread(request, call);
    const { chat } = openSupportThread(call.draft, place);
    const updatedAt = readText(chat, "updatedAt");
    if (updatedAt && updatedAt === readText(request, "knownUpdatedAt")) return { updatedAt };
    const messages = asArray(chat.messages);
    return { messages: messages.slice(-readLimit(request, messages.length)), updatedAt };
  },

  /** Sends a message. The same message sent again, because the answer got lost, isn't added a second time. */
  supportSendMessage(request, call) {
    const caller = joinSupportThread(request, call);
    const message = readSupportMessage(request, caller, call);
    const client = describeClient(caller, call);
    if (!addSupportMessage(call.draft, caller.place, { message, client })) return { ok: true, isKnown: true };
    if (caller.side === "store") countMessage(caller, call);
    tellOtherSide(call.draft, caller, message);
    return { ok: true, isKnown: false };
  },

  /**
   * Changes what somebody of the store has done in the conversation besides writing, and returns it as it is then. Nobody
   * changes another's words.
   */
  supportChangeMessages(request, call) {
    const opened = openStore(request, call);
    const change = readPersonChange(toFields(request.change), { opened, retentionDays: SUPPORT_CHAT_DAYS }, call);
    return { chat: markSupportMessages(call.draft, opened.place, change) };
  },

  supportUpdateThreadAction(request, call) {
    const { uid, email } = requireMaker(call);
    const action = ACTIONS.find((known) => known === request.action);
    if (!action) throw new ServiceError("INVALID_ARGUMENT", "Esta acción no existe en los chats de soporte.");
    const actor = email || uid;
    const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
    const thread = openSupportThread(call.draft, place);
    if (!thread.record) throw new ServiceError("NOT_FOUND", "Esta conversación ya no existe.");
    const patch: PlainRecord = buildSupportThreadActionPatch(action, actor, call.now);
    const read = { unreadDeveloper: false, readByDeveloperAt: call.now, readByDeveloperBy: actor, toldAt: "" };
    thread.changeRecord(action === "read" ? { ...patch, ...read } : patch);
    const told = Object.entries(patch).filter(([name]) => STORE_FIELDS.includes(name));
    if (told.length > 0) thread.changeChat(Object.fromEntries(told));
    return { ok: true };
  },
};

function readLimit(request: PlainRecord, most: number): number {
  const limit = Math.floor(readNumber(request, "limit"));
  return limit > 0 ? Math.min(limit, most) : most;
}

/**
 * Describes the client for the support inbox. An e-mail address is only taken from the owner, whose session proves it.
 */
function describeClient({ place, store, side }: SupportCaller, call: FunctionCall): PlainRecord {
  const { uid, email, name } = call.requireCaller();
  const isOwner = side === "store" && uid === place.ownerUid;
  return {
    storeName: readText(store, "name"),
    ...(isOwner && email && { clientEmail: email, clientName: name ?? "" }),
  };
}

const TEN_MINUTES_MS = 10 * 60_000;
const MOST_OF_STORE = 60;
const MOST_NAMELESS = 20;
const REFUSAL = "Enviaste muchos mensajes en poco tiempo. Espera diez minutos y vuelve a intentarlo.";

/**
 * Limits the messages of a store. Anybody can open any number of anonymous accounts, so these are also counted by their
 * network.
 */
function countMessage({ place }: SupportCaller, call: FunctionCall): void {
  const window = { windowMs: TEN_MINUTES_MS, refusal: REFUSAL };
  const isNameless = call.caller?.provider === "anonymous" && call.caller.uid === place.ownerUid;
  if (isNameless) countAttempt(call.draft, `support/${call.callerNetwork}`, MOST_NAMELESS, window);
  countAttempt(call.draft, `support/${toStoreKey(place)}`, MOST_OF_STORE, window);
}
