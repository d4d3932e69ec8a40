/*
 * Decides what happens to the carriers' offers when the shipping is to be part of the amount
 * collected on delivery. If that isn't wanted, the offers pass through and the cheapest credible
 * one becomes the snapshot. If it is, either all carriers are asked again through `quote`, or the
 * offers are marked as pending so that a person picks one first. Offers are turned into snapshots
 * and back into offers on the way, and the marks `stabilizationPending` and `stabilizationFailed`
 * tell later steps which ones can be relied on.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { mapWithConcurrency } from "../../core/runtime/mapWithConcurrency";
import { includedInCodChargeMode } from "./cashOnDelivery";
import { finalizeIncludedShippingSnapshot } from "./includedShipping";
import type { Envios99QuoteForm } from "./quoteForm";
import {
  type Envios99QuoteOption,
  type Envios99QuoteResult,
  listCredibleOffers,
  noQuoteMessage,
  normalizeEnvios99QuoteOptions,
} from "./quoteOptions";
import type { Envios99QuoteRequest } from "./quoteRequest";
import { buildEnvios99QuoteSnapshot } from "./quoteSnapshot";
import { toEnvios99QuoteOption } from "./savedQuote";
import type { ShippingOrder } from "./shippingOrder";
import { type QuoteOperation, stabilizeIncludedShippingQuote } from "./stabilizeQuote";
import { parseFlag } from "./values";

/** The carriers' answer to a quote, with the request. */
interface AnsweredQuote {
  order: ShippingOrder;
  form: Envios99QuoteForm;
  quoteInput: Envios99QuoteRequest;
  quoteResult: Envios99QuoteResult;
  /** Asks the carriers again. When missing, that happens only for the offer that a person chooses. */
  quote?: QuoteOperation;
}

interface RequotedOptions {
  result: Envios99QuoteResult;
  /** The cheapest offer whose collected amount covers the goods. */
  quoteSnapshot: Fields | null;
  form: Envios99QuoteForm;
  /**
   * Also true when the shipping isn't included, since there is then nothing to recalculate.
   */
  stabilized: boolean;
  requiresSelectedStabilization: boolean;
  /**
   * Counts the calls to `quote` for all offers together, failed ones included.
   */
  attempts: number;
}

/** Returns the offers with the shipping included in the collected amount, if that is wanted. */
export async function requoteOptionsWithIncludedShipping(answered: AnsweredQuote): Promise<RequotedOptions> {
  const { form, quoteInput, quoteResult, quote } = answered;
  const quotes = normalizeEnvios99QuoteOptions(quoteResult.quotes);
  if (!quotes.length) throw new Error(noQuoteMessage);
  const mode = form.shippingChargeMode || quoteInput.shippingChargeMode;
  // Without cash on delivery there is no collected amount that could hold the shipping. The form's
  // flag is read only when the request has none: a false in the request stands.
  if (mode === includedInCodChargeMode && parseFlag(quoteInput.AplicaContrapago ?? form.aplicaContrapago)) {
    return quote ? askAllAgain(answered, quotes, quote) : leaveToPerson(answered, quotes);
  }
  // Offers that aren't credible are never shown, so they can't be saved either.
  const [cheapest] = listCredibleOffers(quotes);
  return {
    result: { ...quoteResult, quotes },
    quoteSnapshot: cheapest ? describeOffer(answered, cheapest) : null,
    form,
    stabilized: true,
    requiresSelectedStabilization: false,
    attempts: 0,
  };
}

function describeOffer({ order, quoteInput, quoteResult }: AnsweredQuote, offer: Envios99QuoteOption): Fields {
  // The list is cut down to this offer, so the snapshot can't fall back to another carrier's.
  const onlyOffer = { ...quoteResult, quotes: [offer] };
  return buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult: onlyOffer, selectedQuoteId: offer.id });
}

function showOffers({ quoteResult, quoteInput }: AnsweredQuote, offers: unknown[], message: string) {
  const request = {
    ...toFields(quoteResult.request ?? quoteInput),
    shippingChargeMode: includedInCodChargeMode,
    shippingIncludedInDeclared: true,
  };
  // Sorts the offers again, because their prices may have changed since the first answer.
  return { ...quoteResult, request, quotes: normalizeEnvios99QuoteOptions(offers), message };
}

const toPendingOffer = (answered: AnsweredQuote, offer: Envios99QuoteOption) => ({
  ...toEnvios99QuoteOption(describeOffer(answered, offer)),
  stabilizationPending: true,
});

