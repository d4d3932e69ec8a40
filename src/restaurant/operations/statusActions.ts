import type { KitchenLine } from "../kitchen/kitchenLines";
import { getNextRestaurantOrderStatuses, type RestaurantOrderStatus } from "../orders/orderContract";
import { mayMoveRestaurantOrder } from "../orders/orderMoves";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { isOperationAllowed } from "../staff/operationCapabilities";
import type { BoardView, OperationArea } from "./boardView";

/** What the button says that moves an order there. */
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

export function getStatusActionLabel(target: RestaurantOrderStatus, { restaurantSource }: RestaurantOrder): string {
  if (target === "served" && restaurantSource === "pickup") return "Confirmar entrega";
  return RESTAURANT_STATUS_ACTION_LABELS[target];
}

/** Each kind of work moves orders only as far as it goes itself. */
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
 * Its lines say how far it is: the first that is started has it prepared, and the last one is still to be finished. Where only
 * dishes that ran out are left, somebody has to know why it can't be.
 */
function isLedByLines({ items, restaurantStatus }: RestaurantOrder, { advancedOperationsEnabled }: BoardView): boolean {
  const isUndecided = restaurantStatus === "received";
  const leads = ({ kitchen: { status } }: KitchenLine) => status !== "ready" && (status !== "missing" || isUndecided);
  return advancedOperationsEnabled && items.some(leads);
}

export const getCourierName = ({ restaurantDelivery }: RestaurantOrder): string =>
  restaurantDelivery?.assignee?.name?.trim() ?? "";

/** Whoever sends deliveries off also says who takes them along. */
export const isSentFromHere = ({ restaurantSource }: RestaurantOrder, { area, capabilities }: BoardView): boolean =>
  restaurantSource === "delivery" &&
  (area === "delivery" || area === "cashier") &&
  isOperationAllowed(capabilities, "delivery");

/** Whoever keeps the accounts opens them where guests are served and pay. */
export const isPaidHere = ({ area, capabilities, takesPayments }: BoardView): boolean =>
  takesPayments && ["cashier", "pickup", "delivery"].includes(area) && isOperationAllowed(capabilities, "accounts");

/** Its guests have all that they ordered, and still owe something. */
export const isToBePaid = ({ restaurantStatus, balanceDue }: RestaurantOrder): boolean =>
  ["served", "delivered", "awaiting_payment"].includes(restaurantStatus) && balanceDue !== 0;

/** Where the kitchen is followed line by line, an order is done once each of its lines is. */
export const areLinesComplete = ({ items }: RestaurantOrder, { advancedOperationsEnabled }: BoardView): boolean =>
  !advancedOperationsEnabled || (items.length > 0 && items.every(({ kitchen }) => kitchen.status === "ready"));

/** What has to happen before an order may be moved there. */
export function findMoveObstacle(order: RestaurantOrder, target: RestaurantOrderStatus, view: BoardView): string {
  if (target === "ready" && !areLinesComplete(order, view)) {
    return "Todos los artículos deben estar listos y sin faltantes.";
  }
  if (target === "dispatched" && !getCourierName(order)) return "Asigna un domiciliario antes de despachar.";
  return "";
}
