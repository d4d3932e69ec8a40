import type { ChatUser } from "../chatParticipant";
import { getMessageTime, toChatTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

const ACTIVE_MS = 5 * 60_000;

/** Tells whether somebody is online, by their profile and by when they last wrote. */
export function describePresence(
  { status, lastSeenAt, updatedAt, createdAt }: ChatUser,
  /** The time when the current minute began. */
  minute: number,
  wroteAt = 0,
): string {
  if (status) return status;
  const lastSeen = Math.max(wroteAt, toChatTime(lastSeenAt || updatedAt || createdAt));
  if (minute - lastSeen <= ACTIVE_MS) return "Activo";
  return getUniversalDay(lastSeen) === getUniversalDay(minute) ? "Ausente" : "Desconectado";
}

/** The number of messages that are considered in each conversation. Older ones tell nothing about who is online now. */
const RECENT_COUNT = 50;

/**
 * Returns when each person last wrote, by their id. This is needed because profiles record only a few times a day that
 * somebody is online.
 */
export function findLastWriting(threads: readonly ChatThread[]): ReadonlyMap<string, number> {
  const times = new Map<string, number>();
  for (const message of threads.flatMap(({ messages }) => messages.slice(-RECENT_COUNT))) {
    times.set(message.senderId, Math.max(times.get(message.senderId) ?? 0, getMessageTime(message)));
  }
  return times;
}

/**
 * Returns the day in universal time, which is the same for people in different countries. In Colombia it changes at
 * 19:00.
 */
const getUniversalDay = (time: number): string => new Date(time).toISOString().slice(0, 10);

const presenceTones: Record<string, "good" | "warn"> = {
  Activo: "good",
  "En linea": "good",
  Ausente: "warn",
  Ocupado: "warn",
};

/** Returns the colour of the presence: green, yellow, or grey for everything else. */
export const getPresenceTone = (presence: string): "good" | "warn" | "muted" => presenceTones[presence] ?? "muted";
