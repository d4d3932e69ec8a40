import type { StatusTone } from "../../../ui/controls/statusTones";
import type { RestaurantOrder } from "../../orders/restaurantOrder";
import type { RestaurantTable } from "../operationsState";

export const tableStatuses: Record<RestaurantTable["operationalStatus"], { label: string; tone: StatusTone }> = {
  free: { label: "Libre", tone: "success" },
  occupied: { label: "Ocupada", tone: "warning" },
  waiting: { label: "Esperando elecciones", tone: "warning" },
  ready: { label: "Elecciones listas", tone: "info" },
  requesting_check: { label: "Solicita cuenta", tone: "danger" },
  other: { label: "Disponible", tone: "warning" },
};

export const nameTable = ({ label, tableCode }: Pick<RestaurantTable, "label" | "tableCode">): string =>
  label || `Mesa ${tableCode}`;

type OrderPlace = Pick<RestaurantOrder, "tableId" | "tableNumber" | "tableLabel">;
type TableNames = Pick<RestaurantTable, "id" | "tableCode" | "label">;

/** Older orders know their table by its code or its name only. Where both have an id, it alone decides. */
export function orderMatchesTable(order: OrderPlace, table: TableNames): boolean {
  return (
    isSameName(order.tableId, table.id) ??
    isSameName(order.tableNumber, table.tableCode) ??
    isSameName(order.tableLabel, table.label) ??
    false
  );
}

/** Undefined if one of the names isn't known. */
function isSameName(one: string, other: string): boolean | undefined {
  const [name, otherName] = [one.trim(), other.trim()];
  if (!name || !otherName) return undefined;
  return name === otherName || name.toLocaleLowerCase("es") === otherName.toLocaleLowerCase("es");
}

/**
 * The table with what this device knows of its orders by now: its own changes, and what came since the tables were read. Not all orders
 * may have been loaded.
 */
export function updateTable(
  table: RestaurantTable,
  orders: readonly OrderPlace[],
  areAllLoaded: boolean,
): RestaurantTable {
  const { openOrderCount: earlierCount, operationalStatus } = table;
  const count = orders.filter((order) => orderMatchesTable(order, table)).length;
  const openOrderCount = areAllLoaded ? count : Math.max(count, earlierCount);
  if (operationalStatus === "free" && openOrderCount > 0)
    return { ...table, openOrderCount, operationalStatus: "occupied" };
  const hasLeft = operationalStatus === "occupied" && earlierCount > 0 && openOrderCount === 0;
  return { ...table, openOrderCount, operationalStatus: hasLeft ? "free" : operationalStatus };
}

/** Counts the tables. One whose state isn't known is neither free nor occupied. */
export function countTables(tables: readonly Pick<RestaurantTable, "operationalStatus">[]) {
  const count = (...statuses: string[]) =>
    tables.filter(({ operationalStatus }) => statuses.includes(operationalStatus)).length;
  return { free: count("free"), occupied: count("occupied", "waiting", "ready", "requesting_check") };
}
