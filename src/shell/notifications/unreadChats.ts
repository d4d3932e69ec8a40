import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";
import type { StoredRecord } from "../state/collections";

interface StoreChats {
  internalChats: readonly StoredRecord[];
  supportChats: readonly StoredRecord[];
}

/** What others wrote and this profile hasn't read, and the conversations in which Quorvi's support has answered. */
export function countUnreadChats({ internalChats, supportChats }: StoreChats, profileId: string): number {
  const isUnread = (message: unknown) => {
    const { senderId, fromProfileId, readBy } = toFields(message);
    return firstText(senderId, fromProfileId) !== profileId && !asArray(readBy).includes(profileId);
  };
  // Older stores have all their messages in one conversation.
  const threads = internalChats.flatMap((chat) => (chat.threads ? asArray(chat.threads) : [chat]));
  const unread = threads.flatMap((thread) => asArray(toFields(thread).messages).filter(isUnread));
  return unread.length + supportChats.filter(({ unreadStore }) => unreadStore === true).length;
}
