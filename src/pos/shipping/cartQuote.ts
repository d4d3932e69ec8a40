import { askCarriers } from "../../shipping/quotes/askCarriers";
import {
  deductFromCodChargeMode,
  includedInCodChargeMode,
  normalizeShippingChargeMode,
} from "../../shipping/quotes/cashOnDelivery";
import { noOffices } from "../../shipping/quotes/officePickup";
import { getPreferredQuoteId, rankQuotesByPreferredCarrier } from "../../shipping/quotes/preferredCarrier";
import { validateEnvios99QuoteForm } from "../../shipping/quotes/quoteChecks";
import { type Envios99QuoteForm, unlockQuoteFormDestination } from "../../shipping/quotes/quoteForm";
import {
  findOptionById,
  isIncludedShippingQuote,
  listCredibleOffers,
  noQuoteMessage,
  normalizeEnvios99QuoteOptions,
} from "../../shipping/quotes/quoteOptions";
import { buildEnvios99QuoteRequest } from "../../shipping/quotes/quoteRequest";
import { findMatchingQuoteId } from "../../shipping/quotes/savedQuote";
import type { PosStores } from "../sale/posSaleState";
import { describeOffer, isShippingIncluded, leaveShippingOut, noPrices } from "./cartQuoteRules";
import { changeCartQuote, getIdleCartQuote, refuseCartQuote, runCartQuoteTask } from "./cartQuoteTasks";
import { findUsualCarrier } from "./cartQuoteWindow";

/** Asks every carrier for its price. The shipping is put into the collection later, if at all: first its price is known. */
export async function quoteCartShipping(stores: PosStores): Promise<void> {
  const quote = getIdleCartQuote(stores);
  if (!quote) return;
  const { order } = quote;
  const problem = validateEnvios99QuoteForm(quote.form, order);
  if (problem) {
    refuseCartQuote(stores, quote, problem);
    return;
  }
  await runCartQuoteTask(stores, quote, {
    failure: "No se pudo cotizar el envio con 99Envios.",
    async run() {
      stores.sale.setState(({ cart }) => ({ unquotedCart: cart }));
      const asked: Envios99QuoteForm = isShippingIncluded(quote)
        ? leaveShippingOut(quote).form
        : { ...quote.form, shippingChargeMode: deductFromCodChargeMode };
      const request = buildEnvios99QuoteRequest(order, asked);
      const answer = await askCarriers(stores.shell.getState().settings, order, request);
      // On a new device, the store's orders may have come only since the window opened.
      const preferredCarrierKey = findUsualCarrier(stores);
      const form = {
        ...asked,
        baseDeclaredValue: String(request.baseDeclaredValue),
        valorDeclarado: String(request.valorDeclarado),
      };
      const result = {
        ...answer,
        request: answer.request ?? request,
        quotes: rankQuotesByPreferredCarrier(answer.quotes, preferredCarrierKey),
        // Prices that nobody chose from yet grow old too.
        quotedAt: new Date().toISOString(),
      };
      if (!result.quotes.length) throw new Error(noQuoteMessage);
      stores.sale.setState({ unquotedCart: null });
      const chosenId = getPreferredQuoteId(listCredibleOffers(result.quotes), preferredCarrierKey);
      const quoteSnapshot = chosenId ? describeOffer({ ...quote, form, result }, chosenId) : null;
      return { form, result, quoteSnapshot, preferredCarrierKey, officePickupState: noOffices, errorMessage: "" };
    },
  });
}

export function selectCartShippingQuote(stores: PosStores, quoteId: string): void {
  const quote = getIdleCartQuote(stores);
  if (!quote?.result) return;
  const option = findOptionById(normalizeEnvios99QuoteOptions(quote.result.quotes), quoteId);
  if (!option || option.id === findMatchingQuoteId(quote.result, quote.quoteSnapshot)) return;
  const shippingChargeMode = normalizeShippingChargeMode(
    isIncludedShippingQuote(option) ? includedInCodChargeMode : deductFromCodChargeMode,
  );
  const changed = { form: { ...quote.form, shippingChargeMode }, result: quote.result };
  const leavesOut = shippingChargeMode === deductFromCodChargeMode && isShippingIncluded(quote);
  const { form, result } = leavesOut ? leaveShippingOut(quote) : changed;
  const quoteSnapshot = describeOffer({ ...quote, form, result }, option.id);
  changeCartQuote(stores, quote, { form, result, quoteSnapshot, officePickupState: noOffices, errorMessage: "" });
}

/** Clears the quote. What was typed stays, and the destination no longer follows the customer. */
export function clearCartShippingQuote(stores: PosStores): void {
  const quote = getIdleCartQuote(stores);
  if (!quote) return;
  const { officePickup: _forgotten, ...form } = unlockQuoteFormDestination(quote.form);
  changeCartQuote(stores, quote, { ...noPrices, form, errorMessage: "" });
}
