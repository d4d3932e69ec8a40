import type { StoreRow } from "../../../core/rules/storeRow";
import { isRestaurantOrder } from "../../../sales/records/restaurantOrder";
import type { PosStores } from "../../sale/posSaleState";

/** A restaurant's bills are corrected where its kitchen sees it. True for one of them: the till says so, and opens that page. */
export function leaveToOperation({ sale, shell }: PosStores, transaction: StoreRow, text: string): boolean {
  if (!isRestaurantOrder(transaction)) return false;
  const { showNotification, onOpenOrders } = shell.getState().actions;
  sale.setState({ dialog: null });
  showNotification(text, "error");
  onOpenOrders();
  return true;
}
