/*
 * Turns a kind of period and an offset from today into a range of dates, and into the caption for
 * it. Both start from the same range, so the caption names the days that are really counted. The
 * dates are built from local calendar parts, and the Date constructor carries days and months that
 * fall outside their bounds into the neighbouring month or year.
 */
import { createDateStyle } from "../../core/rules/dateTexts";

export const FINANCE_PERIOD_KINDS = ["day", "week", "month", "year"] as const;

export type FinancePeriodKind = (typeof FINANCE_PERIOD_KINDS)[number];

/** A calendar day, week, month or year. Offset 0 is the current one, -1 the one before. */
export interface FinancePeriod {
  kind: FinancePeriodKind;
  offset: number;
}

/** By the device's clock. The end is exclusive. */
export interface FinancePeriodRange {
  start: Date;
  end: Date;
}

export function getFinancePeriodRange({ kind, offset }: FinancePeriod, today = new Date()): FinancePeriodRange {
  const [year, month, day] = [today.getFullYear(), today.getMonth(), today.getDate()];
  if (kind === "day")
    return { start: new Date(year, month, day + offset), end: new Date(year, month, day + offset + 1) };
  if (kind === "week") {
    // Counts back to Monday: Sunday is 0, and (0 + 6) % 7 gives 6, so the 8th leads to the 2nd.
    // With offset -1 the day becomes -5, which in March 2026 is 23 February.
    const monday = day - ((today.getDay() + 6) % 7) + offset * 7;
    return { start: new Date(year, month, monday), end: new Date(year, month, monday + 7) };
  }
  if (kind === "year") return { start: new Date(year + offset, 0, 1), end: new Date(year + offset + 1, 0, 1) };
  // Month 2 with offset -3 is -1, which the constructor reads as December of the year before.
  return { start: new Date(year, month + offset, 1), end: new Date(year, month + offset + 1, 1) };
}

export function isInFinancePeriod(date: Date, { start, end }: FinancePeriodRange): boolean {
  // Midnight at the end belongs to the next period, so neighbouring periods never count a sale
  // twice.
  return date >= start && date < end;
}

export const FINANCE_PERIOD_LABELS: Record<FinancePeriodKind, string> = {
  day: "Día",
  week: "Semana",
  month: "Mes",
  year: "Año",
};

export const FINANCE_PERIOD_OPTIONS = FINANCE_PERIOD_KINDS.map((value) => ({
  value,
  label: FINANCE_PERIOD_LABELS[value],
}));

const captionStyles = {
  day: createDateStyle({ weekday: "short", day: "numeric", month: "short", year: "numeric" }),
  weekStart: createDateStyle({ day: "numeric", month: "short" }),
  weekEnd: createDateStyle({ day: "numeric", month: "short", year: "numeric" }),
  month: createDateStyle({ month: "long", year: "numeric" }),
};

export function formatFinancePeriodCaption(period: FinancePeriod, today = new Date()): string {
  const { kind, offset } = period;
  const { start, end } = getFinancePeriodRange(period, today);
  if (kind === "day") return offset === 0 ? "Hoy" : captionStyles.day.format(start);
  if (kind === "year") return offset === 0 ? "Año en curso" : `Año ${start.getFullYear()}`;
  // The current month has no words of its own, unlike the other kinds.
  if (kind === "month") return captionStyles.month.format(start);
  // The end is exclusive, so the last day is one before it. Stepping back by calendar day rather
  // than by 24 hours stays right when the clocks change.
  const lastDay = new Date(end.getFullYear(), end.getMonth(), end.getDate() - 1);
  const days = `${captionStyles.weekStart.format(start)} - ${captionStyles.weekEnd.format(lastDay)}`;
  return offset === 0 ? `Semana actual · ${days}` : days;
}
