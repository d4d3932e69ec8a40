import { useEffect } from "react";
import { usePosSale, usePosShell, usePosStores } from "./PosSaleProvider";

/** A notice leads to one of the sale's lists. What is being charged comes first. */
export function useRequestedDialog(): void {
  const { sale, shell } = usePosStores();
  const dialog = usePosShell(({ data }) => data.requestedDialog);
  const isProcessing = usePosSale((state) => state.isProcessing);
  useEffect(() => {
    if (!dialog || isProcessing) return;
    shell.getState().actions.onRequestedDialogOpened();
    sale.setState({ dialog });
  }, [sale, shell, dialog, isProcessing]);
}
