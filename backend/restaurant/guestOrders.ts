import { toFields } from "../../src/core/rules/cloudValues";
import { holdsReservedStock } from "../../src/pos/cart/staleReservations";
import { hasActivePayments } from "../../src/restaurant/account/restaurantAccount";
import type { RestaurantOrder } from "../../src/restaurant/orders/restaurantOrder";
import { normalizeRestaurantSettings } from "../../src/restaurant/settings/restaurantSettings";
import { isPublicFormRecord } from "../../src/sales/inbox/catalogInbox";
import { getOrderFormAnswers } from "../../src/sales/records/formAnswers";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { findOrAddBuyer } from "../catalogCheckout/soldOrder";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { returnStock } from "../stock/orderStock";
import type { StorePlace } from "../storePlace";
import { returnPaidAhead } from "./accounts/joinAccount";
import { findRestaurant, type Restaurant } from "./openRestaurant";
import {
  addRestaurantOrder,
  changeRestaurantOrder,
  describeStatus,
  findRestaurantOrder,
  type OrderDetails,
  type OrderedLine,
  openShelf,
  returnOrderStock,
  type StoredRestaurantOrder,
} from "./restaurantOrders";

/**
 * Sends what guests have ordered from a restaurant's menu to the kitchen. From then on, the restaurant's order with the
 * same id holds its goods and knows what is paid. The buyer's order only says that it was sent.
 *
 *   paid at the door, by transfer, or talked over ─────────────► kitchen
 *   paid at a gateway ──► holds its goods ──► money arrives ──► kitchen
 */
export function sendToKitchen(
  draft: Draft,
  sent: PlainRecord & { id: string },
  { isRepeated = false } = {},
): StoredRestaurantOrder | undefined {
  const place = { ownerUid: readText(sent, "ownerUid"), storeId: readText(sent, "storeId") };
  const restaurant = findRestaurant(draft, place);
  if (!restaurant) return undefined;
  const lines = readRecords(sent, "items") as OrderedLine[];
  if (holdsReservedStock(sent)) returnStock(openShelf(restaurant), readRecords(sent, "items"));
  const details = describeDetails(restaurant, sent);
  // Guests become customers of the restaurant once they have paid: others may never come.
  const guest = details.paid ? findOrAddBuyer(restaurant.account, sent, draft.now) : {};
  const guestOrder = { id: sent.id, lines, details: { ...details, ...guest } };
  const order = isRepeated
    ? keepUncooked(restaurant, guestOrder, "Su cliente pidió lo mismo de otra forma: devuelve el dinero.")
    : cook(restaurant, guestOrder);
  new PlainDocuments(draft, "").update(BUYER_ORDER_COLLECTION, sent.id, {
    restaurantMode: true,
    status: "processed",
    processedAt: draft.now,
    updatedAt: draft.now,
    quorviOrderId: order.id,
    inventoryReservationState: "consumed",
  });
  return order;
}

/**
 * The statuses of orders in the till's inbox, and of those that are paid but not yet confirmed. Forms, and orders in a
 * till's cart, stay there.
 */
const WAITING = ["pending", "paid"];

/**
 * Lists the orders that came before the store had a kitchen. One for which a restaurant has noted a service came since,
 * and waits because somebody has to look at it first.
 */
export function listWaitingOrders(draft: Draft, place: StorePlace): string[] {
  const root = new PlainDocuments(draft, "");
  const found = WAITING.flatMap((status) => root.find(BUYER_ORDER_COLLECTION, { ...place, status }));
  return found.filter(([, sent]) => !isPublicFormRecord(sent) && !sent.serviceChannel).map(([id]) => id);
}

/** Sends an order to the kitchen, unless somebody has dealt with it in the meantime. */
export function sendWaitingOrder(draft: Draft, id: string): void {
  const sent = new PlainDocuments(draft, "").get(BUYER_ORDER_COLLECTION, id) ?? {};
  if (WAITING.includes(readText(sent, "status"))) sendToKitchen(draft, { ...sent, id });
}

interface GuestOrder {
  id: string;
  lines: OrderedLine[];
  details: OrderDetails;
}

/**
 * Adds the order to the kitchen's. If it is paid but something ran out before the money came, it is kept without being
 * cooked.
 */
function cook(restaurant: Restaurant, order: GuestOrder): StoredRestaurantOrder {
  try {
    return addRestaurantOrder(restaurant, order);
  } catch (error) {
    if (!order.details.paid || !(error instanceof ServiceError)) throw error;
    return keepUncooked(restaurant, order, "Se agotó antes de que llegara el pago: devuelve el dinero.");
  }
}

/** Keeps an order that is paid but won't be cooked, so that the restaurant reads that it has to give the money back. */
function keepUncooked(
  restaurant: Restaurant,
  { id, lines, details }: GuestOrder,
  cancelReason: string,
): StoredRestaurantOrder {
  const canceledAt = restaurant.draft.now;
  const canceled = { ...details, restaurantStatus: "canceled", canceledAt, cancelReason } as const;
  const taken = { items: lines.map(toFields), deltas: [] };
  return addRestaurantOrder(restaurant, { id, lines, details: canceled, taken });
}

/**
 * Returns true if a guest wants their order brought. The menu's plain address doesn't say how they want it. Those who
 * write where they live want it delivered.
 */
