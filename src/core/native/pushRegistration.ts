/*
 * Handles the permission, the token and the events of push messages. Receiving and displaying are
 * answered by two plugins and joined into one state. Getting a token needs a fixed order:
 * permission, channel, listeners, and only then register, because the token comes back as an
 * event. Nothing is kept here between calls, so permission is read afresh each time.
 */
import type { PluginListenerHandle } from "@capacitor/core";
import type { ActionPerformed, PushNotificationSchema, PushNotificationsPlugin } from "@capacitor/push-notifications";
import { isQuorviNativeAndroid, loadAndroidPluginModule, subscribeToPlugin } from "./nativeBridge";
import { DEFAULT_CHANNEL } from "./noticeLook";
import { createNotificationChannel, isUndecided, loadLocalNotifications } from "./notifications";

/** Messages that the cloud sends to this device through the Android shell. */
interface NotificationPermissionState {
  /** "granted", "denied", "prompt" while undecided, or "unsupported" outside the shell. */
  receive: string;
  /**
   * Whether notices may be shown, with the same words as receive.
   */
  display: string;
  granted: boolean;
}

const REGISTRATION_LIMIT_MS = 15_000;

function loadPushPlugin() {
  return loadAndroidPluginModule("PushNotifications", () => import("@capacitor/push-notifications"));
}

export async function checkNativeNotificationPermission(): Promise<NotificationPermissionState> {
  if (!isQuorviNativeAndroid()) return describePermission("unsupported", "unsupported");
  const [push, local] = await Promise.all([loadPushPlugin(), loadLocalNotifications()]);
  // A check that fails becomes undefined, which is later read as undecided, not as refused.
  const receive = await push?.PushNotifications.checkPermissions().catch(() => undefined);
  const display = await local?.LocalNotifications.checkPermissions().catch(() => undefined);
  return describePermission(receive?.receive, display?.display);
}

export async function requestNativeNotificationPermission(): Promise<NotificationPermissionState> {
  let state = await checkNativeNotificationPermission();
  const [push, local] = await Promise.all([loadPushPlugin(), loadLocalNotifications()]);
  // Only an undecided state leads to a question. "prompt-with-rationale" was already turned into
  // "prompt", so one comparison covers both.
  if (push && state.receive === "prompt") {
    const asked = await push.PushNotifications.requestPermissions().catch(() => undefined);
    // With the local plugin the known display is kept, and may be asked about next. Without it
    // display is left out and follows the new receive: from "prompt" for both, a yes gives
    // "granted" for both.
    state = describePermission(asked?.receive ?? state.receive, local && state.display);
  }
  // Put only after the first question is answered, since Android shows one at a time.
  if (local && state.display === "prompt") {
    const asked = await local.LocalNotifications.requestPermissions().catch(() => undefined);
    state = describePermission(state.receive, asked?.display ?? state.display);
  }
  if (push && state.receive === "granted") await createNotificationChannel(push.PushNotifications, DEFAULT_CHANNEL);
  return state;
}

/** Display follows what is known about receiving when the shell doesn't tell. */
function describePermission(receive?: string, display?: string): NotificationPermissionState {
  const name = (state: string) => (isUndecided(state) ? "prompt" : state);
  // With receive "granted" and no display, both are "granted"; with neither known, both are
  // "prompt".
  const state = { receive: name(receive ?? "prompt"), display: name(display ?? receive ?? "prompt") };
  return { ...state, granted: state.receive === "granted" && state.display === "granted" };
}

/** The address under which the cloud reaches this device. Fails with a code that says what is missing. */
export async function getNativePushToken(): Promise<string> {
  if (!isQuorviNativeAndroid()) throw new Error("native-push-not-supported");
  const plugin = await loadPushPlugin();
  if (!plugin) throw new Error("native-push-plugin-not-available");
  const { PushNotifications } = plugin;
  // Failures are not caught here, unlike in the checks above: they reach the caller as they are.
  let { receive } = await PushNotifications.checkPermissions();
  if (isUndecided(receive)) ({ receive } = await PushNotifications.requestPermissions());
  if (receive !== "granted") throw new Error("native-push-permission-denied");
  await createNotificationChannel(PushNotifications, DEFAULT_CHANNEL);
  const token = await waitForNativePushRegistration(plugin);
  if (!token) throw new Error("native-push-empty-token");
  return token;
}

/** Gives the push token back. The cloud doesn't reach this device until it asks for another. */
export async function dropNativePushToken(): Promise<void> {
  const plugin = await loadPushPlugin();
  await plugin?.PushNotifications.unregister();
}

/** The token comes as an event, some time after asking for it. */
async function waitForNativePushRegistration({
  PushNotifications,
}: {
  PushNotifications: PushNotificationsPlugin;
}): Promise<string> {
  // Stays undefined when adding a listener fails; clearing it then does nothing.
  let limit: ReturnType<typeof setTimeout> | undefined;
  const listeners: PluginListenerHandle[] = [];
  const token = new Promise<string>((resolve, reject) => {
    const askForToken = async () => {
      // Both listeners must be in place before register, or a quick answer would be lost. Each
      // handle is stored as soon as it exists, so it can be removed even if a later step fails.
      listeners.push(await PushNotifications.addListener("registration", ({ value }) => resolve(value ?? "")));
      const refuse = ({ error }: { error: string }) => reject(new Error(error || "native-push-registration-error"));
      listeners.push(await PushNotifications.addListener("registrationError", refuse));
      // Whichever comes first, token, error or limit, settles the promise; the later ones have no
      // effect.
      limit = setTimeout(() => reject(new Error("native-push-registration-timeout")), REGISTRATION_LIMIT_MS);
      await PushNotifications.register();
    };
    // Without this, a failed addListener or register would not reach the promise, and the caller
    // would not learn of it.
    askForToken().catch(reject);
  });
  try {
    // The await matters: returning the bare promise would run the cleanup at once and remove the
    // listeners before the token arrives.
    return await token;
  } finally {
    clearTimeout(limit);
    // A listener that can't be removed must not replace the token or the error already found.
    await Promise.all(listeners.map((listener) => listener.remove().catch(() => {})));
  }
}

interface PushListeners {
  /** A message arrived while the application was open. */
  onForeground?: (message: PushNotificationSchema) => void;
  onAction?: (tap: ActionPerformed) => void;
  onRegistration?: (registration: { value: string }) => void;
  onRegistrationError?: (failure: { error: string }) => void;
}

export async function subscribeNativePushEvents({
  onForeground,
  onAction,
  onRegistration,
  onRegistrationError,
}: PushListeners): Promise<() => void> {
  const plugin = await loadPushPlugin();
  if (!plugin) return () => {};
  const { PushNotifications } = plugin;
  // A callback that was not given leaves undefined in the list, hence the optional call when
  // unsubscribing.
  const subscriptions = await Promise.all([
    onForeground && subscribeToPlugin(() => PushNotifications.addListener("pushNotificationReceived", onForeground)),
    onAction && subscribeToPlugin(() => PushNotifications.addListener("pushNotificationActionPerformed", onAction)),
    onRegistration && subscribeToPlugin(() => PushNotifications.addListener("registration", onRegistration)),
    onRegistrationError &&
      subscribeToPlugin(() => PushNotifications.addListener("registrationError", onRegistrationError)),
  ]);
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe?.();
  };
}
