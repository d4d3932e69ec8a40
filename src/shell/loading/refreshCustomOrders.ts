import { showNotification } from "../services/notices";
import { isCloudSessionReady } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { useSyncStatus } from "../state/syncStatus";
import { withSettledOutbox } from "../sync/outboxSync";
import { refreshCollections } from "./refreshCollections";

/** For whoever doesn't trust that the page shows what others have done by now. What waits here goes up first. */
export async function refreshCustomOrders(): Promise<void> {
  const session = useSession.getState();
  if (!session.isOnline || !isCloudSessionReady(session)) {
    showNotification("Conectate a internet para actualizar encargos entre dispositivos.", "error");
    return;
  }
  if (useSyncStatus.getState().refreshStep !== null) {
    showNotification("Ya hay una actualizacion de datos en curso.", "info");
    return;
  }
  const storeId = getActiveStoreId(session);
  const isSent = await withSettledOutbox(storeId, async () => true).catch(() => false);
  const isRead = await refreshCollections(storeId, ["orders", "sales", "finances"]).catch(() => false);
  if (isSent && isRead) showNotification("Encargos actualizados entre dispositivos.");
  else showNotification("Encargos actualizados parcialmente. Revisa conexion si falta algun cambio.", "error");
}
