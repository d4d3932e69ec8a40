import { generateShortId } from "../../core/rules/codes";
import type { Notification } from "../../ui/feedback/notification";
import { useOpenStore } from "../state/openStore";
import { useRestaurantOperations } from "../state/restaurant";
import { refreshRestaurantOperations } from "./restaurantOperations";
import { openTab } from "./selectTab";

/**
 * From the notice of what guests ask for to their table: on the operations board, or, for waiters who have none, among the
 * tables that they serve. Whoever has neither is offered nothing.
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
