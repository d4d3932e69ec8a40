import { readRawRestaurantSettings } from "../../src/core/rules/restaurantMode";
import {
  describeClosedHours,
  describeUnservedDish,
  readOrderingHours,
} from "../../src/restaurant/settings/orderingHours";
import type { OpenShop } from "./openShop";
import type { PricedCart } from "./priceCart";
import { refuseOrder } from "./refusals";

/**
 * Refuses an order while a restaurant is closed, or for dishes that it doesn't serve at that time, such as breakfast at
 * night. Other stores send what was ordered once they open.
 */
export function checkServiceHours(
  { store, isRestaurant, now }: Pick<OpenShop, "store" | "isRestaurant" | "now">,
  { lines }: Pick<PricedCart, "lines">,
  scheduledFor = "",
): void {
  if (!isRestaurant) return;
  const hours = readOrderingHours(readRawRestaurantSettings(store));
  const closed = describeClosedHours(hours, { now, scheduledFor });
  if (closed) throw refuseOrder("closed", closed);
  const unserved = describeUnservedDish(hours, lines, { now, scheduledFor });
  if (unserved) throw refuseOrder("cart", unserved);
}
