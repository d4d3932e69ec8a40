import { type ChatMember, describeInternalChat, readInternalThreads } from "../../src/chat/hosts/internalChat";
import { getReadMarkId, layReadMarks, listReaders } from "../../src/chat/hosts/readMarks";
import { layThreadChanges, type ThreadChange } from "../../src/chat/hosts/threadChanges";
import { INTERNAL_CHAT_DAYS } from "../../src/chat/keptDays";
import type { ChatMessage } from "../../src/chat/records/chatMessage";
import type { ChatThread } from "../../src/chat/records/chatThread";
import { getTimeAfter } from "../../src/chat/sync/dateArrival";
import { fitInDocument } from "../../src/chat/sync/makeRoom";
import { listDocumentIds } from "../../src/core/rules/cloudValues";
import { MAX_RECORD_BYTES, measureRecordBytes } from "../../src/core/rules/recordSize";
import { cutText, toText } from "../../src/core/rules/text";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { OpenedStore } from "../openStore";
import { readRecords, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { listStoreTeam } from "../storeTeam";
import type { PersonChange } from "./personChanges";
import { correctQuote } from "./sentMessages";

/** The collection of the teams' chats. All conversations of a store are in the document with its id. */
const TEAM_CHATS = "internal_chats";

/**
 * Returns a store's chats with these changes. People note in small records of their own what they have read. The device tells
 * whose there are, and these are taken over here.
 */
export function addToTeamChats(
  { place: { storeId }, account }: OpenedStore,
  changes: readonly PersonChange[],
  told: PlainRecord,
  now: string,
): PlainRecord {
  const members = listTeam(account, storeId, told);
  const stored = { createdAt: now, updatedAt: "", ...account.get(TEAM_CHATS, storeId), id: storeId, storeId };
  const before: readonly ChatThread[] = readInternalThreads(stored, members);
  const sent = changes.flatMap(({ threads: done }) => done.flatMap((change) => change.sent));
  const known = [...before.flatMap(({ messages }) => messages), ...sent];
  const threads = changes.reduce(
    (current, { personId, threads: done }) =>
      layThreadChanges(current, done.map(quoteFrom(known)), { personId, status: "delivered" }),
    before,
  );
  if (threads === before) return stored;
  const chat = fitInDocument(layReadMarks(threads, listReaders(findReadMarks(account, storeId, told))), {
    retentionDays: INTERNAL_CHAT_DAYS,
    newIds: sent.map(({ id }) => id),
    describe: (fitting) => describeInternalChat(fitting, members),
  });
  if (measureRecordBytes(chat) > MAX_RECORD_BYTES) {
    throw new ServiceError("FAILED_PRECONDITION", "Este archivo no cabe en el chat. Envía uno más pequeño.");
  }
  const changed = { ...stored, ...chat, updatedAt: getTimeAfter(readText(stored, "updatedAt"), now) };
  account.set(TEAM_CHATS, storeId, changed);
  return changed;
}

/** Reads the marks themselves: nobody says of a colleague that they have read something, since they would miss it. */
function findReadMarks(account: PlainDocuments, storeId: string, told: PlainRecord): PlainRecord[] {
  const readerIds = listDocumentIds(readRecords(told, "readMarks").map(({ readerId }) => readerId));
  return readerIds.slice(0, MOST_MEMBERS).flatMap((readerId) => {
    const mark = account.get(TEAM_CHATS, getReadMarkId(storeId, readerId));
    return mark?.readerId === readerId && mark.storeId === storeId ? [mark] : [];
  });
}

const quoteFrom =
  (known: readonly ChatMessage[]) =>
  (change: ThreadChange): ThreadChange => ({
    ...change,
    sent: change.sent.map((message) => correctQuote(message, known)),
  });

const MOST_MEMBERS = 300;
const LONGEST_NAME = 120;

/**
 * Lists the store's people. An owner who works alone may have no profile, and is known from the device alone. Somebody
 * from another store knows nobody else here, and belongs to that store's team.
 */
function listTeam(account: PlainDocuments, storeId: string, told: PlainRecord): ChatMember[] {
  const team = listStoreTeam(account, storeId);
  const others = readRecords(told, "members").filter(
    ({ id }) => !team.some((person) => person.id === id) && !account.get("profiles", toText(id) || "-"),
  );
  return [...team, ...others]
    .slice(0, MOST_MEMBERS)
    .map(({ id, name }) => ({ id: toText(id), name: cutText(toText(name), LONGEST_NAME) }));
}
