import type { PlainRecord } from "../firestore/values";
import { nobody, type Right } from "./profileRights";
import type { RightsOfChange } from "./recordChange";

/** Who may change a chat: everybody, except for what was said in it, which functions write. */
export const keepWords =
  (collection: string): RightsOfChange =>
  ({ id, before = {}, after = {}, changed }) =>
    changesWords(collection, after.storeId === id, changed) ? [nobody] : [before, after].map(isMarkOf);

/**
 * Returns true when a change of a chat adds, changes or removes something that was said. What a store's people say is
 * all in the document with the store's id. Nothing else may be written there, since anything that fills it leaves no
 * room for words.
 */
export function changesWords(collection: string, isOfStore: boolean, changed: string[]): boolean {
  if (!["support_chats", "internal_chats"].includes(collection)) return false;
  return changed.some((name) => WORDS.includes(name) || (isOfStore && !NEWS_FIELDS.includes(name)));
}

/**
 * The fields of chats that hold somebody's words. A device that wrote them itself could put them into anybody's mouth:
 * a cashier could write to the owner as Quorvi's support.
 */
const WORDS = ["messages", "threads", "lastMessage", "lastSender"];

/** The fields that a device changes beside the words, once somebody has read what is new. */
const NEWS_FIELDS = ["unreadStore", "updatedAt"];

/**
 * The right to note beside a chat what somebody has read, or where they are typing. Nobody does so for a colleague, who
 * would miss a message that seems read.
 */
const isMarkOf =
  ({ readerId, typingPersonId }: PlainRecord): Right =>
  ({ id }) =>
    [readerId, typingPersonId].every((person) => !person || person === id);
