import type { RestaurantOrder } from "../../orders/restaurantOrder";

interface KitchenPassProps {
  orders: readonly RestaurantOrder[];
}

/** In place of the tickets: which of them are complete. */
export function KitchenPass(_props: KitchenPassProps) {
  return null;
}
