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

interface Payment {
  restaurantAccountId?: unknown;
  restaurantCheckId?: unknown;
}

/** The bill that a payment is for, since guests can pay theirs in parts. Empty for a sale that is a bill of its own. */
export const getBillId = ({ restaurantAccountId, restaurantCheckId }: Payment): string =>
  restaurantAccountId ? `${restaurantAccountId}/${restaurantCheckId}` : "";
