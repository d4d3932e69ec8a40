import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { ChatMember } from "../hosts/internalChat";
import type { ThreadChange } from "../hosts/threadChanges";

/** Which of a store's two chats. Each lies in one document, which has the store's id. */
export type ChatKind = "internal_chat" | "support_chat";

export const chatCollections = {
  internal_chat: "internal_chats",
  support_chat: "support_chats",
} as const satisfies Record<ChatKind, string>;

/** What one person did in a chat, as the device keeps it for the cloud. */
export interface ChatChange {
  personId: string;
  threads: ThreadChange[];
  /** Who was in the store then. */
  members: ChatMember[];
  /** The store doesn't want notices of new messages. */
  isSilent?: boolean;
}

/** Undefined for what carries none, or no more than its name once it was sent. */
export function readChatChange({ payload }: Pick<OutboxOperation, "payload">): ChatChange | undefined {
  const { personId, threads, members = [], isSilent = false } = payload as unknown as Partial<ChatChange>;
  return personId && threads ? { personId, threads, members, isSilent } : undefined;
}
