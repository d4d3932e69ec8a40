import { supportParticipant } from "../hosts/supportChat";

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
