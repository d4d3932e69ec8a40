import { type ChatMessage, toChatTime } from "./chatMessage";

/** One conversation, of two people or of a group. People are named by the ids of their `ChatUser`. */
export interface ChatThread {
  id: string;
  type: "direct" | "group";
  /** Of a group; a direct chat is called after the other person. */
  name: string;
  avatar: string;
  participants: string[];
  /** Who looks after a group. Without it, its first participant does. */
  createdBy: string;
  /** From before each person pinned messages for themselves. */
  pinnedMessageIds: string[];
  /** The messages that each person has pinned. */
  pinnedBy: Record<string, string[]>;
  /** Who is writing just now. */
  typingBy: string[];
  /** Oldest first. */
  messages: ChatMessage[];
  createdAt: string;
  updatedAt: string;
  lastMessage: string;
  /** For the list, where the messages themselves aren't loaded. */
  lastMessageAt?: string;
  /** Its messages stay, however old they are. */
  preserved?: boolean;
  /** Until then they stay in any case. */
  retainedUntil?: string;
  /** Where reading isn't noted message by message: nobody has read the newest. */
  isUnread?: boolean;
  /** It waits for somebody, and stands above those that don't. */
  isUrgent?: boolean;
}

/** What a new conversation begins with. */
export const emptyThread: Omit<ChatThread, "id" | "createdAt" | "updatedAt"> = {
  type: "direct",
  name: "",
  avatar: "",
  participants: [],
  createdBy: "",
  pinnedMessageIds: [],
  pinnedBy: {},
  typingBy: [],
  messages: [],
  lastMessage: "",
};

export const getThreadTime = ({ updatedAt, createdAt }: Pick<ChatThread, "updatedAt" | "createdAt">): number =>
  toChatTime(updatedAt || createdAt);

type People = Pick<ChatThread, "type" | "participants">;

/** Two people have one conversation. Each of them may have begun it, without knowing of the other's. */
export const isBetweenSameTwo = (one: People, other: People): boolean =>
  one.type === "direct" && other.type === "direct" && one.participants.every((id) => other.participants.includes(id));

/** What waits for somebody, then the rest; the newest first. */
export const sortThreads = <Thread extends ChatThread>(threads: readonly Thread[]): Thread[] =>
  [...threads].sort(
    (one, other) =>
      Number(other.isUrgent ?? false) - Number(one.isUrgent ?? false) || getThreadTime(other) - getThreadTime(one),
  );
