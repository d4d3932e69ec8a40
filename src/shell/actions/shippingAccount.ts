import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { shippingCenterClient } from "../../core/backend/backendClients";
import { withTimeout } from "../../core/runtime/timeLimits";
import { forgetConnectionAnswer } from "../../shipping/account/connectAccount";
import { showNotification } from "../services/notices";
import { setActiveTab } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { setEnvios99Connection } from "./envios99Connection";

const ANSWER_LIMIT_MS = 20_000;

/** The sale screen shows how the store's account with 99Envios is connected. */
export function openEnvios99Connect(): void {
  if (!getActiveStoreId(useSession.getState())) {
    showNotification("Selecciona una tienda antes de conectar 99Envios.", "error");
    return;
  }
  useRequests.setState({ envios99ConnectRequestedAt: Date.now() });
  setActiveTab("pos");
}

/** Quorvi forgets the account's password; the account itself stays. */
export async function disconnectEnvios99Account(): Promise<void> {
  const storeId = getActiveStoreId(useSession.getState());
  if (!storeId) {
    showNotification("Selecciona una tienda antes de eliminar la cuenta 99Envios.", "error");
    return;
  }
  try {
    const request = shippingCenterClient.disconnectAccount({ storeId, ownerUid: getAccountDataOwner() });
    await withTimeout(request, ANSWER_LIMIT_MS);
    setEnvios99Connection(storeId, { isConnected: false });
    forgetConnectionAnswer(storeId);
    showNotification("Cuenta 99Envios eliminada. Quorvi pedira vincularla nuevamente cuando la necesites.");
  } catch (error) {
    const message = error instanceof Error && error.message;
    showNotification(message || "No se pudo eliminar la cuenta 99Envios.", "error");
  }
}
