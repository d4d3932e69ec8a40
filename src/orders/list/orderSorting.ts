import type { Fields } from "../../core/rules/cloudValues";
import { toValidDate } from "../../core/rules/text";
import { getOperationalDate } from "../../pos/records/orderDates";
import { type OrderRow, readModifiedDate } from "./orderRow";

export type OrderSortMode = "recent" | "oldest" | "modifiedRecent";

/** In the order of the menu; the first is what a person finds. */
export const orderSortModes: readonly { id: OrderSortMode; label: string }[] = [
  { id: "recent", label: "Más recientes" },
  { id: "oldest", label: "Más antiguos" },
  { id: "modifiedRecent", label: "Modificados recientemente" },
];

export function normalizeOrderSortMode(mode: unknown): OrderSortMode {
  return orderSortModes.find(({ id }) => id === mode)?.id ?? "recent";
}

export function getNextOrderSortMode(mode: OrderSortMode): OrderSortMode {
  const place = orderSortModes.findIndex(({ id }) => id === mode);
  return normalizeOrderSortMode(orderSortModes[place + 1]?.id);
}

export const getOrderSortDate = (order: Fields): Date => toValidDate(getOperationalDate(order));
export const getOrderModifiedDate = (order: Fields): Date => toValidDate(readModifiedDate(order));

const getTime: Record<OrderSortMode, (row: OrderRow) => string> = {
  recent: ({ soldAt }) => soldAt,
  oldest: ({ soldAt }) => soldAt,
  modifiedRecent: ({ modifiedAt }) => modifiedAt,
};

/** Rows of one time stay in the list's order. What has no date is the oldest. */
export function sortOrders(rows: readonly OrderRow[], mode: OrderSortMode): OrderRow[] {
  const read = getTime[mode];
  const later = mode === "oldest" ? 1 : -1;
  return rows.toSorted((first, second) => {
    const [time, other] = [read(first), read(second)];
    return time === other ? 0 : time > other ? later : -later;
  });
}
