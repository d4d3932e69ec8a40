import { createDateStyle } from "../../core/rules/dateTexts";
import type { ChatState } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import { listUnread } from "../messages/messageChanges";
import { formatChatDateSeparator } from "../records/chatDays";
import { describeChatMessage, foldChatSearchText, formatChatTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

/** Who looks at a conversation, and whom they know. The chat's state is one. */
export type Viewer = Pick<ChatState, "users" | "currentUser">;

/** With whom a direct chat is. Nobody for a group, and for somebody who has left the store. */
export function getOtherPerson(
  { type, participants }: Pick<ChatThread, "type" | "participants">,
  { users, currentUser }: Viewer,
): ChatUser | undefined {
  if (type === "group") return undefined;
  return users.get(participants.find((id) => id !== currentUser?.id) ?? "");
}

export function getThreadName(thread: ChatThread, viewer: Viewer): string {
  if (thread.type === "group") return thread.name || "Grupo";
  return getOtherPerson(thread, viewer)?.name || thread.name || "Soporte";
}

/** Empty where a letter or a symbol stands in its place. */
export const getThreadPicture = (thread: ChatThread, viewer: Viewer): string =>
  (thread.type === "group" ? thread.avatar : getOtherPerson(thread, viewer)?.avatar) ?? "";

/** Somebody else is: shown as "escribiendo...". */
export const isSomebodyTyping = ({ typingBy }: ChatThread, { currentUser }: Pick<Viewer, "currentUser">): boolean =>
  typingBy.some((id) => id !== currentUser?.id);

export function countUnread(
  { messages }: ChatThread,
  { currentUser, features }: Pick<ChatState, "currentUser" | "features">,
): number {
  if (!currentUser || !features.enableReadReceipts) return 0;
  return listUnread(messages, currentUser.id).length;
}

/** The line under the name in the list. Where messages aren't loaded, the conversation itself remembers the last one. */
export const describeThread = ({ messages, lastMessage }: ChatThread): string =>
  messages.length ? describeChatMessage(messages.at(-1)) : lastMessage || describeChatMessage(null);

/** When something was last said there, else when it began. */
export const getThreadListTime = ({ messages, lastMessageAt, updatedAt, createdAt }: ChatThread): string =>
  messages.at(-1)?.createdAt || lastMessageAt || updatedAt || createdAt;

const dayStyle = createDateStyle({ day: "numeric", month: "numeric" });

/** The list goes back for weeks: a time that isn't of today has its day before it. */
export function formatThreadTime(time: string, now: number): string {
  const day = formatChatDateSeparator(time, new Date(now));
  if (!day || day === "Hoy") return formatChatTime(time);
  return `${day === "Ayer" ? day : dayStyle.format(new Date(time))} ${formatChatTime(time)}`;
}

/** The conversations that show a text where the list can be read: in their name or their last message. */
export function findThreads(threads: readonly ChatThread[], search: string, viewer: Viewer): readonly ChatThread[] {
  const wanted = foldChatSearchText(search.trim());
  if (!wanted) return threads;
  return threads.filter((thread) =>
    [getThreadName(thread, viewer), describeThread(thread)].some((text) => foldChatSearchText(text).includes(wanted)),
  );
}

/** Who may change a group's name and photo. Before groups noted who made them, it was their first participant. */
export const looksAfterGroup = (
  { type, createdBy, participants }: Pick<ChatThread, "type" | "createdBy" | "participants">,
  { currentUser }: Pick<Viewer, "currentUser">,
): boolean => type === "group" && currentUser !== null && (createdBy || participants[0]) === currentUser.id;
