import { useSyncExternalStore } from "react";
import { getRestaurantSchedulePromotion, type PricedDish } from "../schedulePrices";

/** So late, at most, a happy hour begins and ends on a guest's screen. */
const LOOK_EVERY_MS = 5_000;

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

function watchClock(look: () => void): () => void {
  const timer = setInterval(look, LOOK_EVERY_MS);
  return () => clearInterval(timer);
}

const watchNothing = () => () => {};
