import { useEffect } from "react";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { getCatalogOrderSourceKey } from "../storage/catalogCustomerEdits";
import { useInboxRows } from "./useInboxRows";

/**
 * A buyer can send an order anew while it is in the cart. The cart stays, and is no longer that order: its sale must not close
 * what the buyer wants now.
 */
export function useLoadedOrderLink(): void {
  const { sale } = usePosStores();
  const rows = useInboxRows();
  const orderId = usePosSale(({ loadedCatalogOrderId }) => loadedCatalogOrderId);
  const isProcessing = usePosSale((state) => state.isProcessing);
  useEffect(() => {
    const sent = orderId && rows.find(({ id }) => id === orderId);
    if (!sent || isProcessing) return;
    if (getCatalogOrderSourceKey(sent) === sale.getState().loadedCatalogOrderSourceKey) return;
    sale.setState({ loadedCatalogOrderId: "", loadedCatalogOrderSourceKey: "", loadedCatalogOrder: null });
  }, [sale, rows, orderId, isProcessing]);
}
