import { toFields } from "../core/rules/cloudValues";
import { toAmount } from "../core/rules/recordAmounts";
import { asArray } from "../core/rules/text";
import { toIsoDateText } from "../ui/controls/calendarDates";
import { type EditedLayaway, isLayawayCanceledStatus, isLayawayPaid } from "./layawayEdits";

interface ScheduledLayaway extends EditedLayaway {
  /** The days on which a part is to be paid. */
  reminderDates?: unknown;
  installmentValue?: unknown;
  payments?: unknown;
}

/** The day of the first instalment that isn't paid, as YYYY-MM-DD; empty where no day was agreed on. */
export function getLayawayNextDueDate({ reminderDates, installmentValue, payments }: ScheduledLayaway): string {
  const dates = asArray(reminderDates).map(toIsoDateText).filter(Boolean).sort();
  const paid = asArray(payments)
    .map(toFields)
    .filter(({ type }) => type === "installment")
    .reduce((sum, { amount }) => sum + toAmount(amount), 0);
  const value = toAmount(installmentValue);
  const paidCount = value > 0 ? Math.floor(paid / value) : 0;
  return dates[paidCount] ?? dates.at(-1) ?? "";
}

/** Somebody owes a part of it today, or since before. */
export function isLayawayDue(layaway: ScheduledLayaway, today: string): boolean {
  if (isLayawayCanceledStatus(layaway.status) || isLayawayPaid(layaway)) return false;
  const dueDate = getLayawayNextDueDate(layaway);
  return dueDate !== "" && dueDate <= today;
}
