import { firstText, toText } from "../../core/rules/text";
import { parseIsoDateAtNoon, toIsoDateText } from "../../ui/controls/calendarDates";
import { readDueDate } from "../records/orderAgreement";
import { isOpenCustomOrder } from "./customOrderState";
import type { CustomOrderStatus } from "./customOrderStatuses";

/** When somebody should be reminded of an order that is promised for a day: the day before, and on the day. */
export interface CustomOrderReminderPlan {
  /** The same for the same order and day, so that a reminder that is already set is recognised. */
  id: number;
  orderId: string;
  /** YYYY-MM-DD, as the day of the reminder. */
  dueDate: string;
  offsetDays: 0 | 1;
  reminderDateKey: string;
  at: Date;
  /** True if the reminder's hour has passed, and the person has only come now. */
  catchUp: boolean;
  title: string;
  body: string;
}

interface PromisedOrders {
  orders: readonly { id: string; status?: unknown; orderNumber?: unknown; customOrder?: unknown }[];
  /** The store's steps in the making. */
  currentConfiguration: readonly CustomOrderStatus[];
  storeId: string;
  now?: Date;
}

const OFFSETS = [1, 0] as const;
const REMINDER_HOUR = 9;
const CATCH_UP_MS = 10_000;

export function buildCustomOrderDueReminderPlans({
  orders,
  currentConfiguration,
  storeId,
  now = new Date(),
}: PromisedOrders): CustomOrderReminderPlan[] {
  const today = toIsoDateText(now);
  const open = orders.filter((order) => isOpenCustomOrder(order, currentConfiguration));
  const plans = open.flatMap(({ id, orderNumber, customOrder }) => {
    const dueDate = readDueDate({ customOrder });
    const due = parseIsoDateAtNoon(dueDate);
    const orderId = firstText(id, orderNumber);
    if (!due || !orderId) return [];
    const label = firstText(orderNumber, id);
    return OFFSETS.flatMap((offsetDays): CustomOrderReminderPlan[] => {
      const hour = new Date(due.getFullYear(), due.getMonth(), due.getDate() - offsetDays, REMINDER_HOUR);
      const reminderDateKey = toIsoDateText(hour);
      if (reminderDateKey < today) return [];
      const catchUp = hour <= now;
      const at = catchUp ? new Date(now.getTime() + CATCH_UP_MS) : hour;
      const [title, when] = offsetDays ? ["Encargo por vencer", "manana"] : ["Encargo vence hoy", "hoy"];
      const body = `El encargo ${label} vence ${when}. Revisa su estado.`;
      const reminderId = hashReminderId("custom-order-due", storeId, orderId, offsetDays);
      return [{ id: reminderId, orderId, dueDate, offsetDays, reminderDateKey, at, catchUp, title, body }];
    });
  });
  return plans.sort((one, other) => one.at.getTime() - other.at.getTime() || one.id - other.id);
}

const MOST_NOTIFICATION_ID = 2_147_483_647;

/**
 * A number for a reminder, as phones want it. They remember those that are set, so this calculation must never change.
 */
export function hashReminderId(...parts: (string | number)[]): number {
  const text = parts.map((part) => toText(part).trim()).join(":");
  let hash = 0;
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0;
  return Math.max(1, Math.abs(hash) % MOST_NOTIFICATION_ID);
}
