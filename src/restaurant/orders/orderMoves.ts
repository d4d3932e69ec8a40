import {
  isOperationAllowed,
  type OperationCapability,
  type RestaurantOperationCapabilities,
} from "../staff/operationCapabilities";
import {
  forwardTransitions,
  type RestaurantOrderPermission,
  type RestaurantOrderSource,
  type RestaurantOrderStatus,
} from "./orderContract";

const neededCapabilities: Record<RestaurantOrderPermission, OperationCapability> = {
  restaurant_orders_prepare: "update",
  restaurant_orders_serve: "serve",
  restaurant_orders_dispatch: "delivery",
  restaurant_orders_collect: "collect",
  restaurant_orders_cancel: "cancel",
  restaurant_orders_reopen: "reopen",
};

/** The right that is needed to move an order to this state, whichever state it comes from. */
function findNeededCapability(target: RestaurantOrderStatus): OperationCapability {
  const move = forwardTransitions.find(({ to }) => to === target);
  return neededCapabilities[move?.permission ?? "restaurant_orders_reopen"];
}

/** Whether somebody may move an order of this kind there. Who sends deliveries off also hands over what is fetched at the counter. */
export function mayMoveRestaurantOrder(
  capabilities: RestaurantOperationCapabilities | undefined,
  target: RestaurantOrderStatus,
  source: RestaurantOrderSource,
): boolean {
  const isHandedOver = target === "served" && source === "pickup" && isOperationAllowed(capabilities, "delivery");
  return isHandedOver || isOperationAllowed(capabilities, findNeededCapability(target));
}
