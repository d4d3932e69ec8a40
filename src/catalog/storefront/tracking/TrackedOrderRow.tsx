/*
 * Draws orders as a bordered list in which each row is one wide button. Pressing a row hands its
 * whole order to onOpen, and the list passes the mode and the handler on to its rows unchanged.
 */
import { ChevronRight } from "lucide-react";
import { formatMoney } from "../../../core/rules/money";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import { OrderStatusChip } from "./OrderStatusChip";
import { formatTrackingDate, getOrderName } from "./orderTexts";
import type { TrackedOrder } from "./trackedOrder";

interface TrackedOrderRowProps {
  order: TrackedOrder;
  restaurantMode?: boolean;
  onOpen: (order: TrackedOrder) => void;
}

/**
 * The total is hidden on narrow screens and appears from the sm breakpoint up.
 */
export function TrackedOrderRow({ order, restaurantMode = false, onOpen }: TrackedOrderRowProps) {
  return (
    <button
      type="button"
      onClick={() => onOpen(order)}
      className="flex min-h-16 w-full items-center gap-3 px-4 py-3 text-left hover:bg-surface-2"
    >
      <span className="flex min-w-0 flex-1 flex-col items-start gap-2 sm:flex-row sm:items-center sm:justify-between">
        <span className="min-w-0">
          <span className="flex flex-wrap items-baseline gap-x-1.5 font-semibold">
            {restaurantMode ? "Pedido" : "Orden"}
            <CopyableOrderNumber value={getOrderName(order)} />
          </span>
          <span className="block text-muted text-small">{formatTrackingDate(order.createdAt)}</span>
        </span>
        <OrderStatusChip order={order} />
      </span>
      <span className="hidden whitespace-nowrap font-semibold tabular-nums sm:block">{formatMoney(order.total)}</span>
      <ChevronRight size={18} aria-hidden className="shrink-0 text-muted" />
    </button>
  );
}

/**
 * Picked from the row's props, so that the two can't drift apart.
 */
interface TrackedOrderListProps extends Pick<TrackedOrderRowProps, "restaurantMode" | "onOpen"> {
  orders: readonly TrackedOrder[];
}

/**
 * The rest object holds what every row shares. Order ids serve as keys and must be unique within
 * the list. An empty list still draws its border, which is why RememberedOrdersDialog checks the
 * length first.
 */
export function TrackedOrderList({ orders, ...row }: TrackedOrderListProps) {
  return (
    <ul className="divide-y divide-line overflow-hidden rounded-card border border-line">
      {orders.map((order) => (
        <li key={order.id}>
          <TrackedOrderRow {...row} order={order} />
        </li>
      ))}
    </ul>
  );
}
