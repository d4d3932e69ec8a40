import { useEffect } from "react";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";

/** Somebody has tapped the notice of a new order: its inbox opens there, after what is being charged. */
export function useCatalogInboxRequest(): void {
  const { sale, shell } = usePosStores();
  const request = usePosShell(({ data }) => data.catalogInboxOpenRequest);
  const isProcessing = usePosSale((state) => state.isProcessing);
  useEffect(() => {
    if (!request || isProcessing) return;
    shell.getState().actions.onCatalogInboxOpenRequestConsumed(request.nonce);
    sale.setState({ highlightedCatalogOrderId: request.orderId, dialog: "catalog-orders" });
  }, [sale, shell, request, isProcessing]);
}
