import { useSyncExternalStore } from "react";
import { getRestaurantSchedulePromotion, type PricedDish } from "../../goods/menu/schedulePrices";
import { watchClock } from "../../ui/useMinute";

/**
 * Draws the prices of dishes anew when an offer of the hour begins or ends: guests have the menu open for long. Gives the
 * offers that are in force.
 */
export function useHourlyPrices(...dishes: readonly PricedDish[]): string {
  const scheduled = dishes.filter(({ restaurantMenu }) => (restaurantMenu?.schedulePrices?.length ?? 0) > 0);
  return useSyncExternalStore(scheduled.length > 0 ? watchClock : watchNothing, () =>
    scheduled.map((dish) => getRestaurantSchedulePromotion(dish)?.id ?? "").join(),
  );
}

const watchNothing = () => () => {};
