import { toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { countParts } from "../../core/rules/rounding";
import { asArray } from "../../core/rules/text";
import { parseIsoDateAtNoon, toIsoDateText } from "../../ui/controls/calendarDates";

const DAY_MS = 86_400_000;

/**
 * Returns the day by the device's calendar as YYYY-MM-DD, or an empty text for an invalid date such as the 30th of
 * February.
 */
export function toLocalDateKey(value: unknown): string {
  const day = toIsoDateText(typeof value === "string" ? value.trim() : value);
  return toIsoDateText(parseIsoDateAtNoon(day)) === day ? day : "";
}

export function addLocalDays(value: unknown, days: number): string {
  const date = parseIsoDateAtNoon(toLocalDateKey(value));
  return date ? toIsoDateText(new Date(date.getFullYear(), date.getMonth(), date.getDate() + days, 12)) : "";
}

/** Keeps the day of the month, or takes the last one: a month after the 31st of January is the end of February. */
export function addLocalMonths(value: unknown, months: number): string {
  const date = parseIsoDateAtNoon(toLocalDateKey(value));
  if (!date) return "";
  const [year, month] = [date.getFullYear(), date.getMonth() + months];
  const lastDayOfMonth = new Date(year, month + 1, 0).getDate();
  return toIsoDateText(new Date(year, month, Math.min(date.getDate(), lastDayOfMonth), 12));
}

/** Positive when the second date is later. Undefined when one of them is invalid. */
export function getCalendarDaysBetween(from: unknown, to: unknown): number | undefined {
  const days = (Date.parse(toLocalDateKey(to)) - Date.parse(toLocalDateKey(from))) / DAY_MS;
  return Number.isNaN(days) ? undefined : days;
}

/** The fields that these rules read of a credit with instalments. */
export interface ScheduledLayaway {
  /** The due dates, in any order. */
  reminderDates?: unknown;
  installmentValue?: unknown;
  payments?: unknown;
}

export const listReminderDates = ({ reminderDates }: ScheduledLayaway): string[] =>
  asArray(reminderDates).map(toLocalDateKey).filter(Boolean).sort();

/** The number of instalments that are paid. Payments that don't cover an instalment don't count. */
export function getLayawayPaidInstallmentCount({ installmentValue, payments }: ScheduledLayaway): number {
  const value = toAmount(installmentValue);
  const paid = asArray(payments)
    .map(toFields)
    .filter(({ type }) => type === "installment")
    .reduce((sum, { amount }) => sum + toAmount(amount), 0);
  return value > 0 ? Math.floor(countParts(paid, value)) : 0;
}

/** The due date of the first unpaid instalment as YYYY-MM-DD; empty when no day was agreed on. */
export function getLayawayNextDueDate(layaway: ScheduledLayaway): string {
  const dates = listReminderDates(layaway);
  return dates[getLayawayPaidInstallmentCount(layaway)] ?? dates.at(-1) ?? "";
}
