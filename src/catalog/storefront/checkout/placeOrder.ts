import { toFields } from "../../../core/rules/cloudValues";
import { drawRandomCharacters } from "../../../core/rules/codes";
import { compareTexts } from "../../../core/rules/text";
import { buildCatalogHomeUrl } from "../../catalogRouteState";
import type { CheckoutCancelRequest, CheckoutCart, CheckoutStartRequest, CheckoutStartResult } from "./checkoutRecords";
import {
  type Checkout,
  type CheckoutState,
  canConfirm,
  describeOrder,
  findChosenMethod,
  isRestaurantDelivery,
  usesCarriers,
} from "./checkoutState";
import { endOrderTries, openOrderTry } from "./orderTries";
import { subscribeToOrder } from "./outcomes/orderNotices";
import { isCashOnDelivery } from "./paymentMethods";
import { isFinalSession } from "./paymentStatus";
import { isPriceChangedError, isShippingQuoteExpiredError } from "./quoteFailures";
import { describeDelivery } from "./quoteOrder";
import { refuseSmallAmount, requestCashOnDeliveryFinalQuote, requoteAfterExpiry } from "./quoteSteps";
import { hasRunOut } from "./shippingQuote";

/** The buyer's button. It may first have to bring a price up to date, which they then see and confirm. */
export async function startCatalogCheckout(checkout: Checkout): Promise<void> {
  const { store, takeTurn } = checkout;
  const state = store.getState();
  const method = findChosenMethod(state);
  const order = describeOrder(checkout);
  if (!order || !method || !canConfirm(state)) return;
  // An order without an answer may stand. The cloud knows it by its key, however old its prices are.
  if (state.failedStep !== "answer" && (await bringUpToDate(checkout, state))) return;
  const isWanted = takeTurn();
  store.setState({ status: "starting", error: "", notice: "" });
  try {
    const sent = await sendOrder(checkout, {
      ...{ ...order.cart, customer: order.customer, methodId: method.id, shownTotal: method.total },
      delivery: describeDelivery(order, state.shipping),
      notificationConsent: { whatsappNotifications: state.acceptsWhatsAppNotices },
      returnUrl: new URL(buildCatalogHomeUrl(), location.href).href,
    });
    await showPlacedOrder(checkout, sent, isWanted);
  } catch (error) {
    if (isWanted()) await showRefusedOrder(checkout, error);
  }
}

/** True when the buyer has to look at the order again before it is made. */
async function bringUpToDate(checkout: Checkout, state: CheckoutState): Promise<boolean> {
  const { store, getPage } = checkout;
  if (usesCarriers(state, getPage()) && hasRunOut(state.shipping)) {
    await requoteAfterExpiry(
      checkout,
      "La cotizacion vencio por inactividad. Quorvi esta actualizando el envio sin perder tu carrito.",
    );
    return true;
  }
  const method = findChosenMethod(state);
  if (!isCashOnDelivery(method) || isRestaurantDelivery(getPage())) return false;
  if (refuseSmallAmount(checkout, state.quote)) return true;
  if (method?.finalShippingQuote) return false;
  store.setState({ notice: "Quorvi esta confirmando nuevamente la tarifa contra entrega antes de crear el pedido." });
  await requestCashOnDeliveryFinalQuote(checkout);
  return true;
}

/** What makes an order one and the same, and who may follow it. */
type OrderMarks = Pick<CheckoutStartRequest, "idempotencyKey" | "trackingAccessToken">;

interface SentOrder extends OrderMarks {
  answer: CheckoutStartResult;
  /** The next order is another one, whatever is in its cart. */
  endTries: () => void;
}

async function sendOrder(
  { client }: Checkout,
  order: Omit<CheckoutStartRequest, keyof OrderMarks>,
): Promise<SentOrder> {
  const road = `checkout:${order.catalogId}`;
  const marks = openOrderTry(road, describeCart(order), createOrderMarks);
  const answer = await client.start<CheckoutStartResult>({ ...order, ...marks });
  return { ...marks, answer, endTries: () => endOrderTries(road) };
}

/** Two carts with the same in them are the same order. */
const describeCart = ({ catalogId, items, promotionCode, promotionCampaignId }: CheckoutCart) => ({
  ...{ catalogId, promotionCode, promotionCampaignId },
  items: items.map((line) => JSON.stringify(line)).sort(compareTexts),
});

function createOrderMarks(): OrderMarks {
  return { idempotencyKey: createCheckoutIdempotencyKey(), trackingAccessToken: createTrackingAccessToken() };
}

/** Pages opened over plain HTTP in the local network have no UUIDs. */
const createCheckoutIdempotencyKey = () =>
  globalThis.crypto?.randomUUID?.() ?? [Date.now(), drawRandomCharacters(10), drawRandomCharacters(10)].join("-");

/** Empty on a device that has no secrets to give: nobody can follow the order by it then. */
function createTrackingAccessToken(): string {
  const bytes = globalThis.crypto?.getRandomValues?.(new Uint8Array(32)) ?? [];
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/**
 * What is shown depends on the answer, and not on what the buyer chose: a key that was sent before brings back the order
 * that was made then.
 */
async function showPlacedOrder(checkout: Checkout, sent: SentOrder, isWanted: () => boolean): Promise<void> {
  const { store, getPage } = checkout;
  const { session, transfer = null, cashOnDelivery = null } = sent.answer;
  const { onRememberOrder, onOrderCreated } = getPage();
  const access = { sessionId: session.id, accessToken: sent.trackingAccessToken };
  if (access.accessToken) {
    onRememberOrder(access);
    void subscribeToOrder(checkout, access);
  }
  if (transfer || cashOnDelivery) {
    const status = transfer ? "transfer" : "cash-on-delivery";
    if (isWanted()) store.setState({ status, session, accessToken: access.accessToken, transfer, cashOnDelivery });
  } else {
    // Whoever has closed the window meanwhile pays when they confirm the same cart again.
    if (!isWanted()) return;
    if (!isFinalSession(session)) await openGateway(checkout, sent);
    store.setState({ status: isFinalSession(session) ? "result" : "pending", session });
  }
  sent.endTries();
  void onOrderCreated({ sessionId: session.id, orderId: session.orderId });
}

/** A buyer who can't pay there keeps the cart and chooses another way: the goods that were held go back at once. */
async function openGateway({ client, launch }: Checkout, sent: SentOrder): Promise<void> {
  const { id: sessionId, checkout } = sent.answer.session;
  try {
    if (!checkout) throw new Error("La pasarela no devolvio una sesion valida.");
    await launch(checkout);
  } catch (error) {
    const request: CheckoutCancelRequest = { sessionId, accessToken: sent.trackingAccessToken };
    await client.cancel(request).catch(() => {});
    throw error;
  }
}

async function showRefusedOrder(checkout: Checkout, error: unknown): Promise<void> {
  const { store, getPage } = checkout;
  if (usesCarriers(store.getState(), getPage()) && isShippingQuoteExpiredError(error)) {
    return requoteAfterExpiry(
      checkout,
      "La cotizacion ya no estaba vigente. Quorvi esta recalculando el envio sin perder tu carrito.",
    );
  }
  if (isPriceChangedError(error)) {
    return requoteAfterExpiry(
      checkout,
      "El precio de tu pedido cambió. Revisa el nuevo total antes de confirmar: no se ha cobrado nada.",
    );
  }
  const { message, code } = toFields(error);
  const failedStep = code === "functions/unavailable" ? "answer" : "start";
  store.setState({ status: "error", failedStep, error: String(message || "No se pudo iniciar el pago.") });
}
