import { ownerDoc } from "../../core/backend/accountPaths";
import { supportChatClient } from "../../core/backend/backendClients";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isRefusedForGood } from "../../core/backend/supportClient";
import { type Fields, sanitizeForCloudWrite, toFields } from "../../core/rules/cloudValues";
import { measureRecordBytes } from "../../core/rules/recordSize";
import { toText } from "../../core/rules/text";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmOperation } from "../../local-first/sync/recordOutcome";
import { requireTurn } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { describeInternalChat, readInternalThreads } from "../hosts/internalChat";
import { layReadMarks, listReaders } from "../hosts/readMarks";
import { describeSupportChat, describeSupportMessage, readSupportThread } from "../hosts/supportChat";
import { isOnlyReading, layThreadChanges } from "../hosts/threadChanges";
import { INTERNAL_CHAT_DAYS, SUPPORT_CHAT_DAYS } from "../keptDays";
import type { ChatThread } from "../records/chatThread";
import { type ChatChange, type ChatKind, chatCollections, readChatChange } from "./chatChange";
import { dateChange } from "./dateArrival";
import { fitInDocument } from "./makeRoom";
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
  await requireTurn(operation, operation.entityId);
  const [own, ...others] = takeTogether(operation, turn);
  if (!own) return refuse("chat-change-invalid");
  const changes = [own, ...others];
  if (isOnlyReading(changes.flatMap(({ change }) => change.threads))) return sendReading(changes, operation, session);
  const readers = listReaders(session.listRecords(chatCollections.internal_chat));
  const members = changes.at(-1)?.change.members ?? [];
  const chat = await changeChat(operation, session, (stored) => {
    const before: readonly ChatThread[] = readInternalThreads(stored, members);
    const threads = changes.reduce(layChange, before);
    if (threads === before) return undefined;
    return fitInDocument(layReadMarks(threads, readers), {
      retentionDays: INTERNAL_CHAT_DAYS,
      newIds: changes.flatMap(({ change }) => listSentIds(change)),
      describe: (fitting) => describeInternalChat(fitting, members),
    });
  });
  for (const { id } of others) sentTogether.set(id, chat.updatedAt);
  const threads = readInternalThreads(chat, members);
  for (const { change } of changes) tellOthers(change, threads, operation, session);
  return confirmChat(operation, session, chat);
};

/** Sends what the first change's author has read. What others have read on this device is sent in their turn. */
async function sendReading(changes: readonly SentChange[], operation: OutboxOperation, session: SyncSession) {
  const personId = changes[0]?.change.personId ?? "";
  const own = changes.filter(({ change }) => change.personId === personId);
  const messageIds = own.flatMap(({ change }) => change.threads.flatMap(({ changed }) => changed.map(({ id }) => id)));
  const mark = await writeReadMark(session, { storeId: operation.storeId, personId, messageIds });
  for (const { id } of own.slice(1)) sentTogether.set(id, mark.updatedAt);
  const outcome = { collection: chatCollections.internal_chat, record: mark, cloudCopy: mark };
  return confirmOperation(session, operation, [outcome], { updatedAt: mark.updatedAt });
}

/**
 * Sends changes of a conversation with support. New messages go through a function of the cloud, which notifies
 * Quorvi's support. It saves each message once, even if an answer got lost. The person's other changes are applied to
 * the current conversation.
 */
const sendSupportChange: OutboxHandler = async (operation, session) => {
  const change = readArriving(operation, SUPPORT_CHAT_DAYS);
  if (!change) return refuse("chat-change-invalid");
  await requireTurn(operation, operation.entityId);
  const { storeId, profileId } = operation;
  const { ownerUid } = session;
  for (const message of change.threads.flatMap(({ sent }) => sent)) {
    try {
      const thread = { ownerUid, threadId: storeId, storeId, profileId };
      await supportChatClient.sendMessage({ ...thread, message: describeSupportMessage(message) });
    } catch (error) {
      if (!isRefusedForGood(error)) throw error;
      return refuse("support-message-refused", { reason: toFields(error).message });
    }
  }
  const writer = change.members[0] ?? { id: change.personId, name: "" };
  const chat = await changeChat(operation, session, (stored) => {
    const before = [readSupportThread(stored, writer)];
    const threads = layChange(before, { id: "", change });
    if (threads === before) return undefined;
    return fitInDocument(threads, {
      retentionDays: SUPPORT_CHAT_DAYS,
      newIds: listSentIds(change),
      describe: ([thread]) => (thread ? describeSupportChat(thread) : {}),
    });
  });
  return confirmChat(operation, session, chat);
};

