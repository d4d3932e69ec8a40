import { getReceiptPrintMode } from "../../sales/receipts/paper/printSettings";
import { buildSoldCartPrintRequest } from "../receipt/cartReceipt";
import { printPosReceipt } from "../receipt/printPosReceipt";
import type { PosStores } from "../sale/posSaleState";

/**
 * Prints the receipt or asks whether to, as the store wants it. The cart must still be there; it can be cleared right
 * after the call, and the next customer doesn't wait for the printer.
 */
export function showReceiptAfterCommit({ sale, shell }: PosStores, orderNumber: string): void {
  const { settings, actions } = shell.getState();
  const mode = getReceiptPrintMode(settings.receiptPrintSettings);
  if (mode === "none") return;
  const receipt = { ...buildSoldCartPrintRequest(sale.getState(), shell.getState(), orderNumber), orderNumber };
  if (mode === "ask") sale.setState({ pendingReceipt: receipt });
  else void printPosReceipt(receipt, actions.showNotification);
}
