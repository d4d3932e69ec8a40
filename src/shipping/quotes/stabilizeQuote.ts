import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getQuoteCarrierKey } from "../../sales/parcel/carrierNames";
import { includedInCodChargeMode } from "./cashOnDelivery";
import { type Envios99CollectionSummary, getEnvios99CollectionSummary } from "./collectionSummary";
import { describeCollectionMinimum, envios99MinimumDeclaredValue, hasAgreedOrderTotal } from "./declaredValue";
import { estimateIncludedShippingDeclaredValue, finalizeIncludedShippingSnapshot } from "./includedShipping";
import type { Envios99QuoteForm } from "./quoteForm";
import type { Envios99QuoteResult } from "./quoteOptions";
import { buildEnvios99QuoteRequest, type Envios99QuoteRequest } from "./quoteRequest";
import { buildEnvios99QuoteSnapshot } from "./quoteSnapshot";
import { findMatchingQuoteId } from "./savedQuote";
import type { ShippingOrder } from "./shippingOrder";

/** Asks the carriers again with another amount to collect. */
export type QuoteOperation = (request: {
  quoteInput: Envios99QuoteRequest;
  /** The number of the attempt, from 1. */
  attempt: number;
  previousQuoteSnapshot: Fields;
  form: Envios99QuoteForm;
}) => Promise<Envios99QuoteResult>;

interface QuoteToStabilize {
  order: ShippingOrder;
  form: Envios99QuoteForm;
  quoteSnapshot: Fields;
  /** True when the buyer will pay another total than the agreed one. */
  allowShippingChargeChange?: boolean;
  quote: QuoteOperation | undefined;
  maxAttempts?: number;
  now?: () => string;
}

/** A carrier's price, with the request that it answers. */
interface AskedQuote {
  form: Envios99QuoteForm;
  /** The carriers' answer. Null when they didn't have to be asked. */
  result: Envios99QuoteResult | null;
  quoteSnapshot: Fields;
  summary: Envios99CollectionSummary;
}

interface StabilizedQuote extends AskedQuote {
  attempts: number;
  stabilized: boolean;
}

const MOST_ATTEMPTS = 4;
/** A margin in pesos, so that a price which rises by a few pesos each time doesn't need another request. */
const MARGIN = 100;

/**
 * Includes the shipping in the amount that the carrier collects. This raises the carrier's price, which has to be
 * collected too, so the same carrier is asked again until its answer covers the goods. Throws when the amount is below
 * the carriers' minimum.
 */
export async function stabilizeIncludedShippingQuote({
  order: given,
  form,
  quoteSnapshot,
  allowShippingChargeChange = false,
  quote,
  maxAttempts = MOST_ATTEMPTS,
  now = () => new Date().toISOString(),
}: QuoteToStabilize): Promise<StabilizedQuote> {
  if (!quote) throw new Error("No hay cliente 99Envios disponible para recalcular el envio.");
  const order = allowShippingChargeChange ? forgetAgreedTotal(given) : given;
  const asked = new Set<number>();
  let current = summarize(order, { form, quoteSnapshot, result: null });
  for (let attempts = 0; ; attempts++) {
    if (!current.summary.requiresIncludedShippingRequote) return settle(order, current, attempts);
    const wanted = chooseCollection(current, attempts === 0);
    if (attempts === maxAttempts || asked.has(wanted)) {
      return { ...current, attempts: maxAttempts, stabilized: false };
    }
    asked.add(wanted);
    const wantedForm = fillInCollection(current, wanted);
    const quoteInput = buildEnvios99QuoteRequest(order, wantedForm);
    const previousQuoteSnapshot = current.quoteSnapshot;
    const result = await quote({ quoteInput, attempt: attempts + 1, previousQuoteSnapshot, form: wantedForm });
    const chosen = { order, quoteInput, quoteResult: result, now: now() };
    const selectedQuoteId = requireSameCarrier(result, previousQuoteSnapshot);
    const answered = buildEnvios99QuoteSnapshot({ ...chosen, selectedQuoteId });
    current = summarize(order, { form: wantedForm, quoteSnapshot: answered, result });
  }
}

