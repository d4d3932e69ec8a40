import { ownerDoc } from "../../core/backend/accountPaths";
import { supportChatClient, teamChatClient } from "../../core/backend/backendClients";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isRefusedForGood } from "../../core/backend/supportClient";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { measureRecordBytes } from "../../core/rules/recordSize";
import { toText } from "../../core/rules/text";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmOperation } from "../../local-first/sync/recordOutcome";
import { requireTurn } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { readInternalThreads, readTeam } from "../hosts/internalChat";
import { isReadMark } from "../hosts/readMarks";
import { describeSupportMessage } from "../hosts/supportChat";
import { isOnlyReading } from "../hosts/threadChanges";
import { SUPPORT_CHAT_DAYS } from "../keptDays";
import { type ChatChange, type ChatKind, chatCollections, readChatChange } from "./chatChange";
import { dateChange, getTimeAfter } from "./dateArrival";
import { tellOthers } from "./tellOthers";
import { writeReadMark } from "./writeReadMark";

/** The size of the queued changes that are sent together. The chat's document is then read and written only once. */
const MOST_TOGETHER_BYTES = 400_000;

/** The changes that were sent with an earlier one, by their ids, with the time of that. */
const sentTogether = new Map<string, string>();

const sendInternalChange: OutboxHandler = async (operation, session, turn = []) => {
  const updatedAt = sentTogether.get(operation.clientMutationId);
  if (updatedAt) {
    sentTogether.delete(operation.clientMutationId);
    return confirmOperation(session, operation, [], { updatedAt });
  }
  const changes = takeTogether(operation, turn);
  if (!changes.length) return refuse("chat-change-invalid");
  await requireOwnTurn(operation);
  if (isOnlyReading(changes.flatMap(({ change }) => change.threads))) return sendReading(changes, operation, session);
  try {
    return await sendTogether(changes, operation, session);
  } catch (error) {
    if (!isRefusedForGood(error)) throw error;
    // One of them may be at fault alone.
    if (changes.length > 1) return sendInternalChange(operation, session, [operation]);
    return refuse("chat-message-refused", { reason: toFields(error).message });
  }
};

/** Sends the changes to the function that adds them to the chats, each under its author's name. */
async function sendTogether(changes: readonly SentChange[], operation: OutboxOperation, session: SyncSession) {
  const { storeId } = operation;
  const members = changes.at(-1)?.change.members ?? [];
  const { chat } = await teamChatClient.change<CloudChat>({
    ownerUid: session.ownerUid,
    storeId,
    changes: changes.map(({ id, change: { personId, threads } }) => ({ id, personId, threads })),
    members,
    readMarks: session.listRecords(chatCollections.internal_chat).filter(isReadMark),
  });
  for (const { id } of changes.slice(1)) sentTogether.set(id, chat.updatedAt);
  // Somebody from another store knows nobody else here.
  const threads = readInternalThreads(chat, readTeam(chat));
  for (const { change } of changes) tellOthers(change, threads, operation, session);
  return confirmChat(operation, session, chat);
}

async function sendReading(changes: readonly SentChange[], operation: OutboxOperation, session: SyncSession) {
  const personId = changes[0]?.change.personId ?? "";
  const messageIds = changes.flatMap(({ change }) =>
    change.threads.flatMap(({ changed }) => changed.map(({ id }) => id)),
  );
  const mark = await writeReadMark(session, { storeId: operation.storeId, personId, messageIds });
  for (const { id } of changes.slice(1)) sentTogether.set(id, mark.updatedAt);
  const outcome = { collection: chatCollections.internal_chat, record: mark, cloudCopy: mark };
  return confirmOperation(session, operation, [outcome], { updatedAt: mark.updatedAt });
}

/**
 * Sends changes of a conversation with support. New messages go through a function that notifies Quorvi's support. It
 * saves each message once, even if an answer got lost. Another function changes the rest, such as reactions.
 */
const sendSupportChange: OutboxHandler = async (operation, session) => {
  const queued = readChatChange(operation);
  if (!queued) return refuse("chat-change-invalid");
  await requireOwnTurn(operation);
  const { personId, threads } = dateChange(queued, { now: getCloudTime(), retentionDays: SUPPORT_CHAT_DAYS });
  const { storeId, profileId } = operation;
  const { ownerUid } = session;
  const thread = { ownerUid, threadId: storeId, storeId, profileId };
  for (const message of threads.flatMap(({ sent }) => sent)) {
    try {
      await supportChatClient.sendMessage({ ...thread, message: describeSupportMessage(message) });
    } catch (error) {
      if (!isRefusedForGood(error)) throw error;
      return refuse("support-message-refused", { reason: toFields(error).message });
    }
  }
  const change = {
    id: operation.clientMutationId,
    personId,
    threads: threads.map((changed) => ({ ...changed, sent: [] })),
  };
  const { chat } = await supportChatClient.changeMessages<CloudChat>({ ...thread, change });
  return confirmChat(operation, session, chat);
};

export const chatOutboxHandlers: OutboxHandlers = {
  "internal_chat:update": sendInternalChange,
  "support_chat:update": sendSupportChange,
};

/** Records that somebody of the store has read support's answer, so that it no longer counts as unread there. */
export async function noteSupportRead(ownerUid: string, storeId: string): Promise<void> {
  const place = ownerDoc(ownerUid, chatCollections.support_chat, storeId);
  await runCloudTransaction(place.firestore, async (transaction) => {
    const { unreadStore, updatedAt } = toFields((await transaction.get(place)).data());
    if (unreadStore !== true) return;
    transaction.update(place, { unreadStore: false, updatedAt: getTimeAfter(toText(updatedAt), getCloudTime()) });
  });
}

/** Lets a person's changes arrive in their order. They hold up nobody else's. */
const requireOwnTurn = (operation: OutboxOperation): Promise<void> =>
  requireTurn(operation, operation.entityId, { profileId: operation.profileId });

interface SentChange {
  id: string;
  change: ChatChange;
}

/** Returns the change together with later ones of the same person, as many as can be sent at once. */
function takeTogether(operation: OutboxOperation, turn: readonly OutboxOperation[]): SentChange[] {
  const { entityType, storeId, profileId } = operation;
  const later = turn
    .slice(turn.indexOf(operation) + 1)
    .filter((other) => other.entityType === entityType && other.storeId === storeId && other.profileId === profileId);
  let bytes = 0;
  const changes: SentChange[] = [];
  for (const waiting of [operation, ...later]) {
    const change = readChatChange(waiting);
    bytes += change ? measureRecordBytes(change) : 0;
    if (changes.length > 0 && (!change || bytes > MOST_TOGETHER_BYTES)) break;
    if (change) changes.push({ id: waiting.clientMutationId, change });
    else return [];
  }
  return changes;
}

interface CloudChat extends Fields {
  id: string;
  storeId: string;
  updatedAt: string;
}

function confirmChat(operation: OutboxOperation, session: SyncSession, chat: CloudChat) {
  const collection = chatCollections[operation.entityType as ChatKind];
  return confirmOperation(session, operation, [{ collection, record: chat, cloudCopy: chat }], {
    updatedAt: chat.updatedAt,
  });
}
