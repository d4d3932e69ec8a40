import { DAY_MS } from "../keptDays";
import { toChatTime } from "../records/chatMessage";
import type { ChatChange } from "./chatChange";

interface Arrival {
  /** By the cloud's clock. */
  now: string;
  retentionDays: number;
}

/**
 * When something counts as written that gets to the cloud only now. A phone's calendar can be years off until a network sets it
 * right, and some are without one for weeks: such a message would be too old at once, or stand below all that follow it.
 */
function dateArrival(writtenAt: string, { now, retentionDays }: Arrival): string {
  const ageMs = Date.parse(now) - toChatTime(writtenAt);
  return ageMs >= 0 && ageMs < retentionDays * DAY_MS ? writtenAt : now;
}

/** What a person did, as it gets to the cloud. */
export const dateChange = (change: ChatChange, arrival: Arrival): ChatChange => ({
  ...change,
  threads: change.threads.map((thread) => ({
    ...thread,
    ...(thread.updatedAt && { updatedAt: dateArrival(thread.updatedAt, arrival) }),
    sent: thread.sent.map((message) => ({ ...message, createdAt: dateArrival(message.createdAt, arrival) })),
  })),
});
