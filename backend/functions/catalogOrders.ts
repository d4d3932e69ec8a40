import { toFields } from "../../src/core/rules/cloudValues";
import { generateOrderCode } from "../../src/core/rules/codes";
import { toText } from "../../src/core/rules/text";
import type { ServiceChannel } from "../../src/goods/menu/menuData";
import { normalizeRestaurantSettings } from "../../src/restaurant/settings/restaurantSettings";
import { type Buyer, findBuyer, sendTo } from "../catalogCheckout/buyers";
import { BUYER_ORDER_COLLECTION, placeCatalogOrder } from "../catalogCheckout/catalogOrders";
import { requirePickup } from "../catalogCheckout/checkoutPrices";
import { readSession, SESSION_COLLECTION } from "../catalogCheckout/checkoutSessions";
import { countingWrongCodes } from "../catalogCheckout/codeGuesses";
import { findDeliveryQuote, quotesDeliveries } from "../catalogCheckout/deliveryQuotes";
import { releaseReservation } from "../catalogCheckout/gatewayPayments";
import { type OpenShop, openShop } from "../catalogCheckout/openShop";
import { type OrderKey, openOrderKey } from "../catalogCheckout/orderKeys";
import { describeDetails } from "../catalogCheckout/placeCheckoutOrder";
import { priceCart } from "../catalogCheckout/priceCart";
import { refuseOrder } from "../catalogCheckout/refusals";
import { countSent, joinWaitingOrders } from "../catalogCheckout/sendingLimits";
import { checkServiceHours } from "../catalogCheckout/serviceHours";
import { findPayment, turnDownPayment } from "../catalogCheckout/storeDecisions";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { isOrderOver } from "../orderTracking/trackedOrders";
import { readNumber, readRecords, readText } from "../plainData";
import { changeRefused, storeAccessRefused } from "../plainDocuments";
import { findCatalogStore } from "../publishedStores";
import { sendToKitchen, wantsDelivery } from "../restaurant/guestOrders";
import { tellOfWaitingDelivery } from "../restaurant/waitingOrders";
import { buyerOrderKeeper, catalogPaymentManager } from "../rights/profileRights";
import type { StorePlace } from "../storePlace";

const LONGEST_MESSAGE = 12_000;

/**
 * Takes orders that buyers send from a store's catalog and then settle with the store by chat, and decides what becomes
 * of the goods that are held for them.
 */
export const catalogOrderFunctions: FunctionGroup = {
  catalogPublicSubmitOrder: countingWrongCodes((request, call) => {
    const key = openChatOrderKey(call, request);
    const known = call.rootDocuments.get(BUYER_ORDER_COLLECTION, key.find()?.orderId || "-");
    // A page that never got the answer sends the same key again. If the buyer has received the goods by then, they want
    // the same once more, which is a new order. An open order is returned even if the store takes no more orders.
    const order = known && !isOrderOver(call, known) ? known : placeOrder(openShop(call, request), request);
    key.keep({ orderId: readText(order, "id"), sessionId: "" });
    return describeOrder(order);
  }, openChatOrderKey),

  /**
   * Ends the reservation of goods for a buyer. The store has sold them ("consume"), turns the order down ("cancel"), or
   * puts the order aside and sells the goods to anybody ("release"). A reservation ends only once: a till that asks
   * again, because it never got the answer, changes nothing.
   */
  catalogPublicResolveOrderReservation(request, call) {
    const { action } = request;
    if (action !== "consume" && action !== "cancel" && action !== "release") {
      throw new ServiceError("INVALID_ARGUMENT", "La reserva se consume, se libera o se cancela.");
    }
    const { place, orderId, order } = openReservation(request, call);
    const state = readText(order, "inventoryReservationState");
    if (state !== "reserved") return { orderId, inventoryReservationState: state };
    if (action === "cancel") {
      cancelReservation(call, place, { ...order, id: orderId });
      return { orderId, inventoryReservationState: "released" };
    }
    requireNoOpenPayment(call, place, order);
    // The order goes on without its goods.
    if (action === "release") releaseReservation(call.draft, place, order);
    const inventoryReservationState = action === "release" ? "released" : "consumed";
    const updatedAt = call.now;
    call.rootDocuments.update(BUYER_ORDER_COLLECTION, orderId, { inventoryReservationState, updatedAt });
    return { orderId, inventoryReservationState };
  },
};

