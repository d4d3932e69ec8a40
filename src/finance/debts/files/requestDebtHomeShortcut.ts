import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { createNativeDebtShortcut } from "../../../core/native/shortcuts";
import type { DebtPanel } from "../debtPanel";

/** Puts an icon on the phone's home screen that opens the debts. Where Quorvi can't do that, a window explains why. */
export async function requestDebtHomeShortcut({ shell, show }: DebtPanel): Promise<void> {
  const { origin, pathname } = window.location;
  try {
    const url = `${origin}${pathname}?open=finances&panel=deudas`;
    const { supported, requested } = await createNativeDebtShortcut({ title: "Deudas Quorvi", url });
    if (supported && requested) {
      shell.showNotification("Android recibio la solicitud para agregar Deudas a pantalla de inicio.");
      return;
    }
  } catch (error) {
    console.error("No se pudo crear el acceso directo de deudas:", error);
    shell.showNotification("No se pudo crear el acceso directo nativo.", "error");
  }
  show({ shortcutInfo: true });
}

export function getShortcutInfo(): string {
  if (isQuorviNativeAndroid()) {
    return "Android no confirmo soporte para crear este acceso directo en este dispositivo. Revisa si el launcher permite accesos anclados o intenta despues de actualizar la APK.";
  }
  return /android/i.test(navigator.userAgent)
    ? "En Android desde navegador/PWA, el acceso directo depende del menu del navegador. Para tener integraciones nativas de sistema, instala Quorvi desde APK."
    : "En este sistema operativo, los accesos directos a una seccion interna los controla el navegador o el sistema. Quorvi no puede crearlo de forma segura desde esta sesion.";
}
