import { formatMoney } from "../../../core/rules/money";
import { hashReminderId } from "../../../sales/customOrders/dueReminders";
import { toIsoDateText } from "../../../ui/controls/calendarDates";

/** Formats a date for a date field. */
export const toDateInputValue = (date: unknown = new Date()): string => toIsoDateText(date);

/** Gives long amounts smaller letters, so that they stay on one line. */
export function amountTextSizeClass(amount: unknown, defaultSize: string): string {
  const length = formatMoney(amount).replace(/\s/g, "").length;
  if (length >= 18) return "text-body";
  if (length >= 15) return "text-input";
  return length >= 12 ? "text-title" : defaultSize;
}

/** Equal parts give an equal number, so that the reminder can be found and cancelled later. */
export function debtReminderNotificationId(...parts: (string | number)[]): number {
  return hashReminderId(parts.join(":") || `debt-reminder-${Date.now()}`);
}
