import { createDateStyle } from "../../core/rules/dateTexts";

const TREND_PERIODS = Object.freeze({ DAY: "day", MONTH: "month", YEAR: "year", ALL: "all" } as const);

export type TrendPeriod = (typeof TREND_PERIODS)[keyof typeof TREND_PERIODS];

export const trendPeriodOptions: readonly { value: TrendPeriod; label: string }[] = [
  { value: "day", label: "Dia" },
  { value: "month", label: "Mes" },
  { value: "year", label: "Año" },
  { value: "all", label: "Siempre" },
];

export interface TrendRange {
  start: Date;
  /** The first moment after the period. */
  end: Date;
}

/** Returns the range of a period on the device's calendar. The whole history has none. */
export function getTrendPeriodRange(period: TrendPeriod, anchorDate = new Date()): TrendRange | undefined {
  if (period === "all") return undefined;
  return { start: getPeriodStart(period, anchorDate), end: shiftTrendAnchor(period, anchorDate, 1) };
}

function getPeriodStart(period: TrendPeriod, date: Date, steps = 0): Date {
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  if (period === "year") return new Date(year + steps, 0, 1);
  if (period === "month") return new Date(year, month + steps, 1);
  return new Date(year, month, period === "day" ? day + steps : day);
}

/** Leads to the next period, or to the previous one if the direction is negative. */
export function shiftTrendAnchor(period: TrendPeriod, anchorDate: Date, direction: number): Date {
  return getPeriodStart(period, anchorDate, direction < 0 ? -1 : 1);
}

/** Returns whether this is the current period. Nothing has been sold yet in later ones. */
export function isCurrentTrendPeriod(period: TrendPeriod, anchorDate: Date, now = new Date()): boolean {
  return period === "all" || getPeriodStart(period, anchorDate) >= getPeriodStart(period, now);
}

const labelStyles = {
  month: createDateStyle({ month: "long", year: "numeric" }),
  day: createDateStyle({ weekday: "long", day: "numeric", month: "long", year: "numeric" }),
};

export function formatTrendPeriodLabel(period: TrendPeriod, anchorDate: Date): string {
  if (period === "all") return "Todo el historial";
  return period === "year" ? String(anchorDate.getFullYear()) : labelStyles[period].format(anchorDate);
}

interface AveragedPeriod {
  period: TrendPeriod;
  anchorDate: Date;
  now: Date;
  /** The time in milliseconds. Missing if nothing has been sold so far. */
  firstSaleTime: number | undefined;
}

/**
 * Returns over how many months a period's sales are averaged. Of the current year, only the months that have begun
 * count.
 */
export function countTrendAverageMonths({ period, anchorDate, now, firstSaleTime }: AveragedPeriod): number {
  if (period === "year") return anchorDate.getFullYear() === now.getFullYear() ? now.getMonth() + 1 : 12;
  if (period !== "all" || firstSaleTime === undefined) return 1;
  const first = new Date(firstSaleTime);
  return Math.max(1, (now.getFullYear() - first.getFullYear()) * 12 + now.getMonth() - first.getMonth() + 1);
}
