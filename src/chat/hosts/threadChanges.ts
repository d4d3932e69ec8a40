import { addMissingMessages, type ChatMessage, describeChatMessage, toChatTime } from "../records/chatMessage";
import { type ChatThread, emptyThread, isBetweenSameTwo } from "../records/chatThread";

/**
 * What one person has done in a conversation, without anything that others did. So it can be applied to any later
 * version of the conversation, even repeatedly, and everybody's messages, reactions and marks remain.
 */
export interface ThreadChange {
  threadId: string;
  /**
   * The conversation without its messages, in case the cloud doesn't have it, for instance after restoring a backup. It
   * is always included for a conversation between two people: both may have started one while offline, and these have
   * to be recognised as the same.
   */
  opened?: Opening;
  /** The new name and photo of a group. */
  renamed?: Pick<ChatThread, "name" | "avatar">;
  /** The time of a change that moves the conversation to the top of the list. */
  updatedAt?: string;
  sent: ChatMessage[];
  changed: MessageChange[];
  pinned: string[];
  unpinned: string[];
}

type Opening = Pick<ChatThread, "type" | "name" | "avatar" | "participants" | "createdBy" | "createdAt">;

interface MessageChange {
  id: string;
  /** The new text of the person's own message. */
  text?: string;
  /** The person's reaction. Empty when they removed it. */
  reaction?: string;
  isSaved?: boolean;
  isRead?: true;
  isViewed?: true;
}

/**
 * Finds what the person has done between two versions of the conversations. Unchanged conversations must be the same
 * objects in both.
 */
export function findThreadChanges(
  before: readonly ChatThread[],
  after: readonly ChatThread[],
  personId: string,
): ThreadChange[] {
  const known = new Map(before.map((thread) => [thread.id, thread]));
  return after
    .filter((thread) => thread !== known.get(thread.id))
    .map((thread) => compareThread(known.get(thread.id), thread, personId))
    .filter((change) => !known.has(change.threadId) || saysAnything(change));
}

const saysAnything = ({ renamed, sent, changed, pinned, unpinned }: ThreadChange): boolean =>
  renamed !== undefined || [sent, changed, pinned, unpinned].some(({ length }) => length > 0);

/** Returns true when somebody has read messages and done nothing else. */
export function isOnlyReading(changes: readonly ThreadChange[]): boolean {
  const messages = changes.flatMap(({ changed }) => changed);
  const isOnlyRead = messages.every(({ id: _id, ...marks }) => Object.keys(marks).join() === "isRead");
  const hasMore = changes.some((change) => change.updatedAt || saysAnything({ ...change, changed: [] }));
  return messages.length > 0 && isOnlyRead && !hasMore;
}

function compareThread(known: ChatThread | undefined, thread: ChatThread, personId: string): ThreadChange {
  const { id: threadId, type, name, avatar, participants, createdBy, createdAt, updatedAt } = thread;
  const knownMessages = new Map(known?.messages.map((message) => [message.id, message]));
  const isOwnNew = ({ id, senderId }: ChatMessage) => senderId === personId && !knownMessages.has(id);
  const [pins, knownPins] = [thread.pinnedBy[personId] ?? [], known?.pinnedBy[personId] ?? []];
  const sent = thread.messages.filter(isOwnNew);
  // A group's photo is only included when the group is new, and not with each message.
  const opened = { type, name, avatar: known ? "" : avatar, participants, createdBy, createdAt };
  const isRenamed = known && (known.name !== name || known.avatar !== avatar);
  return {
    threadId,
    ...((!known || type === "direct" || sent.length > 0) && { opened }),
    ...(isRenamed && { renamed: { name, avatar } }),
    ...(updatedAt !== known?.updatedAt && { updatedAt }),
    sent,
    changed: thread.messages.flatMap((message) => {
      const before = knownMessages.get(message.id);
      return before && before !== message ? compareMessage(before, message, personId) : [];
    }),
    pinned: pins.filter((id) => !knownPins.includes(id)),
    unpinned: knownPins.filter((id) => !pins.includes(id)),
  };
}

function compareMessage(before: ChatMessage, message: ChatMessage, personId: string): MessageChange[] {
  const reaction = findReaction(message, personId);
  const isSaved = message.savedBy.includes(personId);
  const isNewIn = (list: "readBy" | "viewedBy") => message[list].includes(personId) && !before[list].includes(personId);
  const change = {
    ...(message.text !== before.text && message.senderId === personId && { text: message.text }),
    ...(reaction !== findReaction(before, personId) && { reaction }),
    ...(isSaved !== before.savedBy.includes(personId) && { isSaved }),
    ...(isNewIn("readBy") && { isRead: true as const }),
    ...(isNewIn("viewedBy") && { isViewed: true as const }),
  };
  return Object.keys(change).length > 0 ? [{ id: message.id, ...change }] : [];
}

