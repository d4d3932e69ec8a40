import {
  isOperationAllowed,
  type OperationCapability,
  type RestaurantOperationCapabilities,
} from "../staff/operationCapabilities";
import type { RestaurantOrderSource, RestaurantOrderStatus } from "./orderContract";

const neededCapability: Record<RestaurantOrderStatus, OperationCapability> = {
  received: "reopen",
  preparing: "update",
  ready: "update",
  served: "serve",
  dispatched: "delivery",
  delivered: "delivery",
  awaiting_payment: "collect",
  closed: "collect",
  canceled: "cancel",
};

/** Whether somebody may move an order of this kind there. Who sends deliveries off also hands over what is fetched at the counter. */
export function mayMoveRestaurantOrder(
  capabilities: RestaurantOperationCapabilities | undefined,
  target: RestaurantOrderStatus,
  source: RestaurantOrderSource,
): boolean {
  const isHandedOver = target === "served" && source === "pickup" && isOperationAllowed(capabilities, "delivery");
  return isHandedOver || isOperationAllowed(capabilities, neededCapability[target]);
}
