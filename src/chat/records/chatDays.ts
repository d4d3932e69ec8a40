import { createDateStyle, toLocalMinute } from "../../core/rules/dateTexts";

/** The day on the device's calendar: "2026-03-05". Empty for a time that can't be read. */
export const toChatDateKey = (time: string | number): string =>
  Number.isNaN(new Date(time).getTime()) ? "" : toLocalMinute(time).slice(0, 10);

const dayStyle = createDateStyle({});

/** What stands before the first message of a day. */
export function formatChatDateSeparator(time: string, now = new Date()): string {
  const day = toChatDateKey(time);
  if (!day) return "";
  if (day === toChatDateKey(now.getTime())) return "Hoy";
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return day === toChatDateKey(yesterday.getTime()) ? "Ayer" : dayStyle.format(new Date(time));
}
