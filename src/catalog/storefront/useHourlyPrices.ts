import { useSyncExternalStore } from "react";
import { getRestaurantSchedulePromotion, type PricedDish } from "../schedulePrices";

/** So late, at most, a happy hour begins and ends on a guest's screen. */
const LOOK_EVERY_MS = 5_000;

/** Draws a dish's price anew when an offer of the hour begins or ends: guests have the menu open for long. */
export function useHourlyPrices(dish: PricedDish): void {
  const isScheduled = (dish.restaurantMenu?.schedulePrices?.length ?? 0) > 0;
  useSyncExternalStore(isScheduled ? watchClock : watchNothing, () => getRestaurantSchedulePromotion(dish)?.id);
}

function watchClock(look: () => void): () => void {
  const timer = setInterval(look, LOOK_EVERY_MS);
  return () => clearInterval(timer);
}

const watchNothing = () => () => {};