function openChatOrderKey(call: FunctionCall, request: PlainRecord): OrderKey {
  const others = ["customerId", "restaurantDeliveryQuoteId"].map((name) => readText(request, name));
  return openOrderKey({ call, place: findCatalogStore(call, readText(request, "catalogId")) }, request, others);
}

/**
 * Turns an order down. Anybody who sells may mark orders as sold or put aside, but turning a buyer down needs the right
 * to decide about their order.
 */
function cancelReservation(call: FunctionCall, place: StorePlace, order: PlainRecord): void {
  const now = call.now;
  const root = call.rootDocuments;
  const session = readSession(root, readText(toFields(order.catalogPayment), "sessionId"));
  const payment = session && findPayment(call.draft, session);
  const right = session?.status === "awaiting_transfer" ? catalogPaymentManager : buyerOrderKeeper;
  if (!call.actsForStore(place, [right])) throw changeRefused();
  if (payment) {
    if (session.status === "approved") {
      throw new ServiceError("FAILED_PRECONDITION", "Este pedido ya está pagado. Recházalo desde Pedidos.");
    }
    // The store also has an order of its own. If that one was cancelled, it has returned its goods already.
    turnDownPayment(payment, "cancelled");
    return;
  }
  releaseReservation(call.draft, place, order);
  const released = { inventoryReservationState: "released", updatedAt: now };
  root.update(BUYER_ORDER_COLLECTION, readText(order, "id"), released);
  if (session) root.update(SESSION_COLLECTION, session.id, { status: "cancelled", updatedAt: now });
}

/** Refuses while the buyer has paid or may be paying right now, since the goods are theirs. */
function requireNoOpenPayment(call: FunctionCall, { ownerUid }: StorePlace, order: PlainRecord): void {
  const isAtGateway = readText(order, "paymentStatus") === "pending_gateway";
  if (!isAtGateway && !call.accountDocuments(ownerUid).get("orders", readText(order, "id"))) return;
  throw new ServiceError("FAILED_PRECONDITION", "Decide primero sobre el pago de este pedido.");
}

function placeOrder(shop: OpenShop, request: PlainRecord): PlainRecord {
  if (!shop.settings.catalogWhatsAppCheckoutEnabled) {
    throw refuseOrder("closed", "Esta tienda no recibe pedidos por WhatsApp.");
  }
  const restaurantQuoteId = readText(request, "restaurantDeliveryQuoteId");
  const serviceChannel = readChannel(request);
  if (shop.isRestaurant && serviceChannel === "pickup" && !restaurantQuoteId) requirePickup(shop);
  const cart = priceCart(shop, request, { channel: restaurantQuoteId ? "delivery" : serviceChannel });
  const restaurant = restaurantQuoteId ? findDeliveryQuote(shop, restaurantQuoteId, cart) : undefined;
  checkServiceHours(shop, cart, restaurant?.scheduledFor);
  const { call, place, now } = shop;
  const customer = findBuyer(shop, readText(request, "customerId"));
  countSent(call, place, "order");
  const orderId = call.newId();
  const hasRoom = joinWaitingOrders(shop, orderId);
  const isUnpriced = !restaurant && lacksDeliveryPrice(shop, { serviceChannel, customerSnapshot: customer });
  const purchase = {
    ...place,
    orderId,
    sessionId: "",
    orderNumber: chooseOrderNumber(shop, request),
    holdsNothing: !hasRoom,
    isForKitchen: shop.isRestaurant && hasRoom && !isUnpriced,
    provider: "",
    paymentMethod: "",
    customer: sendTo(customer, restaurant?.address),
    items: cart.lines,
    promotion: cart.promotion,
    deliveryMode: restaurant ? ("shipping" as const) : ("pickup" as const),
    shippingAmount: restaurant?.deliveryFee,
    details: {
      ...describeDetails(shop, request, { restaurant }),
      source: request.source === "premium_store_public" ? "premium_store_public" : "basic_catalog_public",
      message: toText(request.message).slice(0, LONGEST_MESSAGE),
      ...(shop.isRestaurant && { serviceChannel }),
      ...(isUnpriced && { awaitsDeliveryPrice: true, orderNote: describeUnpriced(customer) }),
    },
  };
  const sent = placeCatalogOrder(shop, purchase, now);
  if (purchase.isForKitchen) sendToKitchen(call.draft, { ...sent, id: orderId });
  if (isUnpriced) tellOfWaitingDelivery(call.draft, place, purchase.orderNumber);
  return sent;
}

