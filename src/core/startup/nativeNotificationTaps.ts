import { isQuorviNativeAndroid } from "../native/nativeBridge";
import type { NotificationTap } from "../native/notifications";
import { type NotificationPayload, savePendingNotificationNavigation } from "./notificationIntent";

/** Raised on the window when a tap waits to be followed, with the saved intent. */
export const NOTIFICATION_NAVIGATION_PENDING_EVENT = "quorvi:notification-navigation-pending";
/** Raised on the window when the cloud reaches this device under a new token. */
export const NATIVE_PUSH_TOKEN_REFRESH_EVENT = "quorvi:native-push-token-refresh";

let subscription: Promise<() => void> | undefined;

/** Subscribes once for the page. The tap may be what started the application, so none may be missed. */
export function subscribeNativeNotificationIntents(): Promise<() => void> {
  if (!isQuorviNativeAndroid()) return Promise.resolve(() => {});
  subscription ??= subscribe();
  return subscription;
}

/** Browsers do without this code. Android keeps a tap until somebody listens. */
async function subscribe(): Promise<() => void> {
  const [{ subscribeNativeLocalNotificationActions }, { subscribeNativePushEvents }] = await Promise.all([
    import("../native/notifications"),
    import("../native/pushRegistration"),
  ]);
  const subscriptions = await Promise.allSettled([
    subscribeNativePushEvents({
      onAction: (tap) => keepTap(tap, tap.notification?.data),
      onRegistration: ({ value }) => announceToken(value),
    }),
    subscribeNativeLocalNotificationActions({
      onAction: (tap) => keepTap(tap, tap.notification?.extra ?? tap.notification?.data),
    }),
  ]);
  return () => {
    for (const result of subscriptions) if (result.status === "fulfilled") result.value();
  };
}

function keepTap({ actionId, notification }: NotificationTap, data: unknown = {}): void {
  queueNotificationNavigation({ notificationId: notification?.id || actionId, data });
}

/** The shell follows it: now, or as soon as it is there. */
export function queueNotificationNavigation(payload: NotificationPayload): void {
  const intent = savePendingNotificationNavigation(payload);
  if (intent) announce(NOTIFICATION_NAVIGATION_PENDING_EVENT, { intent });
}

function announceToken(value: string | undefined): void {
  const token = value?.trim();
  if (token) announce(NATIVE_PUSH_TOKEN_REFRESH_EVENT, { token });
}

function announce(event: string, detail: object): void {
  window.dispatchEvent(new CustomEvent(event, { detail }));
}
