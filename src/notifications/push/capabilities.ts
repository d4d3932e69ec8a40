/*
 * Works out what this device can do with notices, from the Android bridge, browser globals and the
 * page's address. getNotificationCapabilities first settles one permission value, and the later
 * flags build on it, so their order matters. Inside the Android shell most of the feature checks
 * are answered with true without looking at the browser. Nothing is cached: a new call sees a
 * permission that has changed since the last one.
 */
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { toLowerText } from "../../core/rules/text";
import { isStandalone } from "../../core/startup/entryRoute";

/** The states of the permission for notices. The functions below read them without asking the person. */
const NOTIFICATION_PERMISSION_STATES = Object.freeze({
  GRANTED: "granted",
  DENIED: "denied",
  /** The person hasn't been asked yet. */
  DEFAULT: "default",
  UNSUPPORTED: "unsupported",
});

export type PushPermission = (typeof NOTIFICATION_PERMISSION_STATES)[keyof typeof NOTIFICATION_PERMISSION_STATES];

export interface NotificationCapabilities {
  permission: PushPermission;
  nativeAndroid: boolean;
  notificationApiSupported: boolean;
  serviceWorkerSupported: boolean;
  serviceWorkerController: boolean;
  pushManagerSupported: boolean;
  secureContext: boolean;
  pwaInstalled: boolean;
  manifestLinked: boolean;
  browserFamily: string;
  canAskPermission: boolean;
  canShowLocalNotification: boolean;
  canUseBackgroundPush: boolean;
  foregroundLocalReady: boolean;
  backgroundPushReady: boolean;
}

/**
 * A page at an IPv6 address has brackets in its hostname, so the last entry needs them too.
 */
const LOCAL_HOSTS = ["localhost", "127.0.0.1", "[::1]"];

export function getNotificationCapabilities(): NotificationCapabilities {
  const nativeAndroid = isQuorviNativeAndroid();
  const webPermission = readWebNotificationPermission();
  // The shell asks in its own way, even if its browser doesn't support notices.
  const permission = nativeAndroid && webPermission === "unsupported" ? "default" : webPermission;
  const { protocol, hostname } = window.location;

  // This tests the settled permission, so "denied" still counts as supported: the API exists, but
  // the person refused.
  const notificationApiSupported = nativeAndroid || permission !== "unsupported";
  const serviceWorkerSupported = nativeAndroid || "serviceWorker" in navigator;
  const pushManagerSupported = nativeAndroid || "PushManager" in window;
  const secureContext =
    nativeAndroid || window.isSecureContext || protocol === "https:" || LOCAL_HOSTS.includes(hostname);
  // The shell can show notices until they are denied, so "default" is enough there, while a
  // browser needs "granted".
  const canShowLocalNotification = nativeAndroid ? permission !== "denied" : permission === "granted";
  // In a browser all four conditions must hold. With "granted" but no PushManager, local notices
  // work and background push doesn't.
  const canReceive = secureContext && serviceWorkerSupported && pushManagerSupported && permission === "granted";
  const canUseBackgroundPush = nativeAndroid || canReceive;
  return {
    permission,
    nativeAndroid,
    notificationApiSupported,
    serviceWorkerSupported,
    serviceWorkerController: Boolean(navigator.serviceWorker?.controller),
    pushManagerSupported,
    secureContext,
    pwaInstalled: nativeAndroid || isStandalone(),
    manifestLinked: document.querySelector('link[rel="manifest"]') !== null,
    browserFamily: detectBrowserFamily(),
    canAskPermission: notificationApiSupported && permission === "default",
    canShowLocalNotification,
    canUseBackgroundPush,
    foregroundLocalReady: canShowLocalNotification,
    backgroundPushReady: canUseBackgroundPush,
  };
}

/**
 * The test with "in" comes first, because reading an undeclared Notification would throw.
 * Otherwise the browser's own value is returned unchanged.
 */
export function readWebNotificationPermission(): PushPermission {
  return "Notification" in window ? Notification.permission : "unsupported";
}

/** The browsers in the order in which they are tested. Most also contain the names of others, so the order matters. */
const BROWSER_FAMILIES: [family: string, signs: RegExp][] = [
  ["edge", /edg\//],
  ["opera", /opr\/|opera/],
  ["firefox", /firefox|fxios/],
  ["samsung", /samsungbrowser/],
  ["chrome", /chrome|crios|chromium/],
  ["safari", /safari/],
];

/**
 * The patterns are in lower case, so the user agent is lowered first. "Chrome/120 Safari/537
 * Edg/120" matches three patterns, and the first in the list, "edge", wins.
 */
export function detectBrowserFamily(): string {
  const userAgent = toLowerText(navigator.userAgent);
  return BROWSER_FAMILIES.find(([, signs]) => signs.test(userAgent))?.[0] ?? "unknown";
}
