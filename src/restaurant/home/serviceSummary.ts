import type { RestaurantTable } from "../operations/operationsState";
import { countTables } from "../operations/tables/occupiedTables";
import type { RestaurantOrder } from "../orders/restaurantOrder";

/** How much of the service is under way. */
export interface ServiceSummary {
  received: number;
  preparing: number;
  ready: number;
  /** Missing if the profile may not see the tables. */
  occupiedTables?: number;
}

export function summarizeRestaurantService(
  orders: readonly Pick<RestaurantOrder, "restaurantStatus">[],
  tables?: readonly Pick<RestaurantTable, "operationalStatus">[],
): ServiceSummary {
  const count = (status: RestaurantOrder["restaurantStatus"]) =>
    orders.filter(({ restaurantStatus }) => restaurantStatus === status).length;
  return {
    received: count("received"),
    preparing: count("preparing"),
    ready: count("ready"),
    occupiedTables: tables && countTables(tables).occupied,
  };
}
