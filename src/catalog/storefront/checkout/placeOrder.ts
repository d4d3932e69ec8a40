/*
 * Sends the buyer's order to the cloud and decides what follows from a refusal. A press first
 * passes the guards, then bringUpToDate, which can renew the carriers' prices or the
 * cash-on-delivery rate and stop there; otherwise the order is sent and shown. A refusal can also
 * lead to a new quote, after which the buyer presses again. The failedStep left in the store links
 * one press to the next: after a missing answer, the renewal is skipped.
 */
import { isUnanswered } from "../../../core/backend/refusals";
import { toFields } from "../../../core/rules/cloudValues";
import { buildCatalogHomeUrl } from "../../catalogRouteState";
import {
  type Checkout,
  type CheckoutState,
  canConfirm,
  describeOrder,
  findChosenMethod,
  isRestaurantDelivery,
  usesCarriers,
} from "./checkoutState";
import { isCashOnDelivery } from "./paymentMethods";
import { isPriceChangedError, isShippingQuoteExpiredError } from "./quoteFailures";
import { describeDelivery } from "./quoteOrder";
import { PRICE_CHANGED, refuseSmallAmount, requestCashOnDeliveryFinalQuote, requoteAfterExpiry } from "./quoteSteps";
import { completeBuyer, isRecipientKnown } from "./recipient";
import { sendOrder, showSentOrder } from "./sentOrder";
import { hasRunOut } from "./shippingQuote";

/**
 * Places the order when the buyer presses the button. An outdated price is renewed first, and the buyer then confirms
 * the new one.
 */
export async function startCatalogCheckout(checkout: Checkout): Promise<void> {
  const { store, takeTurn } = checkout;
  const state = store.getState();
  const method = findChosenMethod(state);
  const order = describeOrder(checkout);
  const page = checkout.getPage();
  if (!order || !method || !canConfirm(state) || !isRecipientKnown(state, page)) return;
  // An order without an answer may have been placed. The cloud recognizes it by its key even if its prices are
  // outdated, so they aren't renewed.
  if (state.failedStep !== "answer" && (await bringUpToDate(checkout, state))) return;
  // The turn is taken after the renewal steps, just before sending; a refusal is shown only if
  // this turn is still wanted by then.
  const isWanted = takeTurn();
  store.setState({ status: "starting", error: "", notice: "" });
  try {
    const sent = await sendOrder(checkout, {
      ...order.cart,
      customer: completeBuyer(order.customer, state, page),
      methodId: method.id,
      shownTotal: method.total,
      delivery: describeDelivery(order, state.shipping),
      notificationConsent: { whatsappNotifications: state.acceptsWhatsAppNotices },
      returnUrl: new URL(buildCatalogHomeUrl(), location.href).href,
    });
    await showSentOrder(checkout, sent, isWanted);
  } catch (error) {
    if (isWanted()) await showRefusedOrder(checkout, error);
  }
}

/** Returns true when the buyer has to look at the order again before it is placed. */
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
  // isCashOnDelivery is false for a missing method, so that case returns here too.
  if (!isCashOnDelivery(method) || isRestaurantDelivery(getPage())) return false;
  // A refused amount stops the press before a final rate is requested.
  if (refuseSmallAmount(checkout, state.quote)) return true;
  if (method?.finalShippingQuote) return false;
  store.setState({ notice: "Quorvi esta confirmando nuevamente la tarifa contra entrega antes de crear el pedido." });
  await requestCashOnDeliveryFinalQuote(checkout);
  // True even after a successful request: the rate may differ from the total the buyer saw, so
  // they confirm it with another press.
  return true;
}

const NO_ANSWER =
  "No sabemos si la tienda recibió tu pedido. Revisa tu conexión e intenta nuevamente: no se creará dos veces.";

async function showRefusedOrder(checkout: Checkout, error: unknown): Promise<void> {
  const { store, getPage } = checkout;
  // The page gets the first chance to deal with the error; when it returns true, the checkout's
  // state isn't touched here.
  if (getPage().onRefused(error)) return;
  if (usesCarriers(store.getState(), getPage()) && isShippingQuoteExpiredError(error)) {
    return requoteAfterExpiry(
      checkout,
      "La cotizacion ya no estaba vigente. Quorvi esta recalculando el envio sin perder tu carrito.",
    );
  }
  if (isPriceChangedError(error)) {
    return requoteAfterExpiry(checkout, PRICE_CHANGED);
  }
  // Recorded apart from "start" below: after "answer" the next press skips bringUpToDate and sends
  // again, after "start" it goes through the renewal first.
  if (isUnanswered(error)) return store.setState({ status: "error", failedStep: "answer", error: NO_ANSWER });
  const text = String(toFields(error).message || "No se pudo iniciar el pago.");
  store.setState({ status: "error", failedStep: "start", error: text });
}
