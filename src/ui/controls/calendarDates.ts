import { createDateStyle } from "../../core/rules/dateTexts";
import { toText } from "../../core/rules/text";

/** Calendar days as texts ("2026-03-05"), without times: a time zone must never move a due date to the day before. */
const ISO_DATE = /^\d{4}-\d{2}-\d{2}$/;

export function toIsoDateText(value: unknown): string {
  const text = toText(value);
  if (!text || ISO_DATE.test(text)) return text;
  const date = new Date(value instanceof Date || typeof value === "number" ? value : text);
  if (Number.isNaN(date.getTime())) return "";
  const pad = (part: number, length = 2) => String(part).padStart(length, "0");
  return `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;
}

/** The day at noon, so that no time zone turns it into a neighbouring one. */
export function parseIsoDateAtNoon(value: unknown): Date | null {
  const text = toIsoDateText(value);
  const date = new Date(`${text}T12:00:00`);
  return text && !Number.isNaN(date.getTime()) ? date : null;
}

const fieldStyle = createDateStyle({ day: "2-digit", month: "short", year: "numeric" });

export function formatDateFieldLabel(value: unknown): string {
  const date = parseIsoDateAtNoon(value);
  return date ? fieldStyle.format(date) : "";
}

/** Six weeks from the Monday on or before the month's first day. */
export function buildMonthGrid(month: Date): Date[] {
  const first = new Date(month.getFullYear(), month.getMonth(), 1, 12);
  const daysSinceMonday = (first.getDay() + 6) % 7;
  return Array.from(
    { length: 42 },
    (_, day) => new Date(first.getFullYear(), first.getMonth(), 1 - daysSinceMonday + day, 12),
  );
}

interface YearRange {
  minYear: number;
  maxYear: number;
}

export function clampYear(value: unknown, { minYear, maxYear }: YearRange): number {
  const year = Math.round(Number(value));
  return Math.min(maxYear, Math.max(minYear, Number.isNaN(year) ? new Date().getFullYear() : year));
}

/** The years that the calendar offers: up to its bounds, else far enough for a birthday and a long loan. */
export function getYearRange(shownYear: number, min: unknown, max: unknown): YearRange {
  const thisYear = new Date().getFullYear();
  return {
    minYear: parseIsoDateAtNoon(min)?.getFullYear() ?? Math.min(1900, thisYear - 80, shownYear - 80),
    maxYear: parseIsoDateAtNoon(max)?.getFullYear() ?? Math.max(2100, thisYear + 80, shownYear + 80),
  };
}