/** Removes the agreed total, so that the amount to collect is computed again. */
function forgetAgreedTotal(order: ShippingOrder): ShippingOrder {
  const { amount: _agreed, ...shipping } = toFields(order.shipping);
  return { ...order, total: 0, shipping };
}

function summarize(order: ShippingOrder, asked: Omit<AskedQuote, "summary">): AskedQuote {
  return { ...asked, summary: getEnvios99CollectionSummary(asked.form, asked.quoteSnapshot, order, true) };
}

/**
 * Chooses the next amount to collect. The first one is estimated from the parts of the carrier's price, and the
 * following ones from its answers.
 */
function chooseCollection({ summary, quoteSnapshot }: AskedQuote, isFirst: boolean): number {
  const { baseDeclaredValue, declaredValue, shippingChargeAmount, targetDeclaredValue } = summary;
  if (!isFirst) return Math.round(targetDeclaredValue + MARGIN);
  const { priceBreakdown } = quoteSnapshot;
  return estimateIncludedShippingDeclaredValue(baseDeclaredValue, declaredValue, shippingChargeAmount, priceBreakdown);
}

function fillInCollection({ form, summary }: AskedQuote, valorDeclarado: number): Envios99QuoteForm {
  return {
    ...form,
    baseDeclaredValue: String(summary.baseDeclaredValue),
    valorDeclarado: String(valorDeclarado),
    shippingChargeMode: includedInCodChargeMode,
  };
}

function requireSameCarrier(result: Envios99QuoteResult, chosen: Fields): string {
  const quoteId = findMatchingQuoteId(result, chosen);
  if (quoteId) return quoteId;
  throw new Error(
    "99Envios no devolvio una tarifa para la transportadora seleccionada. Vuelve a cotizar antes de continuar.",
  );
}

function settle(order: ShippingOrder, { form, summary, ...asked }: AskedQuote, attempts: number): StabilizedQuote {
  const quoteSnapshot = finalizeIncludedShippingSnapshot(collectExactly(order, asked.quoteSnapshot, summary), order);
  const { baseDeclaredValue, declaredValue, shippingChargeMode } = quoteSnapshot;
  const settledForm = {
    ...form,
    baseDeclaredValue: String(baseDeclaredValue || summary.baseDeclaredValue),
    valorDeclarado: String(declaredValue || summary.declaredValue),
    shippingChargeMode: shippingChargeMode === includedInCodChargeMode ? shippingChargeMode : form.shippingChargeMode,
  };
  return { ...summarize(order, { ...asked, form: settledForm, quoteSnapshot }), attempts, stabilized: true };
}

/**
 * Sets the collected amount to exactly the goods and the carrier's price. The carriers were asked about a slightly
 * higher amount, so their price also covers this one.
 */
function collectExactly(order: ShippingOrder, quote: Fields, summary: Envios99CollectionSummary): Fields {
  if (!summary.isIncludedStable || hasAgreedOrderTotal(order)) return quote;
  const { targetDeclaredValue: declaredValue } = summary;
  if (declaredValue < envios99MinimumDeclaredValue) {
    throw new Error(describeCollectionMinimum("Con su envío, este pedido tiene"));
  }
  return { ...quote, declaredValue };
}

/** Throws when the new price is from another carrier than the chosen one. */
export function refuseOtherCarrier(chosen: Fields, { quoteSnapshot }: Pick<StabilizedQuote, "quoteSnapshot">): void {
  const carrierKey = getQuoteCarrierKey(chosen);
  if (!carrierKey || getQuoteCarrierKey(quoteSnapshot) === carrierKey) return;
  throw new Error("La recotizacion cambio de transportadora. Vuelve a cotizar antes de sumar el envio.");
}

/** Returns the message for when the buyer also pays the shipping. */
export function describeCoveredCollection({ attempts }: Pick<StabilizedQuote, "attempts">): string {
  return attempts > 1
    ? "Cotizacion final ajustada automaticamente."
    : "Cotizacion ajustada con envio incluido en el recaudo.";
}
