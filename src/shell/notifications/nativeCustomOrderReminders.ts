/*
 * Works out which reminders of custom orders the Android shell should hold for the open store, and
 * has them synced when the page is idle. Besides the phone's own pending list it keeps marks in
 * device storage, written when a reminder is scheduled and removed when it is taken back. With
 * them describeCustomOrderReminders tells a late reminder still to be given from one given
 * already, which matters once the phone no longer lists it as pending.
 */
import { useEffect } from "react";
import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import type { CustomOrderStatus } from "../../sales/customOrders/customOrderStatuses";
import { buildCustomOrderDueReminderPlans } from "../../sales/customOrders/dueReminders";
import { useToday } from "../services/today";
import { type StoredRecord, useCollections } from "../state/collections";
import { useCustomOrderStatuses } from "../state/customOrderStatuses";
import { useOpenStore } from "../state/openStore";
import { getStoreOrders } from "../state/storeRecords";
import {
  type ReminderFamily,
  syncRemindersWhenIdle,
  useIsReminderListKnown,
  useRemindedStoreId,
} from "./nativeReminders";
import { forgetPastReminders, getReminderKey } from "./reminderMarks";

/** The Android shell reminds of promised work, also while the application is closed. */
export function useNativeCustomOrderReminders(): void {
  const { store } = useOpenStore();
  const storeId = useRemindedStoreId();
  const orders = useCollections((collections) => getStoreOrders(collections.orders, store?.id ?? ""));
  // A store that has not set this field gets reminders; just an explicit false turns them off.
  const isWanted = store?.notificationCustomOrdersEnabled !== false;
  const statuses = useCustomOrderStatuses();
  const today = useToday();
  useEffect(() => forgetPastReminders(MARK, today), [today]);
  const isKnown = useIsReminderListKnown("orders", orders, storeId);
  useEffect(() => {
    // Who wants no reminders has none, whatever the list holds.
    if (!storeId || (!isKnown && isWanted)) return;
    // When reminders are unwanted the sync still runs, with no orders, so that those already
    // pending are cancelled.
    return syncRemindersWhenIdle(() =>
      describeCustomOrderReminders({ storeId, orders: isWanted ? orders : [], statuses }),
    );
  }, [storeId, orders, isWanted, statuses, isKnown]);
}

/** The key for the note that the phone was told of a reminder. One whose hour has passed isn't given a second time. */
const MARK = "quorvi-custom-order-due-scheduled:";

interface RemindedWork {
  storeId: string;
  orders: readonly StoredRecord[];
  /** The store's steps in the making. */
  statuses: readonly CustomOrderStatus[];
}

export function describeCustomOrderReminders({ storeId, orders, statuses }: RemindedWork): ReminderFamily {
  const plans = buildCustomOrderDueReminderPlans({ orders, currentConfiguration: statuses, storeId });
  // A mark counts just for a catch-up reminder. One whose hour is still to come is set again if
  // the phone has lost it, even though its mark exists. Reading the later consts here works
  // because isGiven is first called after both are initialised.
  const isGiven = ({ catchUp, data }: (typeof reminders)[number]) => catchUp && readStored(getKey(data)) !== null;
  const getKey = (data: object) => getReminderKey(MARK, storeId, data);
  const reminders = plans.map(({ id, title, body, at, catchUp, orderId, dueDate, offsetDays }) => ({
    id,
    title,
    body,
    at,
    catchUp,
    data: { url: "/?open=custom-orders", open: "custom-orders", type: "custom-order", orderId, dueDate, offsetDays },
  }));
  return {
    storeId,
    reminderType: "custom_order_due",
    channel: {
      channelId: "quorvi-custom-order-reminders",
      channelName: "Recordatorios de encargos",
      channelDescription: "Avisos locales de encargos por vencer en Quorvi",
    },
    reminders: reminders.filter((reminder) => !isGiven(reminder)),
    // Reminders that are already on their way.
    earlierReminders: reminders.filter(isGiven),
    // Runs after the phone has accepted the reminder. One refused for lack of permission gets no
    // mark, so a later sync can still give it.
    onScheduled: ({ data }, at) => writeStored(getKey(data), at),
    // This data comes back from the phone's pending list with the fields it was scheduled with, so
    // it leads to the key that was written then. Without the removal, a reminder wanted again
    // later could pass for given.
    onCancelled: (data) => removeStored(getKey(data)),
  };
}
