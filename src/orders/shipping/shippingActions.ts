import type { OrderActions } from "../card/orderActions";
import type { ShippingDesk } from "./shippingDesk";

/** What can be done about the parcel of an order, on its card and in its menu. */
export function createShippingActions(_desk: ShippingDesk): OrderActions {
  return {};
}
