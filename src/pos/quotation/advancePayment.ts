import { askCarriers, type ShippingStore } from "../../shipping/quotes/askCarriers";
import { deductFromCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import { validateEnvios99QuoteForm } from "../../shipping/quotes/quoteChecks";
import { buildEnvios99QuoteForm, type Envios99QuoteForm } from "../../shipping/quotes/quoteForm";
import { buildEnvios99QuoteRequest } from "../../shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot } from "../../shipping/quotes/quoteSnapshot";
import { findMatchingQuoteId } from "../../shipping/quotes/savedQuote";
import type { ShippingOrder } from "../../shipping/quotes/shippingOrder";
import { selectPosPaymentMethod } from "../payment/selectPosPaymentMethod";
import type { AdvancePaymentQuoteState, PosStores } from "../sale/posSaleState";
import { declareGoods } from "../shipping/cartQuoteRules";
import { previewCart } from "../shipping/previewCart";
import {
  createAdvancePaymentQuoteState,
  getAdvanceQuoteSignature,
  getSalePaidInAdvance,
  isAdvancePaymentOffered,
} from "./advancePaymentState";

export async function toggleAdvancePaymentComparison(stores: PosStores, isWanted: boolean): Promise<void> {
  if (isWanted) await quoteAdvancePayment(stores);
  else stores.sale.setState({ advancePayment: null });
}

/** Asks what the same parcel costs when its carrier has nothing to collect. */
async function quoteAdvancePayment({ sale, shell }: PosStores): Promise<void> {
  const state = sale.getState();
  if (!isAdvancePaymentOffered(state)) {
    sale.setState({ advancePayment: null });
    return;
  }
  const { settings } = shell.getState();
  const order = previewCart(state, shell.getState(), "Transferencia");
  const form = buildAdvanceForm(order, state.shippingQuoteSnapshot, settings.shippingOrigin);
  const unasked = createAdvancePaymentQuoteState(getAdvanceQuoteSignature(state));
  const problem = settings.isOnline
    ? validateEnvios99QuoteForm(form, order)
    : "No pudimos conectar con 99Envios en este momento.";
  if (problem) {
    sale.setState({ advancePayment: { ...unasked, errorMessage: problem } });
    return;
  }

  const waiting = { ...unasked, loading: true };
  sale.setState({ advancePayment: waiting });
  const answer = await findPrice(order, form, state.shippingQuoteSnapshot, settings);
  // Meanwhile somebody may have switched it off, or ended the sale.
  if (sale.getState().advancePayment === waiting) sale.setState({ advancePayment: { ...unasked, ...answer } });
}

/** The customer takes the offer: the cart becomes what it was compared with. */
export function applyAdvancePaymentQuote(stores: PosStores): void {
  const { sale, shell } = stores;
  const paidInAdvance = getSalePaidInAdvance(sale.getState(), shell.getState());
  if (!paidInAdvance) return;
  sale.setState({ ...paidInAdvance, dialog: null });
  // This also decides which account receives the money.
  selectPosPaymentMethod(stores, paidInAdvance.paymentMethod);
  shell.getState().actions.showNotification("Carrito cambiado a cotizacion de pago adelantado.", "success");
}

/** The parcel and its way are those of the quote in the cart, without anything to collect. */
function buildAdvanceForm(
  order: ReturnType<typeof previewCart>,
  quote: object | null,
  storeOrigin: object | null,
): Envios99QuoteForm {
  const form = buildEnvios99QuoteForm({ ...order, shipping: { ...order.shipping, envios99: quote } }, storeOrigin);
  return { ...form, valorDeclarado: declareGoods(order, false), shippingChargeMode: deductFromCodChargeMode };
}

/** The price of the carrier that was chosen for the cart, or of the cheapest where it doesn't offer any. */
async function findPrice(
  order: ShippingOrder,
  form: Envios99QuoteForm,
  currentQuote: unknown,
  store: ShippingStore,
): Promise<Partial<AdvancePaymentQuoteState>> {
  const quoteInput = buildEnvios99QuoteRequest(order, form);
  try {
    const quoteResult = await askCarriers(store, order, quoteInput);
    const selectedQuoteId = findMatchingQuoteId(quoteResult, currentQuote);
    return { snapshot: buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult, selectedQuoteId }) };
  } catch (error) {
    const message = error instanceof Error ? error.message : "";
    return { errorMessage: message || "No se pudo cotizar el pago adelantado." };
  }
}
