import { isOrderDueForKitchen } from "../kitchen/release";
import { wasEaten } from "../orders/orderContract";
import { filterRestaurantOrderQueue, hasLeftKitchen, type OrderSourceFilter } from "../orders/orderQueue";
import { getOrderKitchenLines, type RestaurantOrder, wasTicketPrinted } from "../orders/restaurantOrder";
import type { RestaurantOperationCapabilities } from "../staff/operationCapabilities";
import type { KitchenMode, OperationArea } from "./boardView";
import { listAllowedAreas } from "./operationAreas";

/** What somebody has chosen to see on the board. */
export interface BoardFilters {
  area: OperationArea;
  /** The orders that the till sees. */
  channel: OrderSourceFilter;
  showsCanceled: boolean;
  /** Whose orders the room's staff see; empty for all tables. */
  tableId: string;
  /** Whose lines the kitchen sees, or "all". */
  stationId: string;
  kitchenMode: KitchenMode;
}

export const firstFilters: BoardFilters = {
  area: "cashier",
  channel: "table",
  showsCanceled: false,
  tableId: "",
  stationId: "all",
  kitchenMode: "tickets",
};

/** The area's orders, whatever the kitchen has to do with them now. */
export function listAreaOrders(orders: readonly RestaurantOrder[], filters: BoardFilters): RestaurantOrder[] {
  const { area, channel, showsCanceled } = filters;
  const sources = {
    cashier: channel,
    kitchen: "all",
    tables: "table",
    delivery: "delivery",
    pickup: "pickup",
  } as const;
  const queue = filterRestaurantOrderQueue(orders, sources[area], { terminal: showsCanceled ? "canceled" : "open" });
  return area === "kitchen" ? queue.filter((order) => !hasLeftKitchen(order)) : queue;
}

/** The orders that the board shows as tickets. */
export function listTickets(
  areaOrders: readonly RestaurantOrder[],
  { area, stationId }: BoardFilters,
  { now, advancedOperationsEnabled }: { now: number; advancedOperationsEnabled: boolean },
): RestaurantOrder[] {
  const isKitchen = area === "kitchen";
  // The station is chosen in the kitchen, and hides nothing from the till.
  const station = isKitchen ? stationId : "all";
  const tickets = areaOrders
    .filter((order) => !isKitchen || isOrderDueForKitchen(order, now))
    .filter(
      (order) =>
        !advancedOperationsEnabled || getOrderKitchenLines(order, station).length > 0 || hasOldTicket(order, station),
    );
  // Orders that only wait to be taken away come after those to be cooked. At the pass they keep their turn.
  if (isKitchen) return putLast(tickets, ({ restaurantStatus }) => restaurantStatus === "ready");
  // Who serves a table looks for what its present guests have ordered.
  return area === "tables" ? putLast(tickets, (order) => wasEaten(order, now)) : tickets;
}

const putLast = (
  orders: readonly RestaurantOrder[],
  isLast: (order: RestaurantOrder) => boolean,
): RestaurantOrder[] => [...orders.filter((order) => !isLast(order)), ...orders.filter(isLast)];

/** Whether a station that no longer has a dish of the order has one on paper, and would cook it. */
const hasOldTicket = (order: RestaurantOrder, station: string): boolean =>
  wasTicketPrinted(order, station) && order.corrections.some(({ stationId }) => stationId === station);

const areasBySource: Record<RestaurantOrder["restaurantSource"], readonly OperationArea[]> = {
  table: ["tables", "cashier", "kitchen"],
  delivery: ["delivery", "cashier", "kitchen"],
  pickup: ["pickup", "cashier", "kitchen"],
  unknown: [],
};

/** The filters with which an order is visible. Undefined if the profile doesn't see such orders. */
export function findFiltersFor(
  { restaurantSource, restaurantStatus }: RestaurantOrder,
  capabilities: RestaurantOperationCapabilities,
): BoardFilters | undefined {
  const allowed = listAllowedAreas(capabilities).map(({ id }) => id);
  const area = areasBySource[restaurantSource].find((id) => allowed.includes(id));
  if (!area || restaurantSource === "unknown") return undefined;
  return { ...firstFilters, area, channel: restaurantSource, showsCanceled: restaurantStatus === "canceled" };
}
