import { useEffect } from "react";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { isSentAnew, noOrderLink } from "./loadedOrderLink";
import { useInboxRows } from "./useInboxRows";

/** A cart whose buyer has sent the order anew stays, and is that order no longer. */
export function useLoadedOrderLink(): void {
  const { sale } = usePosStores();
  const rows = useInboxRows();
  const isOld = usePosSale((state) => !state.isProcessing && isSentAnew(state, rows));
  useEffect(() => {
    if (isOld) sale.setState(noOrderLink);
  }, [sale, isOld]);
}