/**
 * Returns true for an order that has to be brought although the restaurant hasn't named its price for that. It waits in
 * the till's inbox: the guest may live forty kilometres away.
 */
const lacksDeliveryPrice = ({ call, store, isRestaurant }: OpenShop, sent: PlainRecord): boolean =>
  isRestaurant && quotesDeliveries(call, normalizeRestaurantSettings(store)) && wantsDelivery(store, sent);

const describeUnpriced = ({ address }: Buyer): string =>
  `Pide domicilio${address && ` en ${address}`}. Falta acordar el valor.`;

/**
 * Returns what a restaurant's guest came for, which the address of their menu says. The store reads it, and prices may
 * depend on it.
 */
function readChannel({ serviceChannel }: PlainRecord): ServiceChannel {
  return serviceChannel === "delivery" || serviceChannel === "pickup" ? serviceChannel : "counter";
}

/**
 * Returns the number that the page gave the order, since the buyer's message already contains it. The number of another
 * order is replaced: the store's list takes two orders with one number for copies, and would only show one of them.
 */
function chooseOrderNumber({ root, account, place }: OpenShop, request: PlainRecord): string {
  const orderNumber = readText(request, "orderNumber");
  const isTaken = () =>
    root.find(BUYER_ORDER_COLLECTION, { ...place, buyerOrderNumber: orderNumber }).length > 0 ||
    account.find("orders", { storeId: place.storeId, orderNumber }).length > 0;
  const isKept = /^CAT-\d{6}-[0-9A-Z]{4}$/.test(orderNumber) && !isTaken();
  return isKept ? orderNumber : generateOrderCode("CAT");
}

/** Describes an order without any details of its buyer. */
function describeOrder(order: PlainRecord): PlainRecord {
  const [orderId, orderNumber] = [readText(order, "id"), readText(order, "orderNumber")];
  const items = readRecords(order, "items").map(({ productId, name, variantName, quantity, price }) => {
    return { productId, name, variantName, quantity, price };
  });
  return { orderId, order: { id: orderId, orderNumber, items, total: readNumber(order, "total") } };
}

function openReservation(request: PlainRecord, call: FunctionCall) {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!call.actsForStore(place)) throw storeAccessRefused();
  const orderId = readText(request, "orderId");
  const order = orderId ? call.rootDocuments.get(BUYER_ORDER_COLLECTION, orderId) : undefined;
  // Older versions deleted an order that was put into a saved cart, once its goods were back in stock.
  if (orderId && !order) return { place, orderId, order: {} };
  if (order?.ownerUid !== place.ownerUid || order.storeId !== place.storeId) {
    throw new ServiceError("NOT_FOUND", "Este pedido ya no existe en tu tienda.");
  }
  return { place, orderId, order };
}
