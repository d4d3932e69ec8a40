import { useEffect } from "react";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { rememberLoadedOrder, settleOrderLink } from "./loadedOrderLink";
import { useInboxRows } from "./useInboxRows";

/** Keeps the cart and the buyer's order that it was filled from together, for as long as they belong together. */
export function useLoadedOrderLink(): void {
  const { sale, shell } = usePosStores();
  const rows = useInboxRows();
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const orderId = usePosSale(({ loadedCatalogOrderId }) => loadedCatalogOrderId);
  const cartMark = usePosSale(({ identity }) => identity?.mark);
  const isProcessing = usePosSale((state) => state.isProcessing);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another cart, or another order in it, is looked at anew
  useEffect(() => {
    if (isProcessing) return;
    const change = settleOrderLink(shell.getState(), sale.getState(), rows);
    if (Object.keys(change).length > 0) sale.setState(change);
    rememberLoadedOrder(storeId, sale.getState());
  }, [sale, shell, storeId, rows, orderId, cartMark, isProcessing]);
}
