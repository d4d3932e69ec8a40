import { supportParticipant } from "../../src/chat/hosts/supportChat";
import type { ThreadChange } from "../../src/chat/hosts/threadChanges";
import { readIds } from "../../src/chat/records/chatMessage";
import type { ChatChange } from "../../src/chat/sync/chatChange";
import { dateChange } from "../../src/chat/sync/dateArrival";
import { cutText, toText } from "../../src/core/rules/text";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import type { OpenedStore } from "../openStore";
import { readRecords, readText } from "../plainData";
import { changeRefused } from "../plainDocuments";
import { findProfileAtWork } from "../rights/storeAccess";
import type { StorePlace } from "../storePlace";
import { readSentMessage, type Sender } from "./sentMessages";

/** What one person has done, with nobody else's name under it. */
export type PersonChange = Pick<ChatChange, "personId" | "threads">;

/**
 * Reads what somebody has done in a store's chats. On a device that was let in, that is whoever has their profile open.
 * What a colleague did there before waits on the device until they are back. The owner's own devices say who it is, also
 * before the cloud knows a new profile.
 */
export function readPersonChange(
  given: PlainRecord,
  { opened, retentionDays }: { opened: OpenedStore; retentionDays: number },
  call: FunctionCall,
): PersonChange {
  const { place, account } = opened;
  const personId = readText(given, "personId");
  const idAtWork = findProfileAtWork(call.draft, place, call.requireCaller().uid) || personId;
  if (!personId || personId !== idAtWork || personId === supportParticipant.id) throw changeRefused();
  const sender = { senderId: personId, senderName: readText(account.get("profiles", personId) ?? {}, "name") };
  const threads = readRecords(given, "threads").map((thread) => readThreadChange(thread, sender, call.now));
  if (threads.some(replacesSomething) && wasTaken(place, personId, readText(given, "id"), call)) {
    return { personId, threads: [] };
  }
  return dateChange({ personId, threads, members: [] }, { now: call.now, retentionDays });
}

/** A new message, or a mark that somebody has read one, can be added again without harm. */
const replacesSomething = ({ renamed, changed, pinned, unpinned }: ThreadChange): boolean =>
  renamed !== undefined ||
  pinned.length + unpinned.length > 0 ||
  changed.some(({ text, reaction, isSaved }) => (text ?? reaction ?? isSaved) !== undefined);

/**
 * Returns whether the change was taken before, and only its answer lost. Somebody may have written something else there
 * since. Earlier versions of the application don't name their changes.
 */
function wasTaken({ ownerUid, storeId }: StorePlace, personId: string, changeId: string, call: FunctionCall): boolean {
  if (!changeId) return false;
  let isNew = false;
  call.once(ownerUid, [storeId, personId, changeId].join("/"), () => {
    isNew = true;
    return {};
  });
  return !isNew;
}

function readThreadChange(thread: PlainRecord, sender: Sender, now: string): ThreadChange {
  const { opened, renamed, pinned, unpinned } = thread;
  return {
    threadId: readText(thread, "threadId"),
    ...(isRecord(opened) && { opened: readOpening(opened) }),
    ...(isRecord(renamed) && { renamed: readAppearance(renamed) }),
    updatedAt: readText(thread, "updatedAt"),
    // Nobody brings along others' reactions to their message.
    sent: readRecords(thread, "sent").map((message) => ({
      ...readSentMessage(message, { ...sender, senderName: sender.senderName || readText(message, "senderName") }, now),
      viewOnce: message.viewOnce === true,
      viewedBy: readIds(message.viewedBy),
    })),
    changed: readRecords(thread, "changed").map(readMarks),
    pinned: readIds(pinned),
    unpinned: readIds(unpinned),
  };
}

const readAppearance = ({ name, avatar }: PlainRecord) => ({ name: toText(name), avatar: toText(avatar) });

const readOpening = (opened: PlainRecord): ThreadChange["opened"] => ({
  ...readAppearance(opened),
  type: opened.type === "direct" ? "direct" : "group",
  participants: readIds(opened.participants),
  createdBy: toText(opened.createdBy),
  createdAt: toText(opened.createdAt),
});

/** An emoji can consist of several characters. */
const LONGEST_EMOJI = 16;

function readMarks({ id, text, reaction, isSaved, isRead, isViewed }: PlainRecord): ThreadChange["changed"][number] {
  return {
    id: toText(id),
    ...(typeof text === "string" && text.trim() && { text }),
    ...(typeof reaction === "string" && { reaction: cutText(reaction, LONGEST_EMOJI) }),
    ...(typeof isSaved === "boolean" && { isSaved }),
    ...(isRead === true && { isRead }),
    ...(isViewed === true && { isViewed }),
  };
}
