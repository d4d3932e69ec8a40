import { createDateStyle } from "../../core/rules/dateTexts";
import type { ChatState } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import { listUnread } from "../messages/messageChanges";
import { formatChatDateSeparator } from "../records/chatDays";
import { describeChatMessage, foldChatSearchText, formatChatTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

/** The person who looks at a conversation, and the people they know. The chat's state has these fields. */
export type Viewer = Pick<ChatState, "users" | "currentUser">;

/**
 * Returns the other person of a direct conversation. Returns undefined for groups, and for people who have left the
 * store.
 */
export function getOtherPerson(
  { type, participants }: Pick<ChatThread, "type" | "participants">,
  { users, currentUser }: Viewer,
): ChatUser | undefined {
  if (type === "group") return undefined;
  return users.get(participants.find((id) => id !== currentUser?.id) ?? "");
}

export function getThreadName(thread: ChatThread, viewer: Viewer): string {
  if (thread.type === "group") return thread.name || "Grupo";
  return getOtherPerson(thread, viewer)?.name || thread.name || getLastName(thread, viewer) || "Usuario";
}

/** Returns the name under which somebody who has left wrote last. */
const getLastName = ({ messages }: ChatThread, { currentUser }: Viewer): string | undefined =>
  messages.findLast(({ senderId }) => senderId !== currentUser?.id)?.senderName;

/** Returns the address of the picture. It is empty when a letter or a symbol is shown instead. */
export const getThreadPicture = (thread: ChatThread, viewer: Viewer): string =>
  (thread.type === "group" ? thread.avatar : getOtherPerson(thread, viewer)?.avatar) ?? "";

/** Returns true when somebody else is typing, which is shown as "escribiendo...". */
export const isSomebodyTyping = ({ typingBy }: ChatThread, { currentUser }: Pick<Viewer, "currentUser">): boolean =>
  typingBy.some((id) => id !== currentUser?.id);

export function countUnread(
  { messages }: ChatThread,
  { currentUser, features }: Pick<ChatState, "currentUser" | "features">,
): number {
  if (!currentUser || !features.enableReadReceipts) return 0;
  return listUnread(messages, currentUser.id).length;
}

/**
 * Returns the line below the name in the list. If the messages aren't loaded, it is the last one that the conversation
 * itself has stored.
 */
export const describeThread = ({ messages, lastMessage }: ChatThread): string =>
  messages.length ? describeChatMessage(messages.at(-1)) : lastMessage || describeChatMessage(null);

/** Returns the time of the last message, or else of the conversation's start. */
export const getThreadListTime = ({ messages, lastMessageAt, updatedAt, createdAt }: ChatThread): string =>
  messages.at(-1)?.createdAt || lastMessageAt || updatedAt || createdAt;

const dayStyle = createDateStyle({ day: "numeric", month: "numeric" });

/** Formats a time for the list. The list covers weeks, so times before today include the day. */
export function formatThreadTime(time: string, now: number): string {
  const day = formatChatDateSeparator(time, new Date(now));
  if (!day || day === "Hoy") return formatChatTime(time);
  return `${day === "Ayer" ? day : dayStyle.format(new Date(time))} ${formatChatTime(time)}`;
}

/** Finds conversations by what the list shows of them: their name or their last message. */
export function findThreads(threads: readonly ChatThread[], search: string, viewer: Viewer): readonly ChatThread[] {
  const wanted = foldChatSearchText(search.trim());
  if (!wanted) return threads;
  return threads.filter((thread) =>
    [getThreadName(thread, viewer), describeThread(thread)].some((text) => foldChatSearchText(text).includes(wanted)),
  );
}

/**
 * Returns true for the person who may change a group's name and photo. Older groups don't store who created them, so it
 * is their first participant.
 */
export const looksAfterGroup = (
  { type, createdBy, participants }: Pick<ChatThread, "type" | "createdBy" | "participants">,
  { currentUser }: Pick<Viewer, "currentUser">,
): boolean => type === "group" && currentUser !== null && (createdBy || participants[0]) === currentUser.id;

/** The people of a group, besides a guest from another store who reads along. */
export const listMembers = ({ participants }: Pick<ChatThread, "participants">, users: Viewer["users"]): string[] =>
  participants.filter((id) => !users.get(id)?.isGuest);

/** "1 miembro" or "3 miembros". */
export function describeMembers(thread: Pick<ChatThread, "participants">, users: Viewer["users"]): string {
  const { length } = listMembers(thread, users);
  return `${length} ${length === 1 ? "miembro" : "miembros"}`;
}
