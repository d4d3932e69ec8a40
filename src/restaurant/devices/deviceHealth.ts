import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { toFields } from "../../core/rules/cloudValues";
import { cutText, toText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { showSystemNotification } from "../../core/runtime/systemNotices";
import { type PushPermission, readWebNotificationPermission } from "../../notifications/push/capabilities";
import { readTrimmed } from "../kitchen/stations";

type DeviceEventStatus = "ok" | "failed";

/** What this device can do for the restaurant, and how its last ticket and its last notice went. */
export interface DeviceHealth {
  online: boolean;
  browserPrintAvailable: boolean;
  notificationPermission: PushPermission;
  lastPrintAt: string;
  lastPrintStatus: DeviceEventStatus | "unknown";
  lastNotifierAt: string;
  lastNotifierStatus: DeviceEventStatus | "unknown";
}

/** One record on the device, for all restaurants that work with it. */
const HEALTH_KEY = "quorvi-restaurant-device-health-v1";
const NOTICE_LIFETIME_MS = 12_000;

export function readDeviceHealth({ online = true } = {}): DeviceHealth {
  const stored = toFields(readStoredJson(HEALTH_KEY));
  return {
    online,
    // Android's shell has no dialog of the browser's, but one of its own.
    browserPrintAvailable: isQuorviNativeAndroid() || typeof globalThis.print === "function",
    notificationPermission: readWebNotificationPermission(),
    lastPrintAt: readTrimmed(stored.lastPrintAt, 50),
    lastPrintStatus: readStatus(stored.lastPrintStatus),
    lastNotifierAt: readTrimmed(stored.lastNotifierAt, 50),
    lastNotifierStatus: readStatus(stored.lastNotifierStatus),
  };
}

const readStatus = (status: unknown) => (status === "ok" || status === "failed" ? status : "unknown");

export function recordDeviceHealthEvent(kind: "print" | "notifier", status: DeviceEventStatus = "ok"): void {
  const now = new Date().toISOString();
  const event =
    kind === "print"
      ? { lastPrintAt: now, lastPrintStatus: status }
      : { lastNotifierAt: now, lastNotifierStatus: status };
  writeStored(HEALTH_KEY, JSON.stringify({ ...toFields(readStoredJson(HEALTH_KEY)), ...event }));
}

/** Asks for the permission. Call it only after a press: people who are asked out of nowhere refuse for good. */
export async function requestRestaurantNotificationPermission(): Promise<PushPermission> {
  const permission = readWebNotificationPermission();
  if (permission === "unsupported") return permission;
  // A browser that can't even ask has said no.
  const answer =
    permission === "default" ? await Notification.requestPermission().catch(() => "denied" as const) : permission;
  recordDeviceHealthEvent("notifier", answer === "granted" ? "ok" : "failed");
  return answer;
}

/**
 * Shows the staff a notice outside the page, if they have allowed it. Returns whether one was shown. A newer one
 * replaces it.
 */
export async function notifyRestaurantOperations({
  title = "Novedad en restaurante",
  body = "",
} = {}): Promise<boolean> {
  const isShown = await showSystemNotification(cutText(toText(title), 80), {
    body: cutText(toText(body), 160),
    tag: "quorvi-restaurant-operations",
    renotify: true,
    closesAfterMs: NOTICE_LIFETIME_MS,
  });
  // Without permission, no notice was tried and none has failed.
  const wasTried = isShown || readWebNotificationPermission() === "granted";
  if (wasTried) recordDeviceHealthEvent("notifier", isShown ? "ok" : "failed");
  return isShown;
}
