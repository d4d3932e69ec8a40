import { toFields } from "../../../core/rules/cloudValues";
import type { CheckoutPaymentMethod, CheckoutQuote } from "./checkoutRecords";
import {
  type CashOnDeliveryQuoteMemo,
  type Checkout,
  type CheckoutPage,
  type CheckoutState,
  describeOrder,
  findChosenMethod,
  isRestaurantDelivery,
  isTooCheapToCollect,
  NO_QUOTE,
  startQuoting,
  usesCarriers,
} from "./checkoutState";
import { chooseCheckoutPaymentMethod, describeCashOnDeliveryMinimum, isCashOnDelivery } from "./paymentMethods";
import { checkCheckoutStatus } from "./paymentStatus";
import { clearCachedCatalogShippingQuote } from "./quoteCache";
import { quoteCashOnDelivery } from "./quoteCashOnDelivery";
import {
  describeCatalogShippingError,
  hasNoShippingOptions,
  isCarrierUnavailableError,
  reportCheckoutShippingWarning,
} from "./quoteFailures";
import { askForCarriers, type QuotedOrder, quoteOrder } from "./quoteOrder";
import { showOrderWithoutAnswer } from "./sentOrder";
import { hasRunOut, isSelected, type ShippingSelection, UNKNOWN_PLACE } from "./shippingQuote";

/** Starts the payment. Returns the function that ends it, after which open requests change nothing. */
export function openCheckout(checkout: Checkout): () => void {
  const { returnedSessionId } = checkout.getPage();
  void (returnedSessionId ? checkCheckoutStatus(checkout, returnedSessionId) : requestCheckoutQuote(checkout));
  return () => void checkout.takeTurn();
}

/** Follows changes in the catalog's page, such as a new price or another buyer. */
export function followPage(checkout: Checkout, page: CheckoutPage): void {
  const change = checkout.update(page);
  if (change === "other-buyer") checkout.reset();
  if (change !== "same") void requestCheckoutQuote(checkout);
}

/** Shown when the store's price is higher than the one that the buyer has seen. */
export const PRICE_CHANGED =
  "El precio de tu pedido cambió. Revisa el nuevo total antes de confirmar: no se ha cobrado nada.";

/** Adds to the notice that the price has risen, unless it says so already. */
const tellHigherPrice = (notice: string) =>
  notice.includes(PRICE_CHANGED) ? notice : `${notice} ${PRICE_CHANGED}`.trim();

interface QuoteWishes {
  /** A carrier's offer that the buyer already has. */
  base?: ShippingSelection;
  /** The method to choose again, if it is still offered. */
  preferredMethodId?: string;
}

/** Gets the price of the order when it is paid in advance. Returns true once the buyer sees it. */
export async function requestCheckoutQuote(checkout: Checkout, wishes: QuoteWishes = {}): Promise<boolean> {
  const { store, getPage, takeTurn } = checkout;
  const order = describeOrder(checkout);
  if (!order) return false;
  const isWanted = takeTurn();
  const { base, preferredMethodId } = wishes;
  store.setState(startQuoting(base));
  const onExpired = () => {
    const notice = "La cotizacion anterior vencio. Quorvi esta calculando una nueva sin perder tu carrito.";
    if (isWanted()) store.setState({ notice });
  };
  try {
    if (await showOrderWithoutAnswer(checkout, order.cart, isWanted)) return false;
    const { options, shipping, ...quoted } = await quoteOrder(order, { base, onExpired });
    if (!isWanted()) return false;
    const isDearer = quoted.quote.subtotal > getPage().cartSubtotal;
    const { notice } = store.getState();
    store.setState({
      ...quoted,
      shipping,
      status: "ready",
      notice: isDearer ? tellHigherPrice(notice) : notice,
      ...(options && { shippingOptions: options, standardShipping: shipping }),
      methodId: chooseCheckoutPaymentMethod(quoted.methods, preferredMethodId),
    });
    return true;
  } catch (error) {
    const reason = await findReason(checkout, order, error);
    if (isWanted()) showFailedQuote(checkout, reason, order.cacheKey);
    return false;
  }
}

/**
 * Returns the real reason for a missing price. A buyer who could fetch the order needn't correct their address if the
 * store delivers nowhere anyway.
 */
