import { useSyncExternalStore } from "react";
import { getRestaurantSchedulePromotion, type PricedDish } from "../../goods/menu/schedulePrices";
import { watchClock } from "../../ui/useMinute";

/**
 * Draws the prices of dishes again when an offer for certain hours begins or ends, because guests keep the menu open
 * for long. Returns the ids of the offers that apply now.
 */
export function useHourlyPrices(...dishes: readonly PricedDish[]): string {
  const scheduled = dishes.filter(({ restaurantMenu }) => (restaurantMenu?.schedulePrices?.length ?? 0) > 0);
  return useSyncExternalStore(scheduled.length > 0 ? watchClock : watchNothing, () =>
    scheduled.map((dish) => getRestaurantSchedulePromotion(dish)?.id ?? "").join(),
  );
}

const watchNothing = () => () => {};
