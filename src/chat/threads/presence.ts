import type { ChatUser } from "../chatParticipant";
import { toChatTime } from "../records/chatMessage";

const ACTIVE_MS = 5 * 60_000;

/** Whether somebody is there, by what their profile says; the chat itself never notes it. */
export function describePresence(
  { status, lastSeenAt, updatedAt, createdAt }: ChatUser,
  /** When the present minute began. */
  minute: number,
): string {
  if (status) return status;
  const lastSeen = toChatTime(lastSeenAt || updatedAt || createdAt);
  if (minute - lastSeen <= ACTIVE_MS) return "Activo";
  return getUniversalDay(lastSeen) === getUniversalDay(minute) ? "Ausente" : "Desconectado";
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
