export const FINANCE_PERIOD_KINDS = ["day", "week", "month", "year"] as const;

export type FinancePeriodKind = (typeof FINANCE_PERIOD_KINDS)[number];

/** A day, week, month or year of the calendar: the running one at offset 0, the one before at -1. */
export interface FinancePeriod {
  kind: FinancePeriodKind;
  offset: number;
}

/** On the device's own calendar; the end isn't part of it. */
export interface FinancePeriodRange {
  start: Date;
  end: Date;
}

export function getFinancePeriodRange({ kind, offset }: FinancePeriod, today = new Date()): FinancePeriodRange {
  const [year, month, day] = [today.getFullYear(), today.getMonth(), today.getDate()];
  if (kind === "day")
    return { start: new Date(year, month, day + offset), end: new Date(year, month, day + offset + 1) };
  if (kind === "week") {
    const monday = day - ((today.getDay() + 6) % 7) + offset * 7;
    return { start: new Date(year, month, monday), end: new Date(year, month, monday + 7) };
  }
  if (kind === "year") return { start: new Date(year + offset, 0, 1), end: new Date(year + offset + 1, 0, 1) };
  return { start: new Date(year, month + offset, 1), end: new Date(year, month + offset + 1, 1) };
}

export function isInFinancePeriod(date: Date, { start, end }: FinancePeriodRange): boolean {
  return date >= start && date < end;
}
