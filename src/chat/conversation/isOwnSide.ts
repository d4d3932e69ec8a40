import { supportParticipant } from "../hosts/supportChat";
import type { ChatThread } from "../records/chatThread";

interface Reader {
  userId: string;
  /** True for a conversation between a store and Quorvi's support. */
  isSupport: boolean;
}

/**
 * Returns true when a message belongs on the reader's own side. In conversations with support, all people of a store
 * count as one.
 */
export function isOwnSide(senderId: string, { userId, isSupport }: Reader): boolean {
  if (!isSupport) return senderId === userId;
  return (senderId === supportParticipant.id) === (userId === supportParticipant.id);
}

/**
 * Returns true when others' messages should show their author. That is the case in groups, and for support, because a
 * cashier can write there too and must not be taken for the owner.
 */
export const showsAuthors = (type: ChatThread["type"], { userId, isSupport }: Reader): boolean =>
  type === "group" || (isSupport && userId === supportParticipant.id);
