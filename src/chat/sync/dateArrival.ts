import { DAY_MS } from "../keptDays";
import { toChatTime } from "../records/chatMessage";
import type { ChatChange } from "./chatChange";

/**
 * Returns the time for the new version of a chat. It is always later than the last one, whatever the clocks say,
 * because devices use it to tell which changes a version contains.
 */
export function getTimeAfter(last: string, now: string): string {
  const next = Date.parse(last) + 1;
  // Everybody in the store can write the last time, also one after which there is no other.
  return next > Date.parse(now) && next < END_OF_TIME_MS ? new Date(next).toISOString() : now;
}

/** Later times begin with a sign, and are no longer ordered as texts. */
const END_OF_TIME_MS = Date.UTC(10_000, 0);

interface Arrival {
  /** The current time by the cloud's clock. */
  now: string;
  retentionDays: number;
}

/**
 * Returns the time that a message gets when it reaches the cloud. The clock of an offline phone can be wrong by years,
 * and some phones are offline for weeks. Such a message would be deleted at once as too old, or stand below all later
 * ones, so it gets the current time.
 */
function dateArrival(writtenAt: string, { now, retentionDays }: Arrival): string {
  const ageMs = Date.parse(now) - toChatTime(writtenAt);
  return ageMs >= 0 && ageMs < retentionDays * DAY_MS ? writtenAt : now;
}

/** Corrects the times in a person's change when it reaches the cloud. */
export const dateChange = (change: ChatChange, arrival: Arrival): ChatChange => ({
  ...change,
  threads: change.threads.map((thread) => ({
    ...thread,
    ...(thread.updatedAt && { updatedAt: dateArrival(thread.updatedAt, arrival) }),
    sent: thread.sent.map((message) => ({ ...message, createdAt: dateArrival(message.createdAt, arrival) })),
  })),
});
