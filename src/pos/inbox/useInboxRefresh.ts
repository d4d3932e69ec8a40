import { useCallback, useEffect, useRef, useState } from "react";
import { usePosStores } from "../state/PosSaleProvider";

/** Asks the cloud again what buyers have sent: without a word when the inbox opens, and for whoever wants to know. */
export function useInboxRefresh() {
  const { shell } = usePosStores();
  const isRunning = useRef(false);
  const [isRefreshing, setIsRefreshing] = useState(false);
  const refreshCatalogInbox = useCallback(
    async ({ announce = true } = {}) => {
      const { showNotification, onRefreshCatalogOrders } = shell.getState().actions;
      if (isRunning.current) return;
      isRunning.current = true;
      setIsRefreshing(true);
      try {
        const count = await onRefreshCatalogOrders();
        if (announce) showNotification(`Pedidos por catalogo actualizados (${count})`, "success");
      } catch {
        showNotification("No se pudieron actualizar los pedidos del catalogo", "error");
      } finally {
        isRunning.current = false;
        setIsRefreshing(false);
      }
    },
    [shell],
  );
  useEffect(() => {
    // Without a network, the rows are those that the device knows.
    if (shell.getState().settings.isOnline) void refreshCatalogInbox({ announce: false });
  }, [shell, refreshCatalogInbox]);
  return { isRefreshing, refreshCatalogInbox };
}
