import { getEditedOrderId } from "../sale/editedTransaction";
import { clearedCart, type PosSaleState, type PosStores } from "../sale/posSaleState";

/** Ends the sale: nothing of it stays for the next customer but what is given. */
export function clearPosCart({ sale, shell }: PosStores, kept: Partial<PosSaleState> = {}): void {
  const { editingLayaway: edited } = sale.getState();
  const { onClearBackdatedSaleDate, onOrderEditRequestResolved } = shell.getState().actions;
  sale.setState({ ...clearedCart, ...kept });
  // Another day was chosen, and perhaps allowed, for one sale.
  onClearBackdatedSaleDate();
  if (edited) onOrderEditRequestResolved(getEditedOrderId(edited));
}
