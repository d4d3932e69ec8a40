import { useEffect } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { consumeAppUpdateNotice } from "../../core/startup/appUpdateFlag";
import { APP_UPDATE_EVENT } from "../../core/startup/offlineWorkerRegistration";
import { showNotification } from "../services/notices";

/** Announces each new build on the device once, on pages with the button "Actualizar app". */
export function useWaitingUpdateNotice(): void {
  useEffect(() => {
    if (isQuorviNativeAndroid()) return;
    // The build may have arrived before this page was open.
    tellOfWaitingUpdate();
    window.addEventListener(APP_UPDATE_EVENT, tellOfWaitingUpdate);
    return () => window.removeEventListener(APP_UPDATE_EVENT, tellOfWaitingUpdate);
  }, []);
}

function tellOfWaitingUpdate(): void {
  if (consumeAppUpdateNotice()) showNotification("Hay una actualizacion lista. Usa Actualizar app cuando termines.");
}