const findReaction = ({ reactions }: ChatMessage, personId: string): string =>
  reactions.find(({ userId }) => userId === personId)?.emoji ?? "";

interface Author {
  personId: string;
  /** The status of new messages. It is "sent" until the cloud has them. */
  status: "sent" | "delivered";
}

/** Applies the changes to the conversations. Those that already contain them stay the same objects. */
export function layThreadChanges(
  threads: readonly ChatThread[],
  changes: readonly ThreadChange[],
  author: Author,
): readonly ChatThread[] {
  const current = [...threads];
  for (const change of changes) {
    const place = findChangedPlace(current, change);
    const thread = current[place] ?? open(change);
    if (thread) current[place < 0 ? current.length : place] = layChange(thread, change, author);
  }
  return current.length === threads.length && current.every((thread, place) => thread === threads[place])
    ? threads
    : current;
}

/** Returns the position of the conversation that a change belongs to, or -1 when it doesn't exist. */
export function findChangedPlace(
  threads: readonly Pick<ChatThread, "id" | "type" | "participants">[],
  { threadId, opened }: ThreadChange,
): number {
  const place = threads.findIndex(({ id }) => id === threadId);
  if (place >= 0 || !opened) return place;
  return threads.findIndex((thread) => isBetweenSameTwo(opened, thread));
}

/**
 * Starts a conversation that the cloud doesn't have. Returns undefined when the change contains only marks in a lost
 * one.
 */
function open({ threadId, opened, updatedAt }: ThreadChange): ChatThread | undefined {
  return opened && { ...emptyThread, ...opened, id: threadId, updatedAt: updatedAt || opened.createdAt };
}

function layChange(thread: ChatThread, change: ThreadChange, author: Author): ChatThread {
  const { renamed, updatedAt = "" } = change;
  const messages = layMessages(thread.messages, change, author);
  const last = messages.at(-1);
  const next: ChatThread = {
    ...thread,
    ...renamed,
    messages,
    pinnedBy: layPins(thread.pinnedBy, change, author.personId),
    updatedAt: toChatTime(updatedAt) > toChatTime(thread.updatedAt) ? updatedAt : thread.updatedAt,
    lastMessage: last && messages !== thread.messages ? describeChatMessage(last) : thread.lastMessage,
  };
  const isSame = Object.entries(next).every(([field, value]) => value === thread[field as keyof ChatThread]);
  return isSame ? thread : next;
}

function layPins(
  pinnedBy: ChatThread["pinnedBy"],
  { pinned, unpinned }: ThreadChange,
  personId: string,
): ChatThread["pinnedBy"] {
  const before = pinnedBy[personId] ?? [];
  const kept = before.filter((id) => !unpinned.includes(id));
  const added = pinned.filter((id) => !kept.includes(id));
  return added.length || kept.length < before.length ? { ...pinnedBy, [personId]: [...kept, ...added] } : pinnedBy;
}

function layMessages(messages: ChatMessage[], { sent, changed }: ThreadChange, author: Author): ChatMessage[] {
  const { status } = author;
  // Messages that were written offline are placed by the time when they were written, not when they arrived.
  const all = addMissingMessages(
    messages,
    sent.map((message) => ({ ...message, status })),
  );
  if (!changed.length) return all;
  const changes = new Map(changed.map((change) => [change.id, change]));
  const next = all.map((message) => {
    const change = changes.get(message.id);
    return change ? layMessageChange(message, change, author.personId) : message;
  });
  return next.every((message, place) => message === all[place]) ? all : next;
}

function layMessageChange(message: ChatMessage, change: MessageChange, personId: string): ChatMessage {
  const { text, reaction, isSaved, isRead, isViewed } = change;
  const next = { ...message };
  const isOwn = message.senderId === personId;
  if (isOwn && text !== undefined && text !== message.text) Object.assign(next, { text, edited: true });
  if (reaction !== undefined && reaction !== findReaction(message, personId)) {
    const others = message.reactions.filter(({ userId }) => userId !== personId);
    next.reactions = reaction ? [...others, { emoji: reaction, userId: personId }] : others;
  }
  if (isSaved !== undefined) next.savedBy = include(message.savedBy, personId, isSaved);
  if (isViewed) next.viewedBy = include(message.viewedBy, personId, true);
  if (isRead) Object.assign(next, { readBy: include(message.readBy, personId, true), status: "read" });
  const isSame = Object.entries(next).every(([field, value]) => value === message[field as keyof ChatMessage]);
  return isSame ? message : next;
}

function include(list: string[], id: string, isIn: boolean): string[] {
  if (list.includes(id) === isIn) return list;
  return isIn ? [...list, id] : list.filter((known) => known !== id);
}
