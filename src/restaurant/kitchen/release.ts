import type { RestaurantOrder } from "../orders/restaurantOrder";

type OrderedAhead = Pick<RestaurantOrder, "scheduledFor" | "restaurantPromisedPrepMinutes">;

const MINUTE_MS = 60_000;
const USUAL_LEAD_MINUTES = 25;

/** When the kitchen begins with an order for later. Undefined for one that it may have at once. */
export function getKitchenReleaseTime({
  scheduledFor,
  restaurantPromisedPrepMinutes,
}: OrderedAhead): number | undefined {
  const time = Date.parse(scheduledFor);
  if (Number.isNaN(time)) return undefined;
  const leadMinutes = Math.max(1, restaurantPromisedPrepMinutes || USUAL_LEAD_MINUTES);
  return time - leadMinutes * MINUTE_MS;
}

export function isOrderDueForKitchen(order: OrderedAhead, now = Date.now()): boolean {
  return now >= (getKitchenReleaseTime(order) ?? 0);
}