export const chatOutboxHandlers: OutboxHandlers = {
  "internal_chat:update": sendInternalChange,
  "support_chat:update": sendSupportChange,
};

/** Records that somebody of the store has read support's answer, so that it no longer counts as unread there. */
export async function noteSupportRead(ownerUid: string, storeId: string): Promise<void> {
  await changeChat({ entityType: "support_chat", storeId }, { ownerUid }, ({ unreadStore }) =>
    unreadStore === true ? { unreadStore: false } : undefined,
  );
}

interface SentChange {
  id: string;
  change: ChatChange;
}

function takeTogether(operation: OutboxOperation, turn: readonly OutboxOperation[]): SentChange[] {
  const later = turn
    .slice(turn.indexOf(operation) + 1)
    .filter(({ entityType, storeId }) => entityType === operation.entityType && storeId === operation.storeId);
  let bytes = 0;
  const changes: SentChange[] = [];
  for (const waiting of [operation, ...later]) {
    const change = readArriving(waiting, INTERNAL_CHAT_DAYS);
    bytes += change ? measureRecordBytes(change) : 0;
    if (changes.length > 0 && (!change || bytes > MOST_TOGETHER_BYTES)) break;
    if (change) changes.push({ id: waiting.clientMutationId, change });
    else return [];
  }
  return changes;
}

function readArriving(operation: OutboxOperation, retentionDays: number): ChatChange | undefined {
  const change = readChatChange(operation);
  return change && dateChange(change, { now: getCloudTime(), retentionDays });
}

const layChange = (threads: readonly ChatThread[], { change }: SentChange): readonly ChatThread[] =>
  layThreadChanges(threads, change.threads, { personId: change.personId, status: "delivered" });

const listSentIds = ({ threads }: ChatChange): string[] => threads.flatMap(({ sent }) => sent.map(({ id }) => id));

interface CloudChat extends Fields {
  id: string;
  storeId: string;
  updatedAt: string;
}

/** Changes a chat and returns its document. Writes nothing when the change is already in it. */
function changeChat(
  { entityType, storeId }: Pick<OutboxOperation, "entityType" | "storeId">,
  { ownerUid }: Pick<SyncSession, "ownerUid">,
  change: (stored: Fields) => Fields | undefined,
): Promise<CloudChat> {
  const place = ownerDoc(ownerUid, chatCollections[entityType as ChatKind], storeId);
  return runCloudTransaction(place.firestore, async (transaction) => {
    const stored = toFields((await transaction.get(place)).data());
    const changed = change(stored);
    if (!changed) return { ...stored, id: storeId, storeId, updatedAt: toText(stored.updatedAt) };
    const updatedAt = getTimeAfter(toText(stored.updatedAt));
    const fields = { ...sanitizeForCloudWrite(changed), id: storeId, storeId, updatedAt };
    transaction.set(place, fields, { merge: true });
    return { ...stored, ...fields };
  });
}

/**
 * Returns the time for the new version of a chat. It is always later than the last one, whatever the clocks say,
 * because devices use it to tell which changes a version contains.
 */
function getTimeAfter(last: string): string {
  const now = getCloudTime();
  return now > last ? now : new Date((Date.parse(last) || Date.now()) + 1).toISOString();
}

function confirmChat(operation: OutboxOperation, session: SyncSession, chat: CloudChat) {
  const collection = chatCollections[operation.entityType as ChatKind];
  return confirmOperation(session, operation, [{ collection, record: chat, cloudCopy: chat }], {
    updatedAt: chat.updatedAt,
  });
}
