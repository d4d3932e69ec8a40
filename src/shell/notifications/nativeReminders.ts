import { useEffect, useMemo } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import {
  cancelNativeLocalNotifications,
  getPendingNativeLocalNotifications,
  scheduleNativeLocalNotification,
} from "../../core/native/notifications";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { buildLayawayReminderPlans, type LayawayReminderPlan } from "../../customers/credit/layawayReminders";
import { waitForIdlePage } from "../services/idlePage";
import { type StoredRecord, useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";

/** The Android shell reminds of store credit that is due, also while the application is closed. */
export function useNativeCreditReminders(): void {
  const { store, flags } = useOpenStore();
  const uid = useSession(({ authUser }) => authUser?.uid);
  const storeId = uid && isQuorviNativeAndroid() ? (store?.id ?? "") : "";
  const layaways = useCollections((collections) => getStoreRecords(collections.layaways, store?.id ?? ""));
  const { fiadosEnabled } = flags;
  const offsets = useMemo(() => (store && fiadosEnabled ? listReminderOffsets(store) : []), [store, fiadosEnabled]);
  useEffect(() => {
    // An empty list can also mean that the device hasn't read it yet.
    if (!storeId || layaways.length === 0) return;
    let isOver = false;
    waitForIdlePage({ limitMs: 5_000, fallbackMs: 500 })
      .then(() => syncNativeCreditReminders({ storeId, layaways, offsets }, () => isOver))
      .catch((error) => console.warn("The reminders of store credit could not be set:", error));
    return () => {
      isOver = true;
    };
  }, [storeId, layaways, offsets]);
}

/** How many days before, as the store has chosen. */
export function listReminderOffsets(store: object): number[] {
  const settings: Fields = toFields(store);
  if (settings.notificationFiadosEnabled === false) return [];
  return [
    ...(settings.notificationFiadosSameDay === false ? [] : [0]),
    ...(settings.notificationFiadosTwoDaysBefore === true ? [2] : []),
    ...(settings.notificationFiadosFiveDaysBefore === true ? [5] : []),
  ];
}

interface RemindedCredit {
  storeId: string;
  layaways: readonly StoredRecord[];
  offsets: readonly number[];
}

const REMINDER_TYPE = "fiado_due";

/** Sets what is missing and takes back what isn't true any more. Other stores' reminders stay. */
export async function syncNativeCreditReminders(credit: RemindedCredit, isOver: () => boolean): Promise<void> {
  const now = new Date();
  const plans = buildLayawayReminderPlans({ ...credit, now });
  // Today's were set before today, and may be still to come.
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1, 12);
  const wanted = [...plans, ...buildLayawayReminderPlans({ ...credit, now: yesterday })].map(({ id }) => id);
  const pending = (await getPendingNativeLocalNotifications())
    .filter(({ extra }) => {
      const { reminderType, storeId } = toFields(extra);
      return reminderType === REMINDER_TYPE && storeId === credit.storeId;
    })
    .map(({ id }) => id);
  if (isOver()) return;
  await cancelNativeLocalNotifications(pending.filter((id) => !wanted.includes(id)));
  for (const plan of plans.filter(({ id }) => !pending.includes(id))) {
    if (isOver()) return;
    const { scheduled } = await scheduleNativeLocalNotification(describeReminder(plan, credit.storeId));
    // Who doesn't allow one allows none: the next change tries again.
    if (!scheduled) return;
  }
}

function describeReminder(
  { id, title, body, at, layawayId, dueDate, offsetDays }: LayawayReminderPlan,
  storeId: string,
) {
  return {
    ...{ id, title, body, at },
    channelId: "quorvi-fiado-reminders",
    channelName: "Recordatorios de fiados",
    channelDescription: "Avisos locales de fiados por cobrar en Quorvi",
    data: {
      ...{ url: "/?open=fiados", open: "fiados", type: "layaway", reminderType: REMINDER_TYPE },
      ...{ storeId, layawayId, dueDate, offsetDays },
    },
  };
}
