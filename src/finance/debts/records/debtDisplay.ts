import { formatMoney } from "../../../core/rules/money";
import { hashReminderId } from "../../../sales/customOrders/dueReminders";
import { toIsoDateText } from "../../../ui/controls/calendarDates";

/** As a date field holds it. */
export const toDateInputValue = (date: unknown = new Date()): string => toIsoDateText(date);

/** Long amounts shrink, so that they stay on one line. */
export function amountTextSizeClass(amount: unknown, defaultSize: string): string {
  const length = formatMoney(amount).replace(/\s/g, "").length;
  if (length >= 18) return "text-body";
  if (length >= 15) return "text-input";
  return length >= 12 ? "text-title" : defaultSize;
}

/** The same for the same parts: by it a reminder is found again. */
export function debtReminderNotificationId(...parts: (string | number)[]): number {
  return hashReminderId(parts.join(":") || `debt-reminder-${Date.now()}`);
}
