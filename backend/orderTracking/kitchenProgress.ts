/*
 * Turns a restaurant order's status into the label, color and timeline that its guest sees. The
 * stored status is first corrected for orders closed on their way, then looked up in a table whose
 * rank decides which steps are done. Canceled orders leave early with a timeline of their own. The
 * times of cooking come from the single dishes, those of the delivery from the order.
 */
import { type Fields, toFields } from "../../src/core/rules/cloudValues";
import { asArray, toText } from "../../src/core/rules/text";
import {
  getRestaurantOrderSource,
  getRestaurantOrderStatus,
  type RestaurantOrderStatus,
} from "../../src/restaurant/orders/orderContract";
import type { PlainRecord } from "../firestore/values";
import type { OrderRecords } from "./orderRecords";
import { describeReceipt, endEarly, type Progress, toTimeline } from "./orderSteps";

const BLUE = "#1d4ed8";
const GREEN = "#047857";
/**
 * Four statuses share this entry, and its rank is also what marks an order as delivered below.
 */
const delivered = { statusLabel: "Entregado", statusColor: GREEN, rank: 5 };

/** What guests read about each status. What they still owe isn't shown: it is between them and the restaurant. */
const STATES: Record<RestaurantOrderStatus, { statusLabel: string; statusColor: string; rank: number }> = {
  received: { statusLabel: "Recibido por el restaurante", statusColor: "#b45309", rank: 0 },
  preparing: { statusLabel: "En preparación", statusColor: BLUE, rank: 1 },
  ready: { statusLabel: "Listo", statusColor: BLUE, rank: 2 },
  dispatched: { statusLabel: "En camino", statusColor: BLUE, rank: 3 },
  served: delivered,
  delivered,
  awaiting_payment: delivered,
  closed: delivered,
  canceled: { statusLabel: "Cancelado", statusColor: "#b91c1c", rank: -1 },
};

/** Describes how far a kitchen is with an order that a guest has sent from the menu. */
export function describeKitchenProgress(records: OrderRecords): Progress {
  const order: PlainRecord = records.storeOrder ?? {};
  const delivery = toFields(order.restaurantDelivery);
  const stored = getRestaurantOrderStatus(order);
  // A restaurant may close a paid order once it has left. That doesn't say that it has arrived.
  const isClosedOnItsWay = stored === "closed" && delivery.status === "dispatched";
  // A closed order whose delivery is still "dispatched" gets rank 3 instead of 5: "En camino" is
  // done and "Entregado" isn't, yet the order is terminal, as no further step is expected.
  const status = isClosedOnItsWay ? "dispatched" : stored;
  const { statusLabel, statusColor, rank } = STATES[status];
  if (status === "canceled") {
    const timeline = endEarly(records, statusLabel, order.canceledAt);
    return { statusId: status, statusLabel, statusColor, terminal: true, timeline };
  }
  const isBrought = getRestaurantOrderSource(order) === "delivery";
  const cooked = asArray(order.items).map((item) => toFields(toFields(item).kitchen));
  const isDelivered = rank === delivered.rank;
  // Served, awaiting_payment and closed all give the id "delivered", so whoever compares ids sees
  // no change when a guest pays after the meal.
  return {
    statusId: isDelivered ? "delivered" : status,
    statusLabel: status === "ready" && !isBrought ? "Listo para recoger" : statusLabel,
    statusColor,
    terminal: isDelivered || isClosedOnItsWay,
    timeline: toTimeline([
      describeReceipt(records),
      { id: "preparing", label: "En preparación", isDone: rank >= 1, at: findTimes(cooked, "startedAt").at(0) },
      { id: "ready", label: "Listo", isDone: rank >= 2, at: findTimes(cooked, "readyAt").at(-1) },
      isBrought && { id: "shipped", label: "En camino", isDone: rank >= 3, at: delivery.dispatchedAt },
      { id: "delivered", label: "Entregado", isDone: isDelivered, at: delivery.deliveredAt },
    ]),
  };
}

/**
 * Sorts the times as text, so the first is when cooking began and the last when the final dish was
 * ready. Dishes without a time are left out; if none has one, the step gets undefined.
 */
const findTimes = (cooked: readonly Fields[], name: string): string[] =>
  cooked
    .map((kitchen) => toText(kitchen[name]))
    .filter(Boolean)
    .sort();
