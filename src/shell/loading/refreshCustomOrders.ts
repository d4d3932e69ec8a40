import { showNotification } from "../services/notices";
import { isCloudSessionReady } from "../state/cloudSession";
import { useManualRefresh } from "../state/dataRefresh";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { withSettledOutbox } from "../sync/outboxSync";
import { refreshLists } from "./manualRefresh";
import { countRemoved } from "./removals";

/**
 * Reads made-to-order work again, for somebody who doesn't trust what is shown. Changes waiting here are sent first.
 */
export async function refreshCustomOrders(): Promise<void> {
  const session = useSession.getState();
  const storeId = getActiveStoreId(session);
  if (!storeId) {
    showNotification("No hay tienda activa para actualizar encargos.", "error");
    return;
  }
  if (!session.isOnline || !isCloudSessionReady(session)) {
    showNotification("Conectate a internet para actualizar encargos entre dispositivos.", "error");
    return;
  }
  if (useManualRefresh.getState().running) {
    showNotification("Ya hay una actualizacion de datos en curso.", "info");
    return;
  }
  const isSent = await withSettledOutbox(storeId, async () => true).catch(() => false);
  const { failures, remoteDeletionReports } = await refreshLists(storeId, ["orders", "sales", "finances"], {
    detectRemoteDeletions: true,
  });
  const removed = countRemoved(remoteDeletionReports);
  if (removed > 0) {
    showNotification(
      `Encargos actualizados. ${removed} pedido(s) borrado(s) en otro dispositivo tambien se quitaron aqui.`,
    );
  } else if (isSent && !failures.length) showNotification("Encargos actualizados entre dispositivos.");
  else showNotification("Encargos actualizados parcialmente. Revisa conexion si falta algun cambio.", "error");
}
