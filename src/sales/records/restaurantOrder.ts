import type { Fields } from "../../core/rules/cloudValues";
import { toLowerText, toText } from "../../core/rules/text";

const SOURCES = ["table", "pickup", "delivery", "counter"];

/** The largest quantity of a dish on one line of an order. */
export const MOST_OF_A_DISH = 99;

/** Whether the kitchen cooks for this order, and nobody just charges it. */
export function isRestaurantOrder({ restaurantMode, restaurantStatus, restaurantSource }: Fields): boolean {
  const isInKitchen = toText(restaurantStatus).trim() !== "";
  return restaurantMode === true || (isInKitchen && SOURCES.includes(toLowerText(restaurantSource).trim()));
}
