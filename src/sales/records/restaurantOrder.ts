import type { Fields } from "../../core/rules/cloudValues";
import { toLowerText, toText } from "../../core/rules/text";

const SOURCES = ["table", "pickup", "delivery", "counter"];

/** On one line of an order. */
export const MOST_OF_A_DISH = 99;

/** One that the kitchen cooks for, in contrast to what is charged directly. */
export function isRestaurantOrder({ restaurantMode, restaurantStatus, restaurantSource }: Fields): boolean {
  const isInKitchen = toText(restaurantStatus).trim() !== "";
  return restaurantMode === true || (isInKitchen && SOURCES.includes(toLowerText(restaurantSource).trim()));
}
