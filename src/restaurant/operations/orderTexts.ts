import { createDateStyle } from "../../core/rules/dateTexts";
import { toTimestampMs } from "../../core/rules/timestamps";
import type { StatusTone } from "../../ui/controls/statusTones";
import type { RestaurantOrderStatus } from "../orders/orderContract";
import { nameOrderTable, type RestaurantOrder } from "../orders/restaurantOrder";

/** Who the order is for: the name that is called out once it is ready. */
export function getOrderTitle(
  order: Pick<RestaurantOrder, "restaurantSource" | "tableLabel" | "tableNumber" | "customerName">,
): string {
  if (order.restaurantSource === "table") return nameOrderTable(order);
  return order.customerName || (order.restaurantSource === "pickup" ? "Para llevar" : "Domicilio");
}

/** The colour of an order's state. Amber is being cooked, and green may leave the kitchen. */
export function getOrderTone(status: RestaurantOrderStatus): StatusTone {
  if (status === "canceled") return "danger";
  if (status === "ready") return "success";
  return status === "preparing" ? "warning" : "neutral";
}

const momentStyle = createDateStyle({ day: "numeric", month: "short", hour: "2-digit", minute: "2-digit" });

/** "25 dic, 07:30 p. m."; empty for what isn't a time. */
export function formatOperationTime(moment: string): string {
  const time = toTimestampMs(moment);
  return time === undefined ? "" : momentStyle.format(time);
}
