import { useEffect } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { consumeAppUpdateNotice } from "../../core/startup/appUpdateFlag";
import { APP_UPDATE_EVENT } from "../../core/startup/offlineWorkerRegistration";
import { showNotification } from "../services/notices";

/** Tells once of each new build that waits on the device, where "Actualizar app" is in reach. */
export function useWaitingUpdateNotice(): void {
  useEffect(() => {
    if (isQuorviNativeAndroid()) return;
    // It may have come before this page was there.
    tellOfWaitingUpdate();
    window.addEventListener(APP_UPDATE_EVENT, tellOfWaitingUpdate);
    return () => window.removeEventListener(APP_UPDATE_EVENT, tellOfWaitingUpdate);
  }, []);
}

function tellOfWaitingUpdate(): void {
  if (consumeAppUpdateNotice()) showNotification("Hay una actualizacion lista. Usa Actualizar app cuando termines.");
}
