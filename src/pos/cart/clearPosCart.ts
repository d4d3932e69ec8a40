import { getEditedOrderId } from "../sale/editedTransaction";
import { clearedCart, type PosSaleState, type PosStores } from "../sale/posSaleState";
import { removeStoredCartQuote } from "../shipping/storedCartQuote";

/** Ends the sale: nothing of it stays for the next customer but what is given. */
export function clearPosCart({ sale, shell }: PosStores, kept: Partial<PosSaleState> = {}): void {
  const { editingLayaway: edited } = sale.getState();
  const { actions, settings } = shell.getState();
  const { onClearBackdatedSaleDate, onOrderEditRequestResolved } = actions;
  sale.setState({ ...clearedCart, ...kept });
  removeStoredCartQuote(settings.activeStoreId);
  // The other day was chosen, and perhaps allowed, for one sale only.
  onClearBackdatedSaleDate();
  if (edited) onOrderEditRequestResolved(getEditedOrderId(edited));
}
