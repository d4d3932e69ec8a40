import { useShallow } from "zustand/react/shallow";
import { isCommonThread } from "../../chat/hosts/internalChat";
import { listReaders } from "../../chat/hosts/readMarks";
import { DAY_MS, INTERNAL_CHAT_DAYS } from "../../chat/keptDays";
import { type UnsentChange, useUnsentChanges } from "../../chat/sync/unsentList";
import { getCloudTime } from "../../core/backend/cloudTime";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { rememberLast } from "../../core/runtime/rememberLast";
import { type StoredRecord, useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { getStoreRecords } from "../state/storeRecords";

interface StoreChats {
  internalChats: readonly StoredRecord[];
  supportChats: readonly StoredRecord[];
  /** Without receipts, nobody's reading is noted, and nothing could ever count as read. */
  hasReadReceipts: boolean;
  /** Unsent changes, so that what was read on this device counts as read before the cloud knows it. */
  unsent: readonly UnsentChange[];
}

/**
 * What others wrote to this profile and it hasn't read, and the conversations in which Quorvi's support has answered. It isn't
 * told of what it couldn't read: conversations between others, and messages so old that the chat doesn't show them any more.
 */
function countUnreadChats(
  { internalChats, supportChats, hasReadReceipts, unsent }: StoreChats,
  profileId: string,
): number {
  const oldest = Date.parse(getCloudTime()) - INTERNAL_CHAT_DAYS * DAY_MS;
  const readHere = listReadIds(unsent, profileId);
  const readers = listReaders(internalChats);
  const isUnread = (message: unknown) => {
    const { id, senderId, fromProfileId, readBy, createdAt, timestamp } = toFields(message);
    if (readHere.has(id) || Date.parse(firstText(createdAt, timestamp)) < oldest) return false;
    const isRead = asArray(readBy).includes(profileId) || readers.get(toText(id))?.includes(profileId);
    return firstText(senderId, fromProfileId) !== profileId && !isRead;
  };
  const threads = hasReadReceipts ? internalChats.flatMap((chat) => listThreads(chat, profileId)) : [];
  const unread = threads.flatMap((thread) => asArray(thread.messages).filter(isUnread));
  return unread.length + supportChats.filter(({ unreadStore }) => unreadStore === true).length;
}

/** The unread messages of the open store, and how many of them are from support. */
export function useUnreadChats(): { all: number; support: number } {
  const { store, profile } = useOpenStore();
  const storeId = store?.id ?? "";
  const unsent = useUnsentChanges(({ changes }) => changes);
  return useCollections(
    useShallow(({ internal_chats, support_chats }) =>
      countLast({
        internalChats: getStoreRecords(internal_chats, storeId),
        supportChats: getStoreRecords(support_chats, storeId),
        hasReadReceipts: store?.internalChatReadReceiptsEnabled !== false,
        unsent,
        profileId: profile?.id ?? "",
      }),
    ),
  );
}

/** Remembers the last count, since the menu and the alerts ask for the same. */
const countLast = rememberLast(({ profileId, ...chats }: StoreChats & { profileId: string }) => ({
  all: countUnreadChats(chats, profileId),
  support: countUnreadChats({ ...chats, internalChats: [] }, profileId),
}));

function listReadIds(unsent: readonly UnsentChange[], profileId: string): ReadonlySet<unknown> {
  const own = unsent.filter(({ personId }) => personId === profileId).flatMap(({ threads }) => threads);
  return new Set(own.flatMap(({ changed }) => changed.filter(({ isRead }) => isRead).map(({ id }) => id)));
}

/** Older stores have all their messages in one conversation, which is everybody's. */
function listThreads(chat: StoredRecord, profileId: string): Fields[] {
  const threads = asArray(chat.threads).map(toFields);
  const isOwn = (thread: Fields) => isCommonThread(thread) || asArray(thread.participants).includes(profileId);
  return threads.length ? threads.filter(isOwn) : [chat];
}
