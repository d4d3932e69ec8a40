import { addMissingMessages, type ChatMessage, describeChatMessage, toChatTime } from "../records/chatMessage";
import { type ChatThread, emptyThread, isBetweenSameTwo } from "../records/chatThread";

/**
 * What one person has done in a conversation, and nothing of what others did. So it can be laid over any later state of it, and
 * more than once: everybody's messages, reactions and marks stay.
 */
export interface ThreadChange {
  threadId: string;
  /**
   * All but the messages, for a cloud that doesn't know the conversation, or no longer: it may have come back from a backup. Always
   * with one of two people: each of them may have begun it without a network, and it is one all the same.
   */
  opened?: Opening;
  /** A group's new looks. */
  renamed?: Pick<ChatThread, "name" | "avatar">;
  /** When something of it was changed that brings it to the top of the list. */
  updatedAt?: string;
  sent: ChatMessage[];
  changed: MessageChange[];
  pinned: string[];
  unpinned: string[];
}

type Opening = Pick<ChatThread, "type" | "name" | "avatar" | "participants" | "createdBy" | "createdAt">;

interface MessageChange {
  id: string;
  /** The new text of an own message. */
  text?: string;
  /** Empty where the person took theirs back. */
  reaction?: string;
  isSaved?: boolean;
  isRead?: true;
  isViewed?: true;
}

/** What the person did between two states of the conversations. Those that didn't change are the same objects in both. */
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

function compareThread(known: ChatThread | undefined, thread: ChatThread, personId: string): ThreadChange {
  const { id: threadId, type, name, avatar, participants, createdBy, createdAt, updatedAt } = thread;
  const knownMessages = new Map(known?.messages.map((message) => [message.id, message]));
  const isOwnNew = ({ id, senderId }: ChatMessage) => senderId === personId && !knownMessages.has(id);
  const [pins, knownPins] = [thread.pinnedBy[personId] ?? [], known?.pinnedBy[personId] ?? []];
  const sent = thread.messages.filter(isOwnNew);
  // A group's photo doesn't go along with each message.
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
  /** What new messages show: "sent" until the cloud has them. */
  status: "sent" | "delivered";
}

/** The conversations with these changes. What has them already stays the same object. */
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

/** Which conversation a change is about; -1 for one that isn't there. */
export function findChangedPlace(
  threads: readonly Pick<ChatThread, "id" | "type" | "participants">[],
  { threadId, opened }: ThreadChange,
): number {
  const place = threads.findIndex(({ id }) => id === threadId);
  if (place >= 0 || !opened) return place;
  return threads.findIndex((thread) => isBetweenSameTwo(opened, thread));
}

/** Nothing for a mark in a conversation that the cloud has lost. */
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
  // What was written without a network stands where it was written, and not where it arrived.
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
  if (text !== undefined && text !== message.text) Object.assign(next, { text, edited: true });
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