async function findReason({ store, getPage }: Checkout, order: QuotedOrder, error: unknown): Promise<unknown> {
  const mayFetch = !store.getState().isDeliveryModeChosen && getPage().modeWithoutCarriers === "pickup";
  if (!mayFetch || toFields(error).message !== UNKNOWN_PLACE) return error;
  const refusal = await askForCarriers(order.client, { ...order.cart, customer: order.customer }).catch(toFields);
  return hasNoShippingOptions(refusal) ? refusal : error;
}

function showFailedQuote(checkout: Checkout, error: unknown, cacheKey: string): void {
  const { store, getPage } = checkout;
  const { restaurantMode, whatsappOrderEnabled, modeWithoutCarriers, onRefused } = getPage();
  if (onRefused(error)) return;
  const { deliveryMode, isDeliveryModeChosen } = store.getState();
  const isShipping = deliveryMode === "shipping";
  if (isShipping && !isDeliveryModeChosen && modeWithoutCarriers === "pickup" && hasNoShippingOptions(error)) {
    store.setState({ deliveryMode: "pickup", notice: NOT_SENT });
    void requestCheckoutQuote(checkout);
    return;
  }
  if (isShipping) {
    clearCachedCatalogShippingQuote(cacheKey);
    reportCheckoutShippingWarning(error, "prepaid");
  }
  const offersWhatsApp = isShipping && (isCarrierUnavailableError(error) || hasNoShippingOptions(error));
  const whom = restaurantMode ? "el restaurante" : "la tienda";
  // The text doesn't suggest another try, because that would fail the same way.
  const unavailable = whatsappOrderEnabled
    ? `No se pudo calcular el envio en este momento. Intenta hacer el pedido directamente con ${whom}.`
    : `No hay un envío disponible para este pedido. Escribe a ${whom} para acordar la entrega.`;
  const text = offersWhatsApp ? unavailable : describeCatalogShippingError(error);
  store.setState({ status: "error", offersWhatsApp, error: text });
}

const NOT_SENT = "La tienda no tiene envío en línea a tu dirección. Puedes recoger el pedido.";

const NO_CARRIER = "Selecciona envio y una transportadora antes de usar contra entrega.";

/** Asks the carrier for its price with collection of the money. Without it, no such order can be placed. */
export async function requestCashOnDeliveryFinalQuote(checkout: Checkout): Promise<void> {
  const { store, getPage, takeTurn } = checkout;
  const { standardShipping, quote } = store.getState();
  const order = describeOrder(checkout);
  if (!order || !usesCarriers(store.getState(), getPage()) || !isSelected(standardShipping)) {
    return store.setState({ error: NO_CARRIER });
  }
  if (refuseSmallAmount(checkout, quote)) return;
  const isWanted = takeTurn();
  store.setState({ status: "quoting-cod", failedStep: "quote", error: "", offersWhatsApp: false });
  try {
    if (await showOrderWithoutAnswer(checkout, order.cart, isWanted)) return;
    const quoted = await quoteCashOnDelivery(order, standardShipping, isWanted);
    if (!isWanted()) return;
    const { method, standardOption, ...known } = quoted;
    const memo = { cacheKey: order.cacheKey, methodId: method.id, ...known };
    // Compared before any discount, since a campaign may exclude payment at the door.
    const isDearer = quote !== null && known.quote.originalSubtotal > quote.originalSubtotal;
    const { notice } = store.getState();
    store.setState({
      ...showMemo(memo),
      ...(standardOption && { shippingOptions: [standardOption] }),
      notice: isDearer ? tellHigherPrice(notice) : notice,
    });
  } catch (error) {
    if (isWanted()) showFailedCollection(checkout, error);
  }
}

function showFailedCollection({ store, getPage }: Checkout, error: unknown): void {
  if (getPage().onRefused(error)) return;
  reportCheckoutShippingWarning(error, "cash-on-delivery");
  const offersWhatsApp = isCarrierUnavailableError(error);
  const unavailable = getPage().whatsappOrderEnabled
    ? "El envio contra entrega no esta disponible. Haz tu pedido por WhatsApp."
    : "El envio contra entrega no esta disponible para este pedido.";
  const text = offersWhatsApp ? unavailable : describeCatalogShippingError(error, true);
  store.setState({ status: "error", offersWhatsApp, error: text });
}