/** Leaves the choice to the person, so that only the chosen carrier is asked again. */
function leaveToPerson(answered: AnsweredQuote, offers: readonly Envios99QuoteOption[]): RequotedOptions {
  return {
    result: showOffers(
      answered,
      offers.map((offer) => toPendingOffer(answered, offer)),
      "Selecciona una transportadora para que Quorvi garantice el recaudo minimo antes de agregar el envio.",
    ),
    quoteSnapshot: null,
    form: answered.form,
    stabilized: false,
    requiresSelectedStabilization: true,
    attempts: 0,
  };
}

/**
 * Limits how many offers are being recalculated at the same time.
 */
const ASKED_AT_ONCE = 4;
const MOST_ATTEMPTS_PER_OFFER = 3;

/**
 * An offer without either mark counts as stable.
 */
const isStable = (offer: Fields) => !offer.stabilizationPending && !offer.stabilizationFailed;

async function askAllAgain(
  answered: AnsweredQuote,
  offers: readonly Envios99QuoteOption[],
  quote: QuoteOperation,
): Promise<RequotedOptions> {
  // The wanted mode may have come from the form or from the request alone, so it is set in copies
  // of both. The caller's objects stay as they were.
  const form: Envios99QuoteForm = { ...answered.form, shippingChargeMode: includedInCodChargeMode };
  const quoteInput: Envios99QuoteRequest = { ...answered.quoteInput, shippingChargeMode: includedInCodChargeMode };
  let attempts = 0;
  const countedQuote: QuoteOperation = (asked) => {
    // Counted before the call, so an attempt that throws is included. The offers run side by side
    // but share this counter, which works because the increment isn't interrupted by an await.
    attempts++;
    return quote(asked);
  };
  const askAgain = (offer: Envios99QuoteOption) => requoteOffer({ ...answered, form, quote: countedQuote }, offer);
  const requoted = await mapWithConcurrency(offers, askAgain, ASKED_AT_ONCE);

  // One offer that failed is enough to make the whole answer unstable, even though a snapshot of a
  // stable one may still be returned.
  const stabilized = requoted.every(isStable);
  const result = showOffers(
    answered,
    requoted,
    stabilized
      ? "Cotizaciones recalculadas con el envio incluido en el recaudo final."
      : "Algunas transportadoras no garantizaron recaudo suficiente. Selecciona una opcion estable o vuelve a cotizar.",
  );
  // The list is sorted by price, so the first stable offer is also the cheapest stable one. With
  // prices of 9000 (failed), 11000 and 12000 (both stable), it is the one at 11000.
  const cheapest = result.quotes.find(isStable);
  const { baseDeclaredValue, valorDeclarado } = quoteInput;
  // The form takes over the values of that offer, so that it matches the snapshot. When no offer
  // is stable, the requested values go back into the form and the snapshot is null.
  return {
    result,
    quoteSnapshot: cheapest
      ? finalizeIncludedShippingSnapshot(describeOffer({ ...answered, quoteInput }, cheapest), answered.order)
      : null,
    form: {
      ...form,
      baseDeclaredValue: firstText(cheapest?.baseDeclaredValue, baseDeclaredValue),
      valorDeclarado: firstText(cheapest?.declaredValue, valorDeclarado),
    },
    stabilized,
    requiresSelectedStabilization: !stabilized,
    attempts,
  };
}

/** Asks one carrier again. Its failure is marked in its offer, so that the others can still answer. */
async function requoteOffer(answered: AnsweredQuote, offer: Envios99QuoteOption): Promise<Envios99QuoteOption> {
  const { order, form, quote } = answered;
  const failed = { stabilizationPending: true, stabilizationFailed: true };
  try {
    // The await has to stay inside the try: a rejected promise that was returned directly would
    // skip the catch and fail the whole batch.
    const { quoteSnapshot, stabilized } = await stabilizeIncludedShippingQuote({
      order,
      form,
      quote,
      maxAttempts: MOST_ATTEMPTS_PER_OFFER,
      quoteSnapshot: describeOffer(answered, offer),
    });
    const marks = stabilized ? { stabilizationPending: false, includedShippingExact: true } : failed;
    // The marks come last, so they override any that the converted snapshot carries.
    return { ...toEnvios99QuoteOption(quoteSnapshot), ...marks };
  } catch {
    // Goes back to the offer as the carrier first answered it. It stays in the list, but
    // `isStable` keeps it from becoming the snapshot.
    return { ...toPendingOffer(answered, offer), ...failed };
  }
}
