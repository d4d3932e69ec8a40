import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { disconnectEnvios99Account } from "../../shipping/account/disconnectAccount";
import { showNotification } from "../services/notices";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { setEnvios99Connection } from "./envios99Connection";
import { openTab } from "./selectTab";

/** The sale screen shows how the store's account with 99Envios is connected. */
export function openEnvios99Connect(): void {
  if (!getActiveStoreId(useSession.getState())) {
    showNotification("Selecciona una tienda antes de conectar 99Envios.", "error");
    return;
  }
  openTab("pos", { envios99ConnectRequestedAt: Date.now() });
}

export const disconnectStoreAccount = () =>
  disconnectEnvios99Account({
    settings: { activeStoreId: getActiveStoreId(useSession.getState()), shippingOwnerUid: getAccountDataOwner() },
    actions: {
      showNotification,
      onEnvios99AccountDisconnected: (storeId) => setEnvios99Connection(storeId, { isConnected: false }),
    },
  });
