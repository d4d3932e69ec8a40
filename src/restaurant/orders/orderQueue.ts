import { firstText } from "../../core/rules/text";
import { getRestaurantOrderSource, getRestaurantOrderStatus, type RestaurantOrderStatus } from "./orderContract";

/** "all" lists every order whose source is known. */
export type OrderSourceFilter = "all" | "table" | "pickup" | "delivery";

interface QueueOptions {
  /** The open ones, those that were canceled, or every one. */
  terminal?: "open" | "canceled" | "all";
}

/** Whether nobody has anything left to do with the order. */
export const isOrderOver = ({ restaurantStatus }: { restaurantStatus: RestaurantOrderStatus }): boolean =>
  restaurantStatus === "closed" || restaurantStatus === "canceled";

/** Whether the kitchen is done with the order: it is at the table, where guests may stay for hours, or on its way. */
export const hasLeftKitchen = ({ restaurantStatus }: { restaurantStatus: RestaurantOrderStatus }): boolean =>
  ["served", "dispatched", "delivered", "awaiting_payment"].includes(restaurantStatus);

interface QueuedOrder {
  createdAt?: unknown;
  submittedAt?: unknown;
  date?: unknown;
}

/** The oldest first. Those without a time come last. */
export function filterRestaurantOrderQueue<Order extends QueuedOrder>(
  orders: readonly Order[],
  source: OrderSourceFilter = "all",
  { terminal = "open" }: QueueOptions = {},
): Order[] {
  return orders
    .filter((order) => isWanted(order, source, terminal))
    .map((order) => ({ order, time: getOrderTime(order) }))
    .sort((one, other) => (one.time === other.time ? 0 : one.time - other.time))
    .map(({ order }) => order);
}

function isWanted(order: QueuedOrder, source: OrderSourceFilter, terminal: QueueOptions["terminal"]): boolean {
  const restaurantStatus = getRestaurantOrderStatus(order);
  if (terminal === "canceled" && restaurantStatus !== "canceled") return false;
  if (terminal === "open" && isOrderOver({ restaurantStatus })) return false;
  const orderSource = getRestaurantOrderSource(order);
  return source === "all" ? orderSource !== "unknown" : orderSource === source;
}

function getOrderTime({ createdAt, submittedAt, date }: QueuedOrder): number {
  const time = Date.parse(firstText(createdAt, submittedAt, date));
  return time > 0 ? time : Number.POSITIVE_INFINITY;
}
