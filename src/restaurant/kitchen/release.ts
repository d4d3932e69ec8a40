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

/** Whether the kitchen has to do with the order now: its time has come, or somebody has begun with it before. */
export function isOrderDueForKitchen(
  order: OrderedAhead & Pick<RestaurantOrder, "restaurantStatus">,
  now = Date.now(),
): boolean {
  return ["preparing", "ready"].includes(order.restaurantStatus) || now >= (getKitchenReleaseTime(order) ?? 0);
}
