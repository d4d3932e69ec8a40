import { toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { countParts } from "../../core/rules/rounding";
import { asArray } from "../../core/rules/text";
import { parseIsoDateAtNoon, toIsoDateText } from "../../ui/controls/calendarDates";

const DAY_MS = 86_400_000;

/** A day on the device's own calendar, as YYYY-MM-DD. Empty for what isn't one, such as the 30th of February. */
export function toLocalDateKey(value: unknown): string {
  const day = toIsoDateText(typeof value === "string" ? value.trim() : value);
  return toIsoDateText(parseIsoDateAtNoon(day)) === day ? day : "";
}

export function addLocalDays(value: unknown, days: number): string {
  const date = parseIsoDateAtNoon(toLocalDateKey(value));
  return date ? toIsoDateText(new Date(date.getFullYear(), date.getMonth(), date.getDate() + days, 12)) : "";
}

/** The same day of another month, or its last one: a month after the 31st of January is the end of February. */
export function addLocalMonths(value: unknown, months: number): string {
  const date = parseIsoDateAtNoon(toLocalDateKey(value));
  if (!date) return "";
  const [year, month] = [date.getFullYear(), date.getMonth() + months];
  const lastDayOfMonth = new Date(year, month + 1, 0).getDate();
  return toIsoDateText(new Date(year, month, Math.min(date.getDate(), lastDayOfMonth), 12));
}

/** Above 0 when the second is later; undefined when one of them is no day. */
export function getCalendarDaysBetween(from: unknown, to: unknown): number | undefined {
  const days = (Date.parse(toLocalDateKey(to)) - Date.parse(toLocalDateKey(from))) / DAY_MS;
  return Number.isNaN(days) ? undefined : days;
}

/** What these rules read of store credit that is paid back in parts. */
export interface ScheduledLayaway {
  /** The days on which a part is to be paid, in any order. */
  reminderDates?: unknown;
  installmentValue?: unknown;
  payments?: unknown;
}

export const listReminderDates = ({ reminderDates }: ScheduledLayaway): string[] =>
  asArray(reminderDates).map(toLocalDateKey).filter(Boolean).sort();

/** Money that was paid besides the instalments leaves their days as they were. */
export function getLayawayPaidInstallmentCount({ installmentValue, payments }: ScheduledLayaway): number {
  const value = toAmount(installmentValue);
  const paid = asArray(payments)
    .map(toFields)
    .filter(({ type }) => type === "installment")
    .reduce((sum, { amount }) => sum + toAmount(amount), 0);
  return value > 0 ? Math.floor(countParts(paid, value)) : 0;
}

/** The day of the first instalment that isn't paid, as YYYY-MM-DD; empty where no day was agreed on. */
export function getLayawayNextDueDate(layaway: ScheduledLayaway): string {
  const dates = listReminderDates(layaway);
  return dates[getLayawayPaidInstallmentCount(layaway)] ?? dates.at(-1) ?? "";
}
