import { useEffect } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { requestDeviceNotificationPermission } from "../../notifications/permission";
import { readWebNotificationPermission } from "../../notifications/push/capabilities";
import { showNotification } from "../services/notices";
import type { TabId } from "../settings/tabIds";
import { useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { isFirstRunCardDue } from "./firstRunOffer";

/** Pages on which people wait for each other's answers. */
const CHAT_TABS: TabId[] = ["internalChat", "support", "admin"];

const PROMPTED_KEY = "quorvi-chat-notification-prompted";

/** One mark for the whole device, whoever uses it. */
let wasPrompted = readStored(PROMPTED_KEY) === "1";

export function markAsPrompted(): void {
  wasPrompted = true;
  writeStored(PROMPTED_KEY, "1");
}

/** Offers notices once, on the pages where they matter most. The system's own question comes only after a tap. */
export function useChatTabsPrompt(): void {
  const activeTab = useNavigation((navigation) => navigation.activeTab);
  useEffect(() => {
    if (CHAT_TABS.includes(activeTab)) promptChatNotificationsOnce();
  }, [activeTab]);
}

function promptChatNotificationsOnce(): void {
  // Nobody registers a device at `npm start`.
  if (import.meta.env.DEV) return;
  // The first start's card asks the same, and over this.
  if (wasPrompted || readWebNotificationPermission() !== "default" || isFirstRunCardDue()) return;
  markAsPrompted();
  const { restaurantMode } = useOpenStore.getState().flags;
  const invitation = restaurantMode
    ? "Activa notificaciones para recibir pedidos, avisos de cocina, autorizaciones y cambios importantes del restaurante aunque no estés mirando la pantalla."
    : "Activa notificaciones para recibir chats, soporte, autorizaciones y cambios importantes de tu tienda aunque no estes mirando la pantalla.";
  showNotification(invitation, "success", { label: "Habilitar", onClick: askForPermission });
}

/** Registers nothing: that is for the settings page. */
async function askForPermission(): Promise<void> {
  const permission = readWebNotificationPermission();
  if (permission !== "default") {
    showNotification(DECIDED[permission], permission === "granted" ? "success" : "error");
    return;
  }
  const { ok } = await requestDeviceNotificationPermission(`chat-${useSession.getState().authUser?.uid || "anon"}`);
  if (ok) {
    showNotification("Notificaciones activadas. Usa el boton Notificaciones para registrar este dispositivo en FCM.");
  } else showNotification("No se activaron las notificaciones", "error");
}

/** Meanwhile, in another tab or in the browser's settings. */
const DECIDED = {
  unsupported: "Este navegador no soporta notificaciones.",
  granted: "Las notificaciones ya están activadas. Usa el boton Notificaciones para registrar FCM si hace falta.",
  denied: "Las notificaciones están bloqueadas en el navegador. Actívalas desde la configuración del sitio.",
};
