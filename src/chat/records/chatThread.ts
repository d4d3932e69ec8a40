import { type ChatMessage, toChatTime } from "./chatMessage";

/** A conversation between two people or in a group. People are identified by the ids of their `ChatUser`. */
export interface ChatThread {
  id: string;
  type: "direct" | "group";
  /** The name of a group. Conversations between two people show the other person's name. */
  name: string;
  avatar: string;
  participants: string[];
  /** The id of the person who manages the group. When empty, that is the first participant. */
  createdBy: string;
  /** The messages that were pinned before each person had their own pins. */
  pinnedMessageIds: string[];
  /** The ids of the pinned messages, by person. */
  pinnedBy: Record<string, string[]>;
  /** The ids of the people who are typing now. */
  typingBy: string[];
  /** The messages, oldest first. */
  messages: ChatMessage[];
  createdAt: string;
  updatedAt: string;
  lastMessage: string;
  /** The time of the last message, for lists where the messages themselves aren't loaded. */
  lastMessageAt?: string;
  /** True when the messages are kept, however old they are. */
  preserved?: boolean;
  /** Until this time the messages are kept in any case. */
  retainedUntil?: string;
  /** True when nobody has read the newest message. It is used where reading isn't recorded for each message. */
  isUnread?: boolean;
  /** True when the conversation waits for somebody. It is then listed above the others. */
  isUrgent?: boolean;
}

/** The initial values of a new conversation. */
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

/**
 * Returns true when both conversations are between the same two people. Each of them may have started one without
 * knowing of the other.
 */
export const isBetweenSameTwo = (one: People, other: People): boolean =>
  one.type === "direct" && other.type === "direct" && one.participants.every((id) => other.participants.includes(id));

/** Sorts the conversations: first those that wait for somebody, then the newest. */
export const sortThreads = <Thread extends ChatThread>(threads: readonly Thread[]): Thread[] =>
  [...threads].sort(
    (one, other) =>
      Number(other.isUrgent ?? false) - Number(one.isUrgent ?? false) || getThreadTime(other) - getThreadTime(one),
  );
