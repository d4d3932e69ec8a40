import { toFields } from "../../src/core/rules/cloudValues";
import { hasSameContent } from "../../src/core/rules/fingerprint";
import { asArray, sanitizePlainText } from "../../src/core/rules/text";
import type { RestaurantOrder } from "../../src/restaurant/orders/restaurantOrder";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import type { StaffAtWork } from "./openRestaurant";
import { changeRestaurantOrder, findRestaurantOrder } from "./restaurantOrders";

/** Of a delivery's steps, the last ones: a courier may change a few times. */
const MOST_STEPS = 30;

/** Hands a delivery to a courier, or to another one while it is on its way. */
export function assignCourier(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { stored, order } = findRestaurantOrder(staff, readText(request, "orderId"));
  if (order.restaurantSource !== "delivery") throw refuse("Este pedido no es un domicilio.");
  if (["delivered", "awaiting_payment", "closed", "canceled"].includes(order.restaurantStatus)) {
    throw refuse("Este domicilio ya terminó.");
  }
  const name = sanitizePlainText(request.courierName, 100);
  if (name.length < 2) throw new ServiceError("INVALID_ARGUMENT", "Escribe el nombre del domiciliario.");
  const assignee = { name, phone: sanitizePlainText(request.courierPhone, 40) };
  // Asked for again after a lost answer.
  if (hasSameContent(toFields(order.restaurantDelivery).assignee, assignee)) {
    return { restaurantDelivery: order.restaurantDelivery };
  }
  const restaurantDelivery = noteDeliveryStep(staff, { ...order.restaurantDelivery, assignee }, "assigned");
  changeRestaurantOrder(staff, stored.id, { restaurantDelivery }, { reason: "courier-assigned" });
  return { restaurantDelivery };
}

/** The delivery with a step more in its history. */
export function noteDeliveryStep(
  { draft, profile }: StaffAtWork,
  delivery: NonNullable<RestaurantOrder["restaurantDelivery"]>,
  type: "assigned" | "dispatched" | "delivered",
): PlainRecord {
  const { now } = draft;
  const courierName = delivery.assignee?.name ?? "";
  const step = { id: draft.newId(), type, courierName, profileName: profile.name, at: now };
  // Another courier takes over on the way: the delivery doesn't come back for that.
  const isOnItsWay = type === "assigned" && delivery.status === "dispatched";
  return {
    ...delivery,
    status: isOnItsWay ? delivery.status : type,
    [`${type}At`]: now,
    history: [...asArray(delivery.history), step].slice(-MOST_STEPS),
  };
}
