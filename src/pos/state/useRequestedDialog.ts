/*
 * Turns a dialog request in the shell's data into an open dialog of the sale, once nothing is
 * being charged.
 */
import { useEffect } from "react";
import { openClosingDialog } from "../register/closeCashTurn";
import { usePosSale, usePosShell, usePosStores } from "./PosSaleProvider";

/** A notice leads to one of the sale's windows. What is being charged comes first. */
export function useRequestedDialog(): void {
  const { sale, shell } = usePosStores();
  const dialog = usePosShell(({ data }) => data.requestedDialog);
  const isProcessing = usePosSale((state) => state.isProcessing);
  useEffect(() => {
    // A request that arrives during a charge isn't reported as opened. The effect runs again when
    // isProcessing changes.
    if (!dialog || isProcessing) return;
    shell.getState().actions.onRequestedDialogOpened();
    // Closing has conditions of its own, such as a network, so it isn't set directly like the
    // others.
    if (dialog === "close-turn") openClosingDialog({ sale, shell });
    else if (typeof dialog === "string") sale.setState({ dialog });
    else sale.setState({ dialog: "table-service", serviceTableId: dialog.tableId });
  }, [sale, shell, dialog, isProcessing]);
}