export function wantsDelivery(store: PlainRecord, sent: PlainRecord): boolean {
  const { deliveryMode, serviceChannel, customerSnapshot } = sent;
  const { deliveryOrderingEnabled } = normalizeRestaurantSettings(store);
  const namesHome = deliveryOrderingEnabled && readText(toFields(customerSnapshot), "address") !== "";
  // An order that is only talked over has no agreed delivery price yet, so `deliveryMode` can say "pickup" although the
  // guest wants it delivered.
  return deliveryMode === "shipping" || serviceChannel === "delivery" || (serviceChannel === "counter" && namesHome);
}

/** Returns what the restaurant needs to know of what was agreed with the guest. */
function describeDetails({ store, draft }: Restaurant, sent: PlainRecord): OrderDetails {
  const { source, customerSnapshot, paymentMethod, promotion, catalogPayment } = sent;
  const { shipping, extraProfitAmount, restaurantDelivery, formAnswers } = sent;
  const isPaid = sent.paymentStatus === "paid_pending_confirmation";
  const { promisedPrepMinutes } = normalizeRestaurantSettings(store).onlineOrdering;
  const guest = toFields(customerSnapshot);
  const isBrought = wantsDelivery(store, sent);
  const delivery = {
    address: readText(guest, "address"),
    phone: readText(guest, "phone"),
    ...toFields(restaurantDelivery),
  };
  const scheduledFor = readText(delivery, "scheduledFor");
  const total = Number(sent.total);
  return {
    restaurantSource: isBrought ? "delivery" : "pickup",
    catalogOrderId: readText(sent, "id"),
    orderNumber: readText(sent, "orderNumber"),
    customerName: readText(sent, "customerName"),
    customerPhone: readText(guest, "phone"),
    // The answers to the menu's questions are all that guests write for the kitchen.
    orderNote: getOrderFormAnswers({ formAnswers })
      .filter(({ value }) => value)
      .map(({ label, value }) => `${label}: ${value}`)
      .join("\n"),
    source,
    customerId: "",
    customerSnapshot,
    profileNameSnapshot: "Catálogo",
    deliveryMode: isBrought ? "shipping" : "pickup",
    shipping,
    extraProfitAmount,
    total,
    ...(promotion !== undefined && { promotion }),
    ...(isBrought && { restaurantDelivery: delivery }),
    scheduledFor,
    restaurantPromisedPrepMinutes: promisedPrepMinutes,
    restaurantPromisedAt: scheduledFor || addTime(draft.now, promisedPrepMinutes * 60_000),
    paymentMethod,
    ...(catalogPayment !== undefined && { catalogPayment }),
    paymentStatus: isPaid ? "paid" : readText(sent, "paymentStatus"),
    paid: isPaid,
    balanceDue: isPaid ? 0 : total,
  };
}

/** Finds the restaurant's order that a guest's order led to. Undefined if there is none. */
function findGuestOrder(draft: Draft, { orderId, ...place }: GuestOrderPlace) {
  const restaurant = findRestaurant(draft, place);
  if (restaurant?.account.get("orders", orderId)?.restaurantMode !== true) return undefined;
  return { restaurant, ...findRestaurantOrder(restaurant, orderId) };
}

interface GuestOrderPlace {
  ownerUid: string;
  storeId: string;
  orderId: string;
}

/** Returns true while the guest may still change or withdraw the order. Undefined if the order isn't in a kitchen. */
export function isOpenToGuest(draft: Draft, place: GuestOrderPlace): boolean | undefined {
  const found = findGuestOrder(draft, place);
  return found && isUntouched(found.order);
}

/** Returns true while nobody has started the order, printed it, or taken money for it. */
function isUntouched({ restaurantStatus, printCount, items, balanceDue, total }: RestaurantOrder): boolean {
  const isWaiting = items.every(({ kitchen }) => kitchen.status === "queued" || kitchen.status === "held");
  return restaurantStatus === "received" && printCount === 0 && isWaiting && balanceDue === total;
}

export function withdrawGuestOrder(draft: Draft, place: GuestOrderPlace, cancelReason: string): void {
  const found = findGuestOrder(draft, place);
  if (found) cancelOrder(found.restaurant, found.stored, { cancelReason });
}

function cancelOrder(restaurant: Restaurant, stored: StoredRestaurantOrder, changes: PlainRecord): void {
  const canceled = { ...describeStatus("canceled"), ...returnOrderStock(restaurant, stored) };
  const canceledAt = restaurant.draft.now;
  const reason = { reason: "order-withdrawn", movesStock: true };
  changeRestaurantOrder(restaurant, stored.id, { ...canceled, canceledAt, ...changes }, reason);
}

/**
 * Handles money that a gateway has returned to the guest. An order that nobody has started is canceled. One that is
 * being cooked, or was eaten, still has to be paid. Returns false if the order isn't in a kitchen.
 */
export function takeBackGuestPayment(draft: Draft, place: GuestOrderPlace, paymentStatus: string): boolean {
  const found = findGuestOrder(draft, place);
  if (!found) return false;
  const { restaurant, stored, order } = found;
  const { view } = returnPaidAhead(restaurant, readText(stored, "restaurantAccountId"));
  const changes = { paymentStatus, "catalogPayment.status": paymentStatus };
  // The restaurant may have returned the money because its guest paid in another way.
  if (!hasActivePayments(view) && isUntouched({ ...order, balanceDue: order.total })) {
    cancelOrder(restaurant, stored, { ...changes, cancelReason: "La pasarela devolvió el dinero al cliente." });
    return true;
  }
  const reopened = order.restaurantStatus === "closed" ? describeStatus("awaiting_payment") : {};
  changeRestaurantOrder(restaurant, stored.id, { ...changes, ...reopened }, { reason: "payment-returned" });
  return true;
}
