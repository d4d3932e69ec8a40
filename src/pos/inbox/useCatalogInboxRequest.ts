import { useEffect } from "react";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { listInboxRows } from "./inboxRows";

/**
 * Somebody has tapped the notice of a new order: its inbox opens there, after what is being charged. What a restaurant's guests
 * order is in its kitchen, unless an older version has left it here.
 */
export function useCatalogInboxRequest(): void {
  const { sale, shell } = usePosStores();
  const request = usePosShell(({ data }) => data.catalogInboxOpenRequest);
  const isProcessing = usePosSale((state) => state.isProcessing);
  useEffect(() => {
    if (!request || isProcessing) return;
    const { actions, data, settings } = shell.getState();
    actions.onCatalogInboxOpenRequestConsumed(request.nonce);
    const isListed =
      !settings.restaurantMode || listInboxRows({ data, settings }).some(({ id }) => id === request.orderId);
    if (!isListed) actions.onOpenOrders();
    else sale.setState({ highlightedCatalogOrderId: request.orderId, dialog: "catalog-orders" });
  }, [sale, shell, request, isProcessing]);
}
