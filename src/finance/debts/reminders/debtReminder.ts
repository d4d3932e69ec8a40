import { toValidDate } from "../../../core/rules/text";
import { debtReminderNotificationId } from "../records/debtDisplay";
import type { FinanceDebtRecord } from "../records/debtRecord";

/** A date on which part of a debt has to be paid. */
export interface DebtDue {
  /** The number of the installment. */
  index: number | "free";
  dueDate: string;
}

/** How many days in advance a reminder can come. */
export const REMINDER_DAYS = [2, 1, 0] as const;

const HOUR = 8;

export function buildDebtReminder(
  { id, storeId }: Pick<FinanceDebtRecord, "id" | "storeId">,
  { index, dueDate }: DebtDue,
  days: number,
): { id: number; at: Date } {
  const at = new Date(toValidDate(dueDate));
  at.setDate(at.getDate() - days);
  at.setHours(HOUR, 0, 0, 0);
  return { id: debtReminderNotificationId(storeId, id, index, days, at.toISOString().slice(0, 10)), at };
}
