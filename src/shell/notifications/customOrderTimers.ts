import { useEffect } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { showSystemNotification } from "../../core/runtime/systemNotices";
import { readWebNotificationPermission } from "../../notifications/push/capabilities";
import type { CustomOrderStatus } from "../../sales/customOrders/customOrderStatuses";
import { buildCustomOrderDueReminderPlans, type CustomOrderReminderPlan } from "../../sales/customOrders/dueReminders";
import { useToday } from "../services/today";
import { type StoredRecord, useCollections } from "../state/collections";
import { useCustomOrderStatuses } from "../state/customOrderStatuses";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { getStoreOrders } from "../state/storeRecords";
import { forgetPastReminders, getReminderKey } from "./reminderMarks";

const SHOWN_KEY = "quorvi-custom-order-due-shown:";

/** Reminds of today's promises while a browser is open. The Android shell has reminders of its own, also when it is closed. */
export function useCustomOrderTimers(): void {
  const { store } = useOpenStore();
  const uid = useSession(({ authUser }) => authUser?.uid);
  const orders = useCollections((collections) => getStoreOrders(collections.orders, store?.id ?? ""));
  const isWanted = Boolean(uid && store) && store?.notificationCustomOrdersEnabled !== false;
  const storeId = isWanted && !isQuorviNativeAndroid() ? (store?.id ?? "") : "";
  const statuses = useCustomOrderStatuses();
  const today = useToday();
  useEffect(() => forgetPastReminders(SHOWN_KEY, today), [today]);
  useEffect(() => {
    if (storeId) return planWhenIdle(() => startTimers({ storeId, orders, statuses, today }));
  }, [storeId, orders, statuses, today]);
}

/**
 * Plans the reminders when the page is idle, since somebody who has just sold something shouldn't wait for a look
 * through all orders. Returns what ends the timers.
 */
function planWhenIdle(start: () => ReturnType<typeof setTimeout>[]): () => void {
  let isOver = false;
  let timers: ReturnType<typeof setTimeout>[] = [];
  void waitForIdlePage({ limitMs: 5_000, fallbackMs: 500 }).then(() => {
    if (!isOver) timers = start();
  });
  return () => {
    isOver = true;
    for (const timer of timers) clearTimeout(timer);
  };
}

interface PromisedWork {
  storeId: string;
  orders: readonly StoredRecord[];
  /** The store's steps in the making. */
  statuses: readonly CustomOrderStatus[];
  today: string;
}

function startTimers({ storeId, orders, statuses, today }: PromisedWork): ReturnType<typeof setTimeout>[] {
  const now = new Date();
  return buildCustomOrderDueReminderPlans({ orders, currentConfiguration: statuses, storeId, now })
    .filter((plan) => plan.reminderDateKey === today && !readStored(getReminderKey(SHOWN_KEY, storeId, plan)))
    .map((plan) => setTimeout(() => remind(storeId, plan), plan.at.getTime() - now.getTime()));
}

/**
 * Shows a reminder, unless another window did so first. If notices aren't allowed yet, today's next look tries again.
 */
function remind(storeId: string, plan: CustomOrderReminderPlan): void {
  const key = getReminderKey(SHOWN_KEY, storeId, plan);
  if (readStored(key) || readWebNotificationPermission() !== "granted") return;
  const { orderId, offsetDays, title, body } = plan;
  void showSystemNotification(`Quorvi: ${title}`, {
    body,
    tag: `quorvi-custom-order-due-${orderId}-${offsetDays}`,
    renotify: true,
    data: { url: "/?open=custom-orders", type: "custom-order", orderId },
  });
  writeStored(key, "1");
}
