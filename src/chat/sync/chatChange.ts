import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { ChatMember } from "../hosts/internalChat";
import type { ThreadChange } from "../hosts/threadChanges";

/** The two chats of a store. Each is one document with the store's id. */
export type ChatKind = "internal_chat" | "support_chat";

export const chatCollections = {
  internal_chat: "internal_chats",
  support_chat: "support_chats",
} as const satisfies Record<ChatKind, string>;

/** What one person has done in a chat, as the device queues it for the cloud. */
export interface ChatChange {
  personId: string;
  threads: ThreadChange[];
  /** The people who were in the store at that time. */
  members: ChatMember[];
  /** True when the store doesn't want notices of new messages. */
  isSilent?: boolean;
}

/** Reads the change from an operation. Returns undefined when it has none, which is the case once it was sent. */
export function readChatChange({ payload }: Pick<OutboxOperation, "payload">): ChatChange | undefined {
  const { personId, threads, members = [], isSilent = false } = payload as unknown as Partial<ChatChange>;
  return personId && threads ? { personId, threads, members, isSilent } : undefined;
}
