import { toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { parseIsoDateAtNoon, toIsoDateText } from "../../ui/controls/calendarDates";
import { isOpenCustomOrder } from "./customOrderState";
import type { CustomOrderStatus } from "./customOrderStatuses";

/** When somebody should be reminded of an order that is promised for a day: the day before, and on the day. */
export interface CustomOrderReminderPlan {
  orderId: string;
  /** YYYY-MM-DD, as the day of the reminder. */
  dueDate: string;
  offsetDays: 0 | 1;
  reminderDateKey: string;
  at: Date;
  title: string;
  body: string;
}

interface PromisedOrders {
  orders: readonly { id: string; status?: unknown; orderNumber?: unknown; customOrder?: unknown }[];
  /** The store's steps in the making. */
  currentConfiguration: readonly CustomOrderStatus[];
  now?: Date;
}

const OFFSETS = [1, 0] as const;
const REMINDER_HOUR = 9;
/** For a reminder whose hour has passed: the person has just come. */
const CATCH_UP_MS = 10_000;

export function buildCustomOrderDueReminderPlans({
  orders,
  currentConfiguration,
  now = new Date(),
}: PromisedOrders): CustomOrderReminderPlan[] {
  const today = toIsoDateText(now);
  const open = orders.filter((order) => isOpenCustomOrder(order, currentConfiguration));
  return open.flatMap(({ id: orderId, orderNumber, customOrder }) => {
    const due = parseIsoDateAtNoon(toText(toFields(customOrder).dueDate).slice(0, 10));
    if (!due) return [];
    const label = firstText(orderNumber, orderId);
    return OFFSETS.flatMap((offsetDays): CustomOrderReminderPlan[] => {
      const hour = new Date(due.getFullYear(), due.getMonth(), due.getDate() - offsetDays, REMINDER_HOUR);
      const reminderDateKey = toIsoDateText(hour);
      if (reminderDateKey < today) return [];
      const at = hour > now ? hour : new Date(now.getTime() + CATCH_UP_MS);
      const [title, when] = offsetDays ? ["Encargo por vencer", "manana"] : ["Encargo vence hoy", "hoy"];
      const body = `El encargo ${label} vence ${when}. Revisa su estado.`;
      return [{ orderId, dueDate: toIsoDateText(due), offsetDays, reminderDateKey, at, title, body }];
    });
  });
}
