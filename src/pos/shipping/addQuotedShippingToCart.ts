import { type Fields, toFields } from "../../core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import type { CartLine } from "../../sales/records/cartLine";
import { normalizeShippingChargeMode } from "../../shipping/quotes/cashOnDelivery";
import { getCartCollection, getEnvios99CollectionSummary } from "../../shipping/quotes/collectionSummary";
import { describeCollectionMinimum, envios99MinimumDeclaredValue } from "../../shipping/quotes/declaredValue";
import { finalizeIncludedShippingSnapshot } from "../../shipping/quotes/includedShipping";
import { validateEnvios99QuoteForm } from "../../shipping/quotes/quoteChecks";
import { keepTypedDetails } from "../../shipping/quotes/quoteForm";
import { toPositiveNumber } from "../../shipping/quotes/values";
import { applyDeclaredValueToCart } from "../cart/declaredValue";
import type { PosStores } from "../sale/posSaleState";
import { stabilizeCartQuote } from "./cartCollection";
import { isShippingIncluded } from "./cartQuoteRules";
import type { CartShippingQuoteState } from "./cartQuoteState";
import { getIdleCartQuote, refuseCartQuote, runCartQuoteTask } from "./cartQuoteTasks";
import { describeCart } from "./cartQuoteWindow";
import { storeCartQuote } from "./storedCartQuote";

/** The customer takes the offer: the cart is sent with it, and costs as much more. */
export async function addQuotedShippingToCart(stores: PosStores): Promise<void> {
  const quote = getIdleCartQuote(stores);
  if (!quote) return;
  const problem = findProblem(quote, stores.sale.getState().cart);
  if (problem) {
    refuseCartQuote(stores, quote, problem);
    return;
  }
  await runCartQuoteTask(stores, quote, {
    failure: "No se pudo agregar el envio al carrito.",
    async run() {
      const { stabilized, form, quoteSnapshot } = await settleOffer(stores, quote, toFields(quote.quoteSnapshot));
      if (stabilized) {
        putIntoCart(stores, { ...quote, form }, quoteSnapshot);
        return {};
      }
      const { showNotification } = stores.shell.getState().actions;
      showNotification("No se agrego el envio porque 99Envios no devolvio un valor estable.", "error");
      return { form, quoteSnapshot, errorMessage: UNSTABLE_MESSAGE };
    },
  });
}

const UNSTABLE_MESSAGE =
  "No se pudo cerrar automaticamente el valor final. Quorvi no agrego el envio al carrito para evitar una orden con valor declarado incorrecto.";

function findProblem({ form, order, quoteSnapshot }: CartShippingQuoteState, cart: readonly CartLine[]): string {
  if (!cart.length) return "No hay productos en el carrito.";
  if (!quoteSnapshot) return "Cotiza el envio antes de agregarlo al carrito.";
  const summary = getEnvios99CollectionSummary(form, quoteSnapshot, order);
  // After an advance, too little can be left for a carrier to collect it.
  return summary.appliesCod && getCartCollection(summary) < envios99MinimumDeclaredValue
    ? describeCollectionMinimum("Con su envío, este pedido tiene")
    : validateEnvios99QuoteForm(form, order);
}

/**
 * Completes an offer. If the carrier also collects its own price, the collected amount has to cover the goods as well.
 */
async function settleOffer(stores: PosStores, quote: CartShippingQuoteState, quoteSnapshot: Fields) {
  if (isShippingIncluded(quote)) return stabilizeCartQuote(stores, quote, quoteSnapshot);
  const shippingChargeMode = normalizeShippingChargeMode(quoteSnapshot.shippingChargeMode);
  return { stabilized: true, form: { ...quote.form, shippingChargeMode }, quoteSnapshot };
}

function putIntoCart(stores: PosStores, quote: CartShippingQuoteState, quoteSnapshot: Fields): void {
  const { sale, shell } = stores;
  const { form, order } = quote;
  // The sale may have ended in another window while the carrier answered.
  if (sale.getState().cartQuote?.order !== order) return;
  const offer = finalizeIncludedShippingSnapshot(quoteSnapshot, order);
  const isCollected = Boolean(toFields(offer.quoteRequest).AplicaContrapago);
  // A parcel that is paid already is only insured for what is declared: that changes no price.
  const taken = isCollected ? applyDeclaredValueToCart(stores, offer) : offer;
  if (!taken) return;
  sale.setState({
    hasShipping: true,
    shippingAmount: String(Math.round(toPositiveNumber(taken.estimatedPrice))),
    ...(isCollected && { paymentMethod: CASH_ON_DELIVERY_METHOD }),
    shippingQuoteSnapshot: keepTypedDetails(taken, form, order),
    cartQuote: null,
    dialog: null,
  });
  // If it is opened again, the window shows the state in which the cart was quoted.
  const { cartSignature } = describeCart(stores);
  storeCartQuote(shell.getState().settings.activeStoreId, { ...quote, cartSignature, quoteSnapshot: taken });
}
