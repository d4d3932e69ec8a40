/*
 * Works out which credit reminders the Android shell should hold for the open store, and has them
 * synced when the page is idle. The hook gathers layaways, orders and the chosen offsets;
 * describeCreditReminders drops cancelled credit and builds plans twice, as of now and as of
 * yesterday. The sync sets what is missing from the first list, leaves pending whatever is in
 * either, and cancels the rest of the family. So an empty list of offsets is how reminders are
 * switched off.
 */
import { useEffect, useMemo } from "react";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { findCancelledCredit } from "../../customers/credit/layawayLinks";
import { buildLayawayReminderPlans, type LayawayReminderPlan } from "../../customers/credit/layawayReminders";
import { type StoredRecord, useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { getStoreRecords } from "../state/storeRecords";
import {
  type NativeReminder,
  type ReminderFamily,
  syncRemindersWhenIdle,
  useIsReminderListKnown,
  useRemindedStoreId,
} from "./nativeReminders";

/** The Android shell reminds of store credit that is due, also while the application is closed. */
export function useNativeCreditReminders(): void {
  const { store, flags } = useOpenStore();
  const storeId = useRemindedStoreId();
  const layaways = useCollections((collections) => getStoreRecords(collections.layaways, store?.id ?? ""));
  const orders = useCollections((collections) => getStoreRecords(collections.orders, store?.id ?? ""));
  const { fiadosEnabled } = flags;
  // Memoised because listReminderOffsets builds a new array at each call, which as a dependency of
  // the effect would restart the sync at every render.
  const offsets = useMemo(() => (store && fiadosEnabled ? listReminderOffsets(store) : []), [store, fiadosEnabled]);
  const isKnown = useIsReminderListKnown("layaways", layaways, storeId);
  useEffect(() => {
    // Who wants no reminders has none, whatever the list holds.
    if (!storeId || (!isKnown && offsets.length > 0)) return;
    // The returned function is the effect's cleanup: a change of any dependency stops a sync that
    // is still under way before the next one starts.
    return syncRemindersWhenIdle(() => describeCreditReminders({ storeId, layaways, orders, offsets }));
  }, [storeId, layaways, orders, offsets, isKnown]);
}

/** How many days before the due date reminders come, as the store has chosen. */
export function listReminderOffsets(store: object): number[] {
  const settings: Fields = toFields(store);
  if (settings.notificationFiadosEnabled === false) return [];
  // The same day counts unless it is switched off, the other two just when set to true. A store
  // without settings gets [0]; one with notificationFiadosTwoDaysBefore set gets [0, 2].
  return [
    ...(settings.notificationFiadosSameDay === false ? [] : [0]),
    ...(settings.notificationFiadosTwoDaysBefore === true ? [2] : []),
    ...(settings.notificationFiadosFiveDaysBefore === true ? [5] : []),
  ];
}

interface RemindedCredit {
  storeId: string;
  layaways: readonly StoredRecord[];
  orders: readonly StoredRecord[];
  offsets: readonly number[];
}

export function describeCreditReminders({ orders, ...owed }: RemindedCredit): ReminderFamily {
  // Cancelled rows are looked up by the object itself, so the filter below must go over the same
  // rows, not copies of them.
  const cancelled = findCancelledCredit(owed.layaways, orders);
  const credit = { ...owed, layaways: owed.layaways.filter((layaway) => !cancelled.has(layaway)) };
  const now = new Date();
  // Noon of the day before, in local time. Date carries a day of 0 back into the previous month:
  // on 1 March 2026 this gives 28 February, 12:00.
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1, 12);
  return {
    storeId: credit.storeId,
    reminderType: "fiado_due",
    channel: {
      channelId: "quorvi-fiado-reminders",
      channelName: "Recordatorios de fiados",
      channelDescription: "Avisos locales de fiados por cobrar en Quorvi",
    },
    reminders: buildLayawayReminderPlans({ ...credit, now }).map(describeReminder),
    // Today's were set before today, and may be still to come.
    earlierReminders: buildLayawayReminderPlans({ ...credit, now: yesterday }).map(describeReminder),
  };
}

/**
 * What isn't taken out by name goes into data, including the dueDate by which the sync tells
 * reminders apart. The plan is spread last, so its fields would win over url, open and type.
 */
function describeReminder({ id, title, body, at, ...plan }: LayawayReminderPlan): NativeReminder {
  return { id, title, body, at, data: { url: "/?open=fiados", open: "fiados", type: "layaway", ...plan } };
}
