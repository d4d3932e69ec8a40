import { firebaseApp } from "../../core/backend/firebaseApp";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { dropNativePushToken, getNativePushToken } from "../../core/native/pushRegistration";
import { withTimeout } from "../../core/runtime/timeLimits";
import { localBackend, webPushPublicKey } from "../../core/settings/backendSettings";
import { BUILD_ID } from "../../core/settings/buildInfo";
import { isOfflineWorker } from "../../core/startup/freshFiles";
import { registerOfflineWorker } from "../../core/startup/offlineWorkerRegistration";
import { readWebNotificationPermission } from "./capabilities";
import { describePushDevice, type PushDevice } from "./pushDevice";

/**
 * The token with which Google's push service reaches this device. Browsers receive messages through the service worker,
 * and the Android shell through the system.
 */
export interface NotificationTokenDetails extends PushDevice {
  token: string;
}

const WORKER_LIMIT_MS = 15_000;
const TOKEN_LIMIT_MS = 30_000;

/**
 * Returns the token, without asking the person for permission in a browser. Rejects with a code that tells what is
 * missing. `nativeToken` is one that the Android shell has just reported.
 */
export async function getNotificationToken(nativeToken = ""): Promise<NotificationTokenDetails> {
  const token = isQuorviNativeAndroid() ? nativeToken || (await getNativePushToken()) : await getWebPushToken();
  if (!token.trim()) throw new Error(isQuorviNativeAndroid() ? "native-push-empty-token" : "empty-fcm-token");
  return { token: token.trim(), ...describePushDevice() };
}

async function getWebPushToken(): Promise<string> {
  if (!(await isPushMessagingSupported())) throw new Error("fcm-not-supported");
  if (readWebNotificationPermission() !== "granted") throw new Error("notification-permission-not-granted");
  // Google's service doesn't know the local backend, which instead records what it would send to this token.
  if (localBackend) return `local-${describePushDevice().docId}`;
  const [{ getMessaging, getToken }, serviceWorkerRegistration] = await Promise.all([
    loadMessaging(),
    ensurePushWorkerRegistration(),
  ]);
  const options = { vapidKey: webPushPublicKey || undefined, serviceWorkerRegistration };
  return withTimeout(getToken(getMessaging(firebaseApp), options), TOKEN_LIMIT_MS, "messaging-token-timeout");
}

async function isPushMessagingSupported(): Promise<boolean> {
  if (isQuorviNativeAndroid()) return true;
  if (!("serviceWorker" in navigator) || !("Notification" in window)) return false;
  return loadMessaging()
    .then(({ isSupported }) => isSupported())
    .catch(() => false);
}

/** Loads the SDK's part for push messages, which only devices need that register. */
const loadMessaging = () => import("firebase/messaging");

/** Returns the service worker that shows push messages while no page is open. During development there is none. */
async function ensurePushWorkerRegistration(): Promise<ServiceWorkerRegistration> {
  if (!("serviceWorker" in navigator) || !BUILD_ID) throw new Error("service-worker-not-supported");
  const known = await findWorkerRegistration();
  if (known) {
    void known.update().catch(() => {});
    return known;
  }
  await registerOfflineWorker();
  return withTimeout(navigator.serviceWorker.ready, WORKER_LIMIT_MS, "service-worker-not-ready");
}

async function findWorkerRegistration(): Promise<ServiceWorkerRegistration | undefined> {
  const registrations = (await navigator.serviceWorker?.getRegistrations().catch(() => [])) ?? [];
  return registrations.find(isOfflineWorker);
}

/**
 * Ends the subscription. This also works without a network, so that the next person on this device doesn't receive
 * messages for somebody else.
 */
export async function dropPushSubscription(): Promise<void> {
  if (isQuorviNativeAndroid()) return dropNativePushToken();
  const registration = await findWorkerRegistration();
  const subscription = await registration?.pushManager?.getSubscription();
  await subscription?.unsubscribe();
}

/** Returns a hash by which tokens can be compared without storing them. */
export async function hashNotificationToken(token: string): Promise<string> {
  const text = token.trim();
  if (!text) return "";
  // Pages that are opened over plain HTTP in the local network don't have this function.
  if (!globalThis.crypto?.subtle) return `fallback-${Math.abs(addUnits(text)).toString(16)}`;
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

function addUnits(text: string): number {
  let hash = 0;
  for (let index = 0; index < text.length; index++) hash = (Math.imul(31, hash) + text.charCodeAt(index)) | 0;
  return hash;
}
