import type {
  CheckoutSessionView,
  CheckoutStartResult,
  TransferInstructions,
} from "../../src/catalog/storefront/checkout/checkoutRecords";
import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import type { CatalogCheckout } from "../../src/core/backend/checkoutLaunchers";
import { toFields } from "../../src/core/rules/cloudValues";
import { generateOrderCode } from "../../src/core/rules/codes";
import { fingerprintPayload } from "../../src/core/rules/fingerprint";
import { digitsOnly } from "../../src/core/rules/text";
import { isRestaurantOrder } from "../../src/sales/records/restaurantOrder";
import { findRecipientLack } from "../../src/shipping/guides/recipient";
import { beginGatewayPayment, describeGatewayPayment } from "../catalogPayments/gateways";
import { readCheckoutSettings, readTransferInstructions } from "../catalogPayments/paymentMethods";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { describeProgress, endedOrderStates } from "../orderTracking/orderProgress";
import { getBuyersNumber } from "../orderTracking/searchKeys";
import { findOrderRecords, findPaidOrder } from "../orderTracking/trackedOrders";
import { readNumber, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { findCatalogStore } from "../publishedStores";
import { sendToKitchen } from "../restaurant/guestOrders";
import { type Buyer, readBuyer, sendTo } from "./buyers";
import { BUYER_ORDER_COLLECTION, placeCatalogOrder } from "./catalogOrders";
import { type CheckoutChoice, type CheckoutDelivery, priceCheckout } from "./checkoutPrices";
import { type CheckoutSession, hashTrackingToken, readSession, SESSION_COLLECTION } from "./checkoutSessions";
import type { DeliveryQuote } from "./deliveryQuotes";
import { endOverduePayments, getPaymentDeadline, keepDeadline } from "./gatewayPayments";
import { type OpenShop, openShop } from "./openShop";
import { type OrderKey, openOrderKey } from "./orderKeys";
import { checkDestination } from "./parcelQuotes";
import { refuseOrder } from "./refusals";
import { countSent, joinWaitingOrders } from "./sendingLimits";
import { checkServiceHours } from "./serviceHours";
import { isOpenToBuyer, withdrawOrder } from "./withdrawnOrders";

/**
 * Places the order that a buyer confirms. The same request sent again returns the same order. With another way to pay
 * or to get the goods, the new order replaces the first one, as long as the buyer may still change that. An existing
 * order is returned even if the store takes no more orders.
 */
export function placeCheckoutOrder(call: FunctionCall, request: PlainRecord): CheckoutStartResult {
  endOverduePayments(call.draft, findCatalogStore(call, readText(request, "catalogId")));
  const key = openCheckoutKey(call, request);
  const terms = describeTerms(request);
  const earlier = readSession(call.rootDocuments, key.find()?.sessionId ?? "");
  if (earlier && !isOver(call, earlier)) {
    const isSame = isAsShown(earlier, request) && earlier.terms === terms;
    if (isSame) keepConsent(call, earlier, request);
    if (isSame || !isOpenToBuyer(call.draft, earlier)) return describeResult(call, earlier);
    withdrawOrder(call.draft, earlier, "El comprador cambió su pedido.");
  }
  const session = placeOrder(openShop(call, request), request, terms);
  key.keep({ orderId: session.orderId, sessionId: session.id });
  return describeResult(call, session);
}

/**
 * The buyer's secret is part of the key. So somebody who only has the key of another person's order can neither read nor
 * change it.
 */
export function openCheckoutKey(call: FunctionCall, request: PlainRecord): OrderKey {
  const place = findCatalogStore(call, readText(request, "catalogId"));
  return openOrderKey({ call, place }, request, [readText(request, "trackingAccessToken")]);
}

/**
 * Returns what a gateway has to be asked before the buyer can pay there, or undefined when there is nothing to ask. The
 * gateway's answer may have been lost, or the server may have died while asking. Then the next request for the same
 * order asks again.
 */
export function findUnopenedPayment(call: FunctionCall, { session: { id } }: CheckoutStartResult) {
  const session = readSession(call.rootDocuments, id);
  const isAsked = session?.status === "pending_gateway" && !session.checkout;
  return isAsked ? describeGatewayPayment(call, id) : undefined;
}

/** Saves how to open the payment, once the gateway has agreed to take it. */
export function keepCheckout(call: FunctionCall, sessionId: string, checkout: CatalogCheckout): CheckoutStartResult {
  call.rootDocuments.update(SESSION_COLLECTION, sessionId, { checkout: { ...checkout } });
  return describeResult(call, requireSession(call.rootDocuments, sessionId));
}

/** Withdraws an order whose payment the gateway doesn't open, so that others can buy the goods. */
export function giveUpPayment(call: FunctionCall, sessionId: string): void {
  const session = requireSession(call.rootDocuments, sessionId);
  if (session.status === "pending_gateway" && !session.checkout) {
    withdrawOrder(call.draft, session, "La pasarela no abrió el pago.");
  }
}

/**
 * Returns whether the buyer already has the goods, or will never get them. Then, ordering the same means a new order.
 */
const isOver = (call: FunctionCall, session: CheckoutSession) => findPaidOrder(call, session)?.terminal !== false;

/**
 * Finds a payment by the buyer's secret alone. A page needs this when the answer to its order was lost, and with it the
 * payment's id.
 */
export function findOpenSession(call: FunctionCall, accessToken: string): CheckoutSession | undefined {
  const hash = hashTrackingToken(accessToken);
  const found = hash ? call.rootDocuments.find(SESSION_COLLECTION, { trackingTokenHash: hash }) : [];
  return found.map(([, session]) => session as unknown as CheckoutSession).find((session) => !isOver(call, session));
}

/** Returns whether the price is at most what the buyer has read. Older pages don't send what that was. */
const isAsShown = ({ total }: Pick<CheckoutSession, "total">, { shownTotal }: PlainRecord) =>
  typeof shownTotal !== "number" || total <= shownTotal;

/** Describes what a buyer can still change about an order with the same cart. */
const describeTerms = ({ methodId, delivery, customer }: PlainRecord) =>
  fingerprintPayload({ methodId, delivery: JSON.stringify(delivery), customer: JSON.stringify(customer) }, "terms");

function placeOrder(shop: OpenShop, request: PlainRecord, terms: string): CheckoutSession {
  const { delivery, choices } = priceCheckout(shop, request);
  const choice = choices.find(({ method }) => method.id === readText(request, "methodId"));
  if (!choice) throw refuseOrder("payment", "Este medio de pago ya no está disponible. Elige otro.");
  if (!isAsShown(choice.method, request)) {
    throw refuseOrder("price", "El precio de tu pedido cambió. Revisa el nuevo total antes de confirmar.");
  }
  checkServiceHours(shop, choice.cart, delivery.restaurant?.scheduledFor);
  const customer = readBuyer(shop, sendTo(toFields(request.customer), delivery.restaurant?.address), delivery.mode);
  checkParcel(delivery, choice, customer);
  const { cart, method } = choice;
  const isGateway = method.provider !== "transfer" && method.provider !== "cashondelivery";
  countSent(shop.call, shop.place, "order");
  const [sessionId, orderId] = [shop.call.newId(), shop.call.newId()];
  // An order that is paid in the catalog always holds its goods. It still counts here, which leaves fewer places for
  // orders by chat.
  joinWaitingOrders(shop, orderId);
  const expiresAt = isGateway ? getPaymentDeadline(shop.now) : "";
  const orderNumber = generateOrderCode("CAT");
  const payment = { ...shop.place, sessionId, methodId: method.id, orderNumber, amount: method.total, expiresAt };
  const asked = { ...payment, currency: shop.settings.currency.code, returnUrl: readText(request, "returnUrl") };
  const sent = placeCatalogOrder(
    shop,
    {
      isForKitchen: shop.isRestaurant,
      ...shop.place,
      orderId,
      sessionId,
      orderNumber,
      provider: method.provider,
      paymentMethod: method.label,
      customer,
      items: cart.lines,
      promotion: cart.promotion,
      deliveryMode: delivery.mode,
      shippingAmount: delivery.price,
      surchargeAmount: method.adjustmentAmount,
      parcel: delivery.parcel?.snapshot,
      methodId: method.id,
      expiresAt,
      terms,
      trackingTokenHash: hashTrackingToken(readText(request, "trackingAccessToken")),
      details: describeDetails(shop, request, delivery),
    },
    shop.now,
  );
  if (!isGateway) sendToKitchen(shop.call.draft, { ...sent, id: orderId });
  if (isGateway) beginGatewayPayment(shop.call, asked);
  const session = requireSession(shop.root, sessionId);
  if (isGateway) keepDeadline(shop.call.draft, session);
  return session;
}

function checkParcel({ parcel }: CheckoutDelivery, { method }: CheckoutChoice, customer: Buyer): void {
  if (!parcel) return;
  checkDestination(parcel, customer);
  const lack = findRecipientLack({ name: customer.name, document: digitsOnly(customer.document) });
  if (lack.surname || lack.document) {
    throw refuseOrder("delivery", "Escribe tu apellido y tu documento: la transportadora no lleva pedidos sin ellos.");
  }
  if (parcel.isCollected === (method.provider === "cashondelivery")) return;
  throw refuseOrder("baseUnknown", "La tarifa de envío no es la de este medio de pago. Vuelve a cotizar el envío.");
}

/** Returns what the store reads about the order besides its goods. */
export function describeDetails(
  { catalogId }: OpenShop,
  request: PlainRecord,
  { parcel, restaurant }: Pick<CheckoutDelivery, "parcel" | "restaurant">,
): PlainRecord {
  return {
    catalogId,
    ...(parcel && { carrierName: parcel.carrierName }),
    ...(restaurant && describeDelivery(restaurant)),
    whatsappNotifications: wantsNotices(request),
  };
}

/** Returns whether the buyer agreed to get notices about this order by WhatsApp. */
const wantsNotices = ({ notificationConsent }: PlainRecord) =>
  toFields(notificationConsent).whatsappNotifications === true;

/** Updates the buyer's consent to notices, since they may have changed their mind before sending the order again. */
function keepConsent(call: FunctionCall, { orderId }: CheckoutSession, request: PlainRecord): void {
  const whatsappNotifications = wantsNotices(request);
  const known = call.rootDocuments.get(BUYER_ORDER_COLLECTION, orderId);
  if (!known || known.whatsappNotifications === whatsappNotifications) return;
  call.rootDocuments.update(BUYER_ORDER_COLLECTION, orderId, { whatsappNotifications });
}

function describeDelivery(quote: DeliveryQuote) {
  const { address, addressReference, scheduledFor, deliveryFee } = quote;
  const { customerLocation, distanceKm, estimatedMinutes } = quote;
  const place = [address, addressReference].filter(Boolean).join(", ");
  const style = { dateStyle: "medium", timeStyle: "short", timeZone: "America/Bogota" } as const;
  const time = scheduledFor ? new Date(scheduledFor).toLocaleString("es-CO", style) : "lo antes posible";
  return {
    orderNote: `Entregar en: ${place}\nHora: ${time}`,
    restaurantDelivery: {
      address,
      addressReference,
      scheduledFor,
      deliveryFee,
      customerLocation,
      distanceKm,
      estimatedMinutes,
    },
  };
}

function requireSession(root: PlainDocuments, sessionId: string): CheckoutSession {
  const session = readSession(root, sessionId);
  if (!session) throw new ServiceError("NOT_FOUND", "Este pago no existe.");
  return session;
}

/** Returns everything that the buyer needs to pay, even if an earlier answer was lost. */
export function describeResult(call: FunctionCall, session: CheckoutSession): CheckoutStartResult {
  const { status } = session;
  const isPaidInVain = status === "approved" && isEnded(findPaidOrder(call, session));
  const answer = { session: { ...describeSession(session), ...(isPaidInVain && { isPaidInVain }) } };
  if (status !== "awaiting_transfer" && status !== "cash_on_delivery_created") return answer;
  const records = findOrderRecords(call, session.orderId);
  if (isEnded(describeProgress(records))) return { session: { ...answer.session, status: "cancelled" } };
  const order = records.buyerOrder ?? {};
  // Both the store and the buyer find the order by this number.
  const orderId = getBuyersNumber(order) || session.orderId;
  // The store may have changed what the order costs.
  const charged: PlainRecord = records.sale ?? records.storeOrder ?? records.buyerOrder ?? { ...session };
  const due = getAmountDue(charged);
  if (due === 0) return { session: { ...answer.session, status: "approved" } };
  if (status === "awaiting_transfer") return { ...answer, transfer: describeTransfer(call, session, orderId, due) };
  const shipping = readNumber(toFields(charged.shipping), "amount");
  return { ...answer, cashOnDelivery: { orderId, carrierName: readText(order, "carrierName"), shipping, total: due } };
}

/** Returns what is still to be paid. A restaurant may have taken a part of it, or have given a discount. */
const getAmountDue = (order: PlainRecord): number =>
  readNumber(order, isRestaurantOrder(order) && typeof order.balanceDue === "number" ? "balanceDue" : "total");

const isEnded = (order?: Pick<TrackedOrder, "statusId">) =>
  order !== undefined && endedOrderStates.includes(order.statusId);

const MINUTE_MS = 60_000;
const NO_ACCOUNT = {
  transferMethod: "",
  bank: "",
  accountType: "",
  accountNumber: "",
  transferKey: "",
  transferKeyType: "",
  holderName: "",
  holderDocumentType: "",
  holderDocument: "",
  instructions: "",
};

/**
 * Describes the account for a transfer. A buyer who is late has to ask the store first, since it may give the goods to
 * somebody else at any moment.
 */
function describeTransfer(
  call: FunctionCall,
  session: CheckoutSession,
  orderId: string,
  total: number,
): TransferInstructions {
  const { methodId, createdAt } = session;
  const { transferReservationMinutes } = readCheckoutSettings(call, session);
  const waitedMs = Date.parse(call.now) - Date.parse(createdAt);
  const paymentWindowMinutes = Math.ceil(transferReservationMinutes - waitedMs / MINUTE_MS);
  const account = readTransferInstructions(call, session, methodId);
  if (account && paymentWindowMinutes > 0) return { ...account, orderId, total, paymentWindowMinutes };
  return { ...NO_ACCOUNT, orderId, total, paymentWindowMinutes: 0, isExpired: true };
}

/**
 * Returns what anybody who has the session's id may read. The id is part of the address to which a gateway sends the
 * buyer back.
 */
export function describeSession({ id, orderId, status, total, checkout }: CheckoutSession): CheckoutSessionView {
  return { id, orderId, status, total, ...(status === "pending_gateway" && checkout && { checkout }) };
}
