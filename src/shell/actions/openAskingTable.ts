import { generateShortId } from "../../core/rules/codes";
import type { Notification } from "../../ui/feedback/notification";
import { useOpenStore } from "../state/openStore";
import { useRestaurantOperations } from "../state/restaurant";
import { refreshRestaurantOperations } from "./restaurantOperations";
import { openTab } from "./selectTab";

/**
 * A button in the notice about a guest's request that leads to the table. It opens on the operations board, or for
 * waiters without one, among the tables that they serve. Undefined for somebody who has neither.
 */
export function offerAskingTable(tableId: string): Notification["action"] {
  const { canUseOperations, canCreateOrders } = useOpenStore.getState().flags;
  if (canUseOperations) return { label: "Abrir", onClick: () => void showOnBoard(tableId) };
  if (canCreateOrders) return { label: "Abrir", onClick: () => void openTab("pos", { tillDialog: { tableId } }) };
  return undefined;
}

async function showOnBoard(tableId: string): Promise<void> {
  if (!openTab("orders")) return;
  const nonce = `restaurant-table-focus-${generateShortId()}`;
  useRestaurantOperations.setState({ focusRequest: { orderId: "", tableId, nonce, refreshSettled: false } });
  await refreshRestaurantOperations();
}
