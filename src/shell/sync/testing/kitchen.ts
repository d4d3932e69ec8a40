import type { KitchenLineAction, KitchenLineOptions } from "../../../restaurant/kitchen/kitchenActions";
import type { RestaurantOrderStatus } from "../../../restaurant/orders/orderContract";
import type { RestaurantOrder } from "../../../restaurant/orders/restaurantOrder";
import { operationActions, refreshRestaurantOperations } from "../../actions/restaurantOperations";
import { useNotices } from "../../services/notices";
import { useRestaurantOperations } from "../../state/restaurant";
import { useSession } from "../../state/session";

/** What the restaurant's staff do at the operations board, without the board. */
export const readOrders = refreshRestaurantOperations;

const followNetwork = () => useSession.setState({ isOnline: navigator.onLine });
window.addEventListener("online", followNetwork);
window.addEventListener("offline", followNetwork);

export const listRestaurantOrders = () => useRestaurantOperations.getState().orders;

function findOrder(orderId: string): RestaurantOrder {
  const order = listRestaurantOrders().find(({ id }) => id === orderId);
  if (!order) throw new Error(`The board doesn't show ${orderId}.`);
  return order;
}

/** Nothing happens to a dish that the board doesn't show any more. */
export async function cook(
  orderId: string,
  dish: string,
  action: KitchenLineAction,
  options?: KitchenLineOptions,
): Promise<boolean> {
  const order = findOrder(orderId);
  const line = order.items.find(({ name }) => name === dish);
  return line ? operationActions.onLineUpdate(order, line, action, options) : false;
}

export const moveOrder = (orderId: string, status: RestaurantOrderStatus, reason = ""): Promise<boolean> =>
  operationActions.onStatusChange(findOrder(orderId), status, { reason });

/** "preparing: Ajiaco santafereño preparing, Limonada de coco queued" */
export function describeRestaurantOrder(orderId: string): string {
  const { restaurantStatus, items } = findOrder(orderId);
  return `${restaurantStatus}: ${items.map(({ name, kitchen }) => `${name} ${kitchen.status}`).join(", ")}`;
}

/** The last thing that somebody was told. */
export const getLastNotice = () => useNotices.getState().recentNotices[0]?.msg;

/** What stands on the screen now. */
export const getOpenNotice = () => useNotices.getState().notification?.msg;
