import type { StoreRow } from "../../../core/rules/storeRow";
import { isRestaurantOrder } from "../../../sales/records/restaurantOrder";
import type { PosStores } from "../../sale/posSaleState";

/** Sends whoever wants to correct a restaurant's bill to its kitchen's page. False for other transactions. */
export function leaveToOperation({ sale, shell }: PosStores, transaction: StoreRow, text: string): boolean {
  if (!isRestaurantOrder(transaction)) return false;
  const { showNotification, onOpenOrders } = shell.getState().actions;
  sale.setState({ dialog: null });
  showNotification(text, "error");
  onOpenOrders();
  return true;
}
