import { toFields } from "../../core/rules/cloudValues";
import { listStoredKeys, removeStored } from "../../core/runtime/deviceStorage";

/** The key under which the device notes that somebody was reminded of promised work. */
export function getReminderKey(mark: string, storeId: string, reminder: object): string {
  const { orderId, dueDate, offsetDays } = toFields(reminder);
  return `${mark}${storeId}:${orderId}:${dueDate}:${offsetDays}`;
}

/** Removes marks of past reminders, which would fill up the storage in time. */
export function forgetPastReminders(mark: string, today: string): void {
  for (const key of listStoredKeys()) {
    const [, dueDate = today] = key.startsWith(mark) ? (/:(\d{4}-\d{2}-\d{2}):\d$/.exec(key) ?? []) : [];
    if (dueDate < today) removeStored(key);
  }
}
