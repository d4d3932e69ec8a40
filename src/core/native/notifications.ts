import type { LocalNotificationsPlugin } from "@capacitor/local-notifications";
import { callNativePlugin, isQuorviNativeAndroid, loadAndroidPluginModule, subscribeToPlugin } from "./nativeBridge";
import { NOTICE_ICON } from "./noticeLook";

/** Notices that this device shows to its own person, now or at a set time, also when the application is closed. */
export interface NotificationChannel {
  channelId: string;
  channelName: string;
  channelDescription: string;
}

interface ScheduledNotification extends Partial<NotificationChannel> {
  id?: number;
  title?: string;
  body?: string;
  at?: Date | string | number;
  /** Comes back unchanged with the list of pending notices and with a tap. */
  data?: object;
}

type SchedulingAnswer =
  | { scheduled: true; id: number; at: string }
  | { scheduled: false; reason: "unsupported-runtime" | "plugin-unavailable" | "permission-denied" | "invalid-date" };

const MAX_ID = 2 ** 31 - 1;

export function loadLocalNotifications() {
  return loadAndroidPluginModule("LocalNotifications", () => import("@capacitor/local-notifications"));
}

/** True when the shell took the notice. */
export async function showNativeLocalNotification(
  title: string,
  { body = "", data = {} }: { body?: string; data?: object } = {},
): Promise<boolean> {
  const plugin = await loadLocalNotifications();
  if (!plugin || !(await mayDisplay(plugin.LocalNotifications))) return false;
  const soon = new Date(Date.now() + 50);
  const notice = {
    id: createId(),
    title,
    body: body || "Aviso de Quorvi.",
    schedule: { at: soon },
    extra: data,
    ...NOTICE_ICON,
  };
  await plugin.LocalNotifications.schedule({ notifications: [notice] });
  return true;
}

export async function scheduleNativeLocalNotification({
  id,
  title = "",
  body = "",
  at = Date.now(),
  data = {},
  channelId = "quorvi-debt-reminders",
  channelName = "Recordatorios de deudas",
  channelDescription = "Recordatorios locales de pagos y cobros programados en Quorvi",
}: ScheduledNotification): Promise<SchedulingAnswer> {
  if (!isQuorviNativeAndroid()) return { scheduled: false, reason: "unsupported-runtime" };
  const plugin = await loadLocalNotifications();
  if (!plugin) return { scheduled: false, reason: "plugin-unavailable" };
  const { LocalNotifications } = plugin;
  if (!(await mayDisplay(LocalNotifications, { asks: true }))) return { scheduled: false, reason: "permission-denied" };
  const date = new Date(at);
  if (Number.isNaN(date.getTime())) return { scheduled: false, reason: "invalid-date" };

  await createNotificationChannel(LocalNotifications, { channelId, channelName, channelDescription });
  const notice = {
    id: createId(id),
    title: title || "Quorvi",
    body: body || "Tienes un recordatorio pendiente.",
    channelId,
    schedule: { at: date, allowWhileIdle: true },
    extra: data,
    ...NOTICE_ICON,
  };
  await LocalNotifications.schedule({ notifications: [notice] });
  return { scheduled: true, id: notice.id, at: date.toISOString() };
}

export async function cancelNativeLocalNotifications(
  ids: readonly unknown[],
): Promise<{ cancelled: boolean; count: number }> {
  const plugin = await loadLocalNotifications();
  if (!plugin) return { cancelled: false, count: 0 };
  const numbers = ids.map(Number).filter((id) => Number.isFinite(id) && id > 0);
  const notifications = [...new Set(numbers)].map((id) => ({ id }));
  if (!notifications.length) return { cancelled: true, count: 0 };
  const cancelled = { cancelled: true, count: notifications.length };
  const cancel = () => plugin.LocalNotifications.cancel({ notifications }).then(() => cancelled);
  return callNativePlugin(cancel, { cancelled: false, count: 0 });
}

export async function getPendingNativeLocalNotifications(): Promise<{ id: number; extra?: unknown }[]> {
  const plugin = await loadLocalNotifications();
  const pending = await plugin?.LocalNotifications.getPending().catch(() => undefined);
  return Array.isArray(pending?.notifications) ? pending.notifications : [];
}

export interface NotificationTap {
  actionId?: string;
  notification?: { id?: unknown; extra?: unknown; data?: unknown };
}

export async function subscribeNativeLocalNotificationActions({
  onAction,
}: {
  onAction: (tap: NotificationTap) => void;
}): Promise<() => void> {
  const plugin = await loadLocalNotifications();
  if (!plugin) return () => {};
  return subscribeToPlugin(() =>
    plugin.LocalNotifications.addListener("localNotificationActionPerformed", (tap) => onAction(tap)),
  );
}

/** A channel is made again before each use: the person may have reinstalled the application meanwhile. */
export async function createNotificationChannel(
  plugin: Pick<LocalNotificationsPlugin, "createChannel">,
  { channelId, channelName, channelDescription }: NotificationChannel,
): Promise<void> {
  const look = { importance: 4, visibility: 1, lights: true, vibration: true } as const;
  const channel = { id: channelId, name: channelName, description: channelDescription, ...look };
  await plugin.createChannel(channel).catch(() => {});
}

/**
 * Unknown counts as allowed: the system itself then decides. Only what a person has set up may ask them: out of nowhere, the
 * question is refused, and can't be put again.
 */
async function mayDisplay(plugin: LocalNotificationsPlugin, { asks = false } = {}): Promise<boolean> {
  const checked = await plugin.checkPermissions().catch(() => undefined);
  if (!asks || !isUndecided(checked?.display)) return checked === undefined || checked.display === "granted";
  openQuestion ??= plugin.requestPermissions().finally(() => {
    openQuestion = undefined;
  });
  const asked = await openQuestion.catch(() => checked);
  return asked?.display === "granted";
}

/** Android shows one at a time, and answers any other by itself, as if the person had said nothing. */
let openQuestion: ReturnType<LocalNotificationsPlugin["requestPermissions"]> | undefined;

/** "prompt", or "prompt-with-rationale" after a first refusal. */
export function isUndecided(state: string | undefined): boolean {
  return state?.startsWith("prompt") ?? false;
}

function createId(wanted?: number): number {
  const id = Number.isFinite(wanted) ? Number(wanted) : Date.now();
  return Math.max(1, Math.floor(id) % MAX_ID);
}
