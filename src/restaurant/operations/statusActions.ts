import type { KitchenLine } from "../kitchen/kitchenLines";
import { getNextRestaurantOrderStatuses, isAwaitingGuest, type RestaurantOrderStatus } from "../orders/orderContract";
import { mayMoveRestaurantOrder } from "../orders/orderMoves";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { isOperationAllowed } from "../staff/operationCapabilities";
import type { BoardView, OperationArea } from "./boardView";

/** Labels of the buttons that move an order to each state. */
const RESTAURANT_STATUS_ACTION_LABELS: Readonly<Record<RestaurantOrderStatus, string>> = {
  received: "Reabrir orden",
  preparing: "Iniciar preparación",
  ready: "Marcar terminado",
  served: "Confirmar entrega a mesa",
  dispatched: "Marcar despachado",
  delivered: "Confirmar entrega",
  awaiting_payment: "Esperar pago",
  closed: "Confirmar pago y cerrar",
  canceled: "Anular orden",
};

export function getStatusActionLabel(
  target: RestaurantOrderStatus,
  { restaurantSource, restaurantStatus }: RestaurantOrder,
): string {
  if (target === "served" && restaurantSource === "pickup") return "Confirmar entrega";
  if (target === "canceled" && isAwaitingGuest(restaurantStatus)) {
    return restaurantSource === "pickup" ? "No se recogió" : "No se entregó";
  }
  return RESTAURANT_STATUS_ACTION_LABELS[target];
}

/** The states to which each area can move orders. */
const areaTargets: Record<OperationArea, readonly RestaurantOrderStatus[]> = {
  kitchen: ["preparing", "ready"],
  tables: ["served", "canceled", "received"],
  delivery: ["dispatched", "delivered", "awaiting_payment", "closed", "canceled", "received"],
  pickup: ["served", "awaiting_payment", "closed", "canceled", "received"],
  cashier: ["dispatched", "delivered", "awaiting_payment", "closed", "canceled", "received"],
};

export function listStatusActions(order: RestaurantOrder, view: BoardView): RestaurantOrderStatus[] {
  const { area, capabilities } = view;
  if (area === "kitchen" && isLedByLines(order, view)) return [];
  return getNextRestaurantOrderStatuses(order)
    .filter((target) => mayMoveRestaurantOrder(capabilities, target, order.restaurantSource))
    .filter((target) => areaTargets[area].includes(target));
}

/**
 * Whether the order follows its lines, and needs no step of its own: the first one that is started starts it, and the
 * last one has yet to be finished. If only sold-out dishes are left, the step is shown, with the reason why it can't be
 * taken.
 */
function isLedByLines({ items, restaurantStatus }: RestaurantOrder, { advancedOperationsEnabled }: BoardView): boolean {
  const isUndecided = restaurantStatus === "received";
  const leads = ({ kitchen: { status } }: KitchenLine) => status !== "ready" && (status !== "missing" || isUndecided);
  return advancedOperationsEnabled && items.some(leads);
}

export const getCourierName = ({ restaurantDelivery }: RestaurantOrder): string =>
  restaurantDelivery?.assignee?.name?.trim() ?? "";

/** Whether the delivery is sent off here. Whoever does that also names the courier. */
export const isSentFromHere = (
  { restaurantSource, restaurantStatus }: RestaurantOrder,
  { area, capabilities }: BoardView,
): boolean =>
  restaurantSource === "delivery" &&
  restaurantStatus !== "canceled" &&
  (area === "delivery" || area === "cashier") &&
  isOperationAllowed(capabilities, "delivery");

/** Whether the order is paid here: accounts are opened where guests are served and pay. */
export const isPaidHere = ({ area, capabilities, takesPayments }: BoardView): boolean =>
  takesPayments && ["cashier", "pickup", "delivery"].includes(area) && isOperationAllowed(capabilities, "accounts");

/** Whether the guests have all that they ordered, and still owe something. */
export const isToBePaid = ({ restaurantStatus, balanceDue }: RestaurantOrder): boolean =>
  ["served", "delivered", "awaiting_payment"].includes(restaurantStatus) && balanceDue !== 0;

/** Whether all lines are done. Restaurants that don't follow the kitchen line by line needn't wait for that. */
export const areLinesComplete = ({ items }: RestaurantOrder, { advancedOperationsEnabled }: BoardView): boolean =>
  !advancedOperationsEnabled || (items.length > 0 && items.every(({ kitchen }) => kitchen.status === "ready"));

/** What has to happen before the order can be moved to this state. */
export function findMoveObstacle(order: RestaurantOrder, target: RestaurantOrderStatus, view: BoardView): string {
  if (target === "ready" && !areLinesComplete(order, view)) {
    return "Todos los artículos deben estar listos y sin faltantes.";
  }
  if (target === "dispatched" && !getCourierName(order)) return "Asigna un domiciliario antes de despachar.";
  return "";
}
