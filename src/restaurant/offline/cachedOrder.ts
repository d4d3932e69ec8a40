import { cutText, sanitizePlainText } from "../../core/rules/text";
import type { KitchenLine } from "../kitchen/kitchenLines";
import type { OrderCorrection } from "../orders/corrections";
import { isOrderOver } from "../orders/orderQueue";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { sanitizeRestaurantId } from "./cleanValues";

const MOST_LINES = 120;
/** Room for what a waiter can write, for a guest's answers to the menu's questions, and for the allergies of a combo. */
const LONGEST_NOTE = 2_000;

/** What a device keeps of an order: all that the kitchen needs, and nothing else about the customer. */
export function normalizeCachedRestaurantOrder(order: RestaurantOrder) {
  const { lastCorrection } = order;
  return {
    id: sanitizeRestaurantId(order.id),
    orderNumber: sanitizePlainText(order.orderNumber, 80),
    restaurantMode: true,
    restaurantSource: order.restaurantSource,
    restaurantStatus: isOrderOver(order) ? "received" : order.restaurantStatus,
    tableId: sanitizeRestaurantId(order.tableId, 120),
    tableNumber: sanitizePlainText(order.tableNumber, 40),
    tableLabel: sanitizePlainText(order.tableLabel, 80),
    declaredAllergens: order.declaredAllergens,
    orderNote: cutText(order.orderNote, LONGEST_NOTE),
    createdAt: cutText(order.createdAt, 50),
    updatedAt: cutText(order.updatedAt, 50),
    scheduledFor: cutText(order.scheduledFor, 50),
    restaurantPromisedAt: cutText(order.restaurantPromisedAt, 50),
    restaurantPromisedPrepMinutes: Math.min(360, Math.round(order.restaurantPromisedPrepMinutes)),
    paymentStatus: sanitizeRestaurantId(order.paymentStatus, 40),
    paid: order.paid,
    // A missing balance must not become 0, which would say that the order is paid.
    balanceDue: order.balanceDue === null ? null : Math.max(0, order.balanceDue),
    total: order.total,
    printCount: order.printCount,
    printedStations: order.printedStations,
    lastPrintedAt: cutText(order.lastPrintedAt, 50),
    cancelReason: sanitizePlainText(order.cancelReason, 240),
    lastCorrection: lastCorrection && normalizeCachedCorrection(lastCorrection),
    corrections: order.corrections.map(normalizeCachedCorrection),
    items: order.items.slice(0, MOST_LINES).map(normalizeCachedOrderLine),
    restaurantOfflineCache: true,
  };
}

const normalizeCachedCorrection = (correction: OrderCorrection): OrderCorrection => ({
  ...correction,
  lineId: sanitizeRestaurantId(correction.lineId, 120),
  productName: sanitizePlainText(correction.productName, 120),
  reason: sanitizePlainText(correction.reason, 180),
});

/** The line as it is stored. Its kitchen state was limited when it was read. */
function normalizeCachedOrderLine(line: KitchenLine) {
  return {
    productId: sanitizeRestaurantId(line.productId, 120),
    lineId: sanitizeRestaurantId(line.lineId, 120),
    lineIndex: line.lineIndex,
    name: sanitizePlainText(line.name, 120),
    variantName: sanitizePlainText(line.variantName, 100),
    addonNames: line.addonNames.slice(0, 30).map((name) => sanitizePlainText(name, 80)),
    comboDishes: line.comboDishes.map((name) => sanitizePlainText(name, 120)),
    allergens: line.allergens.map((name) => sanitizePlainText(name, 80)),
    allergyNote: sanitizePlainText(line.allergyNote, LONGEST_NOTE),
    quantity: line.quantity,
    subtotal: line.subtotal,
    kitchen: line.kitchen,
  };
}
