import { supportParticipant } from "../hosts/supportChat";
import type { ChatThread } from "../records/chatThread";

interface Reader {
  userId: string;
  /** A store talks with Quorvi's support. */
  isSupport: boolean;
}

/** Whether a message stands on the reader's own side. Before support all people of a store are one. */
export function isOwnSide(senderId: string, { userId, isSupport }: Reader): boolean {
  if (!isSupport) return senderId === userId;
  return (senderId === supportParticipant.id) === (userId === supportParticipant.id);
}

/**
 * Whether a name stands over what others say: in a group, and for support. A cashier can write there too, and nobody there should
 * take them for the owner.
 */
export const showsAuthors = (type: ChatThread["type"], { userId, isSupport }: Reader): boolean =>
  type === "group" || (isSupport && userId === supportParticipant.id);
