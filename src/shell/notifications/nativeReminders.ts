import type { SyncedCollection } from "../../core/backend/collectionSettings";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import {
  cancelNativeLocalNotifications,
  getPendingNativeLocalNotifications,
  type NotificationChannel,
  scheduleNativeLocalNotification,
} from "../../core/native/notifications";
import { toFields } from "../../core/rules/cloudValues";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { useShownList } from "../loading/wholeLists";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";

/** A reminder that the Android shell gives, even while the application is closed. */
export interface NativeReminder {
  id: number;
  title: string;
  body: string;
  at: Date;
  /** Comes back with a tap, and with the list of what is pending. */
  data: { dueDate: string; offsetDays: number; [field: string]: unknown };
}

/** All reminders of one kind that a store wants. */
export interface ReminderFamily {
  storeId: string;
  /** The type by which the family's reminders are found among all pending ones. */
  reminderType: string;
  channel: NotificationChannel;
  reminders: readonly NativeReminder[];
  /** Reminders that may stay pending, but are no longer to be set: today's, which were set earlier. */
  earlierReminders?: readonly NativeReminder[];
  onScheduled?: (reminder: NativeReminder, at: string) => void;
  /** Called for a reminder that was taken back before anybody saw it. */
  onCancelled?: (data: object) => void;
}

/** Sets what is missing and takes back what isn't true any more. Other stores' reminders stay. */
export async function syncNativeReminders(family: ReminderFamily, isOver: () => boolean): Promise<void> {
  const { storeId, reminderType, channel, reminders, earlierReminders = [], onScheduled, onCancelled } = family;
  const pending = (await getPendingNativeLocalNotifications())
    .map(({ id, extra }) => ({ id, data: toFields(extra) }))
    .filter(({ data }) => data.reminderType === reminderType && data.storeId === storeId);
  if (isOver()) return;
  const wanted = new Set([...reminders, ...earlierReminders].map(getKey));
  const outdated = pending.filter((reminder) => !wanted.has(getKey(reminder)));
  await cancelNativeLocalNotifications(outdated.map(({ id }) => id));
  for (const { data } of outdated) onCancelled?.(data);

  const held = new Set(pending.map(getKey));
  for (const reminder of reminders.filter((each) => !held.has(getKey(each)))) {
    if (isOver()) return;
    const data = { ...reminder.data, reminderType, storeId };
    const answer = await scheduleNativeLocalNotification({ ...reminder, ...channel, data });
    // Without permission for one, none is allowed: the next change tries again.
    if (!answer.scheduled) return;
    onScheduled?.(reminder, answer.at);
  }
}

/** A promise that was put off keeps its number. */
const getKey = ({ id, data }: { id: number; data: { dueDate?: unknown } }) => `${id}:${data.dueDate}`;

/** The store whose reminders this device gives by itself; empty in a browser, and while nobody is there. */
export function useRemindedStoreId(): string {
  const { store } = useOpenStore();
  const uid = useSession(({ authUser }) => authUser?.uid);
  return uid && isQuorviNativeAndroid() ? (store?.id ?? "") : "";
}

/** Whether the list holds what its store has. An empty one can also mean that the device hasn't read it yet. */
export function useIsReminderListKnown(name: SyncedCollection, rows: readonly object[], storeId: string): boolean {
  const isEmpty = rows.length === 0;
  const completeness = useShownList(name, isEmpty ? storeId : "");
  return !isEmpty || completeness === "whole";
}

/** Sets the reminders when the page is idle. Returns what ends this before its next step. */
export function syncRemindersWhenIdle(describe: () => ReminderFamily): () => void {
  let isOver = false;
  waitForIdlePage({ limitMs: 5_000, fallbackMs: 500 })
    .then(() => (isOver ? undefined : syncNativeReminders(describe(), () => isOver)))
    .catch((error) => console.warn("The reminders of this phone could not be set:", error));
  return () => {
    isOver = true;
  };
}