/** Returns true if the amount is too small for carriers to collect. The buyer is told so. */
export function refuseSmallAmount({ store, getPage }: Checkout, quote: CheckoutQuote | null): boolean {
  const page = getPage();
  if (!quote || !isTooCheapToCollect(quote, page)) return false;
  store.setState({ error: describeCashOnDeliveryMinimum(quote) });
  return true;
}

function showMemo(memo: CashOnDeliveryQuoteMemo): Partial<CheckoutState> {
  const { quote, methods, methodId, option, customer, shipping, standardShipping } = memo;
  return {
    quote,
    methods,
    methodId,
    customer,
    shipping,
    standardShipping,
    cashOnDeliveryOption: option,
    cashOnDeliveryMemo: memo,
    status: "ready",
    error: "",
    offersWhatsApp: false,
  };
}

/** Shows an earlier price with collection again, if it is still valid for this cart. Returns whether it is. */
function restoreCashOnDeliveryQuote(checkout: Checkout): boolean {
  const { store, takeTurn } = checkout;
  const { cashOnDeliveryMemo: memo } = store.getState();
  if (!memo) return false;
  if (memo.cacheKey !== describeOrder(checkout)?.cacheKey || hasRunOut(memo.shipping)) {
    store.setState({ cashOnDeliveryMemo: null });
    return false;
  }
  takeTurn();
  store.setState({ ...showMemo(memo), notice: "" });
  return true;
}

export async function chooseDeliveryMode(checkout: Checkout, deliveryMode: "pickup" | "shipping"): Promise<void> {
  const { store, takeTurn } = checkout;
  const { status, deliveryMode: current } = store.getState();
  if (deliveryMode === current && status !== "error") return;
  takeTurn();
  store.setState({ ...NO_QUOTE, deliveryMode, isDeliveryModeChosen: true, notice: "" });
  await requestCheckoutQuote(checkout);
}

export async function choosePaymentMethod(checkout: Checkout, method: CheckoutPaymentMethod): Promise<void> {
  const { store, getPage } = checkout;
  const { quote, cashOnDeliveryOption, standardShipping } = store.getState();
  const choice = { methodId: method.id, status: "ready", error: "", offersWhatsApp: false } as const;
  if (isCashOnDelivery(method)) {
    if (refuseSmallAmount(checkout, quote) || restoreCashOnDeliveryQuote(checkout)) return;
    store.setState(choice);
    if (!isRestaurantDelivery(getPage())) await requestCashOnDeliveryFinalQuote(checkout);
  } else if (cashOnDeliveryOption && isSelected(standardShipping)) {
    // The present prices include the carrier's fee for collecting the money, so they are requested again without it.
    await requestCheckoutQuote(checkout, { base: standardShipping, preferredMethodId: method.id });
  } else store.setState(choice);
}

/** Renews the prices after one has expired or risen, and keeps the method that the buyer had chosen. */
export async function requoteAfterExpiry(checkout: Checkout, notice: string): Promise<void> {
  const { store, getPage } = checkout;
  const state = store.getState();
  const { methodId, cashOnDeliveryMemo } = state;
  const isPaidAtDoor = isCashOnDelivery(findChosenMethod(state)) || methodId === cashOnDeliveryMemo?.methodId;
  const isCollected = isPaidAtDoor && usesCarriers(state, getPage());
  clearCachedCatalogShippingQuote(describeOrder(checkout)?.cacheKey ?? "");
  store.setState({ notice });
  const isQuoted = await requestCheckoutQuote(checkout, { preferredMethodId: isCollected ? "" : methodId });
  if (isQuoted && isCollected) await requestCashOnDeliveryFinalQuote(checkout);
}

/** Renews expired prices when the buyer looks at the page again, maybe hours later. */
export async function renewQuoteAfterPause(checkout: Checkout): Promise<void> {
  const { store, getPage } = checkout;
  const state = store.getState();
  if (state.status !== "ready" || !usesCarriers(state, getPage()) || !hasRunOut(state.shipping)) return;
  const notice = "La cotizacion vencio durante la pausa. Quorvi esta iniciando una nueva sin perder tu carrito.";
  await requoteAfterExpiry(checkout, notice);
}
