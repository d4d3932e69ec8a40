import type { RestaurantOrder } from "../../orders/restaurantOrder";

interface KitchenSummaryProps {
  orders: readonly RestaurantOrder[];
  /** The chosen one, or "all". */
  stationId: string;
}

/** In place of the tickets: how many of each dish are to be made. */
export function KitchenSummary(_props: KitchenSummaryProps) {
  return null;
}
