/*
 * Turns a tap into a notification permission and a push registration, and tells the person how it
 * went. The entry point takes the Android or the browser way; both end in register once permission
 * is there, and in an error notice when it is refused. Whatever is thrown on the way lands in
 * tellOfFailure, which keeps the message for the signed-in user before showing it.
 */
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { requestNativeNotificationPermission } from "../../core/native/pushRegistration";
import { requestDeviceNotificationPermission } from "../../notifications/permission";
import { readWebNotificationPermission } from "../../notifications/push/capabilities";
import { recordLocalPushError } from "../../notifications/push/localRegistration";
import { describePushDevice } from "../../notifications/push/pushDevice";
import { describePushRegistrationError } from "../../notifications/push/registrationFailure";
import { showNotification } from "../services/notices";
import { useSession } from "../state/session";
import { markAsPrompted } from "./chatTabsPrompt";
import { refreshPushRegistrationStatus, registerDeviceForPush } from "./deviceRegistration";

/**
 * Enables notices on this device after a tap: asks for the permission if nobody has decided yet, and registers the
 * device. Never fails.
 */
export async function enableDeviceNotifications(): Promise<void> {
  try {
    // The await has to stay inside the try: a promise merely returned from here would reject past
    // the catch.
    await (isQuorviNativeAndroid() ? enableInAndroid() : enableInBrowser());
  } catch (error) {
    tellOfFailure(error);
  }
}

async function enableInAndroid(): Promise<void> {
  const { granted } = await requestNativeNotificationPermission();
  if (granted) await register("Notificaciones nativas activadas para esta app.", { force: true });
  else showNotification("No se activaron las notificaciones nativas. Revisa permisos de Android.", "error");
}

async function enableInBrowser(): Promise<void> {
  const permission = readWebNotificationPermission();
  if (permission === "granted") return register("Permisos de notificaciones ya concedidos.");
  // What remains here is "unsupported" or "denied", and REFUSALS has a text for both. Just
  // "default", where nobody has decided, goes on to ask.
  if (permission !== "default") {
    showNotification(REFUSALS[permission], "error");
    return;
  }
  // With || an empty uid also becomes "anon"; a uid "u1" gives "fcm-u1".
  const { ok } = await requestDeviceNotificationPermission(`fcm-${useSession.getState().authUser?.uid || "anon"}`);
  // Marked after a yes and after a no alike, but not when the request itself throws.
  markAsPrompted();
  if (ok) await register("Permisos de notificaciones concedidos.", { force: true });
  else showNotification("No se activaron las notificaciones.", "error");
}

const REFUSALS = {
  unsupported: "Este navegador no soporta notificaciones.",
  denied: "Las notificaciones están bloqueadas. Actívalas desde la configuración del sitio o del navegador.",
};

/** Registers the device. Without a store it does nothing, and the person has been told so. */
async function register(success: string, request?: { force: boolean }): Promise<void> {
  if (await registerDeviceForPush(request)) showNotification(success);
}

function tellOfFailure(error: unknown): void {
  console.warn("No se pudo registrar este dispositivo para notificaciones:", error);
  const message = describePushRegistrationError(error);
  const { authUser } = useSession.getState();
  // With nobody signed in there is no user to keep the error under; the notice below still
  // appears.
  if (authUser) recordLocalPushError(authUser.uid, describePushDevice().docId, message);
  refreshPushRegistrationStatus();
  showNotification(message, "error");
}
