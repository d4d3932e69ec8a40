import { toFields } from "../../core/rules/cloudValues";
import { listStoredKeys, removeStored } from "../../core/runtime/deviceStorage";

/** Where the device notes that somebody was reminded of promised work. */
export function getReminderKey(mark: string, storeId: string, reminder: object): string {
  const { orderId, dueDate, offsetDays } = toFields(reminder);
  return `${mark}${storeId}:${orderId}:${dueDate}:${offsetDays}`;
}

/** Each reminder leaves a mark: in time there would be no room for carts that wait to be charged. */
export function forgetPastReminders(mark: string, today: string): void {
  for (const key of listStoredKeys()) {
    const [, dueDate = today] = key.startsWith(mark) ? (/:(\d{4}-\d{2}-\d{2}):\d$/.exec(key) ?? []) : [];
    if (dueDate < today) removeStored(key);
  }
}
