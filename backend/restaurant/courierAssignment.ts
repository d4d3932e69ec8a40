import { toFields } from "../../src/core/rules/cloudValues";
import { hasSameContent } from "../../src/core/rules/fingerprint";
import { asArray, sanitizePlainText } from "../../src/core/rules/text";
import type { RestaurantOrder } from "../../src/restaurant/orders/restaurantOrder";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import type { StaffAtWork } from "./openRestaurant";
import { changeRestaurantOrder, findRestaurantOrder } from "./restaurantOrders";

/** The most steps that a delivery keeps. The last ones stay, since its courier may change a few times. */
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
  // The same was asked for before, and the answer was lost.
  if (hasSameContent(toFields(order.restaurantDelivery).assignee, assignee)) {
    return { restaurantDelivery: order.restaurantDelivery };
  }
  const restaurantDelivery = noteDeliveryStep(staff, { ...order.restaurantDelivery, assignee }, "assigned");
  changeRestaurantOrder(staff, stored.id, { restaurantDelivery }, { reason: "courier-assigned" });
  return { restaurantDelivery };
}

/** Returns the delivery with one more step in its history. */
export function noteDeliveryStep(
  { draft, profile }: StaffAtWork,
  delivery: NonNullable<RestaurantOrder["restaurantDelivery"]>,
  type: "assigned" | "dispatched" | "delivered" | "undelivered",
): PlainRecord {
  const { now } = draft;
  const courierName = delivery.assignee?.name ?? "";
  const step = { id: draft.newId(), type, courierName, profileName: profile.name, at: now };
  // When another courier takes over on the way, the delivery stays on its way.
  const isOnItsWay = type === "assigned" && delivery.status === "dispatched";
  return {
    ...delivery,
    status: isOnItsWay ? delivery.status : type,
    [`${type}At`]: now,
    history: [...asArray(delivery.history), step].slice(-MOST_STEPS),
  };
}
