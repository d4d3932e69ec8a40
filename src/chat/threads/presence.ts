import type { ChatUser } from "../chatParticipant";
import { getMessageTime, toChatTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

const ACTIVE_MS = 5 * 60_000;

/** Whether somebody is there, by what their profile says and when they last wrote. */
export function describePresence(
  { status, lastSeenAt, updatedAt, createdAt }: ChatUser,
  /** When the present minute began. */
  minute: number,
  wroteAt = 0,
): string {
  if (status) return status;
  const lastSeen = Math.max(wroteAt, toChatTime(lastSeenAt || updatedAt || createdAt));
  if (minute - lastSeen <= ACTIVE_MS) return "Activo";
  return getUniversalDay(lastSeen) === getUniversalDay(minute) ? "Ausente" : "Desconectado";
}

/** Older messages tell nothing about who is there now. */
const RECENT_COUNT = 50;

/** When each person last wrote, by their id. Their profile notes a few times a day alone that they are there. */
export function findLastWriting(threads: readonly ChatThread[]): ReadonlyMap<string, number> {
  const times = new Map<string, number>();
  for (const message of threads.flatMap(({ messages }) => messages.slice(-RECENT_COUNT))) {
    times.set(message.senderId, Math.max(times.get(message.senderId) ?? 0, getMessageTime(message)));
  }
  return times;
}

/** The same day for people in different countries. In Colombia the next one begins at 19:00. */
const getUniversalDay = (time: number): string => new Date(time).toISOString().slice(0, 10);

const presenceTones: Record<string, "good" | "warn"> = {
  Activo: "good",
  "En linea": "good",
  Ausente: "warn",
  Ocupado: "warn",
};

/** Green, yellow, or grey for everything else. */
export const getPresenceTone = (presence: string): "good" | "warn" | "muted" => presenceTones[presence] ?? "muted";
