import { createDateStyle, toLocalMinute } from "../../core/rules/dateTexts";

/** Returns the day by the device's calendar, such as "2026-03-05". Returns an empty text for an invalid time. */
export const toChatDateKey = (time: string | number): string =>
  Number.isNaN(new Date(time).getTime()) ? "" : toLocalMinute(time).slice(0, 10);

const dayStyle = createDateStyle({});

/** Returns the text that is shown above the first message of a day. */
export function formatChatDateSeparator(time: string, now = new Date()): string {
  const day = toChatDateKey(time);
  if (!day) return "";
  if (day === toChatDateKey(now.getTime())) return "Hoy";
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  return day === toChatDateKey(yesterday.getTime()) ? "Ayer" : dayStyle.format(new Date(time));
}
