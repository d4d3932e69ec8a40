import { useEffect, useRef } from "react";
import { isOrderDueForKitchen } from "../kitchen/release";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { isOperationAllowed } from "../staff/operationCapabilities";
import type { OperationsBoardProps } from "./boardProps";
import { describeNews, nameOrderPlace } from "./operationNews";

interface ReleasedOrdersProps extends Pick<OperationsBoardProps, "capabilities" | "onNews"> {
  orders: readonly RestaurantOrder[];
  /** The board's clock. */
  now: number;
}

/**
 * Tells the kitchen of an order for later once it is to be cooked. It was announced when it came in, perhaps hours
 * before.
 */
export function useReleasedOrders({ orders, now, capabilities, onNews }: ReleasedOrdersProps): void {
  const waitingIds = useRef<readonly string[]>([]);
  useEffect(() => {
    const received = orders.filter(({ restaurantStatus }) => restaurantStatus === "received");
    const isDue = (order: RestaurantOrder) => isOrderDueForKitchen(order, now);
    const released = received.filter((order) => waitingIds.current.includes(order.id) && isDue(order));
    waitingIds.current = received.filter((order) => !isDue(order)).map(({ id }) => id);
    if (released.length === 0 || !isOperationAllowed(capabilities, "update")) return;
    onNews?.(released.map((order) => describeNews({ kind: "order", place: nameOrderPlace(order) })).join(" "));
  }, [orders, now, capabilities, onNews]);
}
