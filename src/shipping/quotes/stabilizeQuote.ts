import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { mapWithConcurrency } from "../../core/runtime/mapWithConcurrency";
import { getQuoteCarrierKey } from "./carrierNames";
import { includedInCodChargeMode } from "./cashOnDelivery";
import { type Envios99CollectionSummary, getEnvios99CollectionSummary } from "./collectionSummary";
import { estimateIncludedShippingDeclaredValue, finalizeIncludedShippingSnapshot } from "./includedShipping";
import type { Envios99QuoteForm } from "./quoteForm";
import {
  type Envios99QuoteOption,
  type Envios99QuoteResult,
  noQuoteMessage,
  normalizeEnvios99QuoteOptions,
} from "./quoteOptions";
import { buildEnvios99QuoteRequest, type Envios99QuoteRequest } from "./quoteRequest";
import { buildEnvios99QuoteSnapshot } from "./quoteSnapshot";
import { findMatchingQuoteId, toEnvios99QuoteOption } from "./savedQuote";
import type { ShippingOrder } from "./shippingOrder";
import { parseFlag } from "./values";

/** Asks the carriers once more, for another amount to collect. */
export type QuoteOperation = (request: {
  quoteInput: Envios99QuoteRequest;
  /** 1, 2 … */
  attempt: number;
  previousQuoteSnapshot: Fields;
  form: Envios99QuoteForm;
}) => Promise<Envios99QuoteResult>;

interface QuoteToStabilize {
  order: ShippingOrder;
  form: Envios99QuoteForm;
  quoteSnapshot: Fields;
  /** The buyer will pay another total than was agreed. */
  allowShippingChargeChange?: boolean;
  quote: QuoteOperation | undefined;
  maxAttempts?: number;
  now?: () => string;
}

interface StabilizedQuote {
  form: Envios99QuoteForm;
  /** Null where nobody had to be asked. */
  result: Envios99QuoteResult | null;
  quoteSnapshot: Fields;
  summary: Envios99CollectionSummary;
  attempts: number;
  stabilized: boolean;
}

const MOST_ATTEMPTS = 4;
/** Keeps a price that grows by a few pesos from running ahead for ever. */
const MARGIN = 100;

/**
 * Puts the shipping into what the carrier collects. That raises the carrier's price, which has to be collected too: so the
 * same carrier is asked again until its answer covers the goods.
 */
export async function stabilizeIncludedShippingQuote({
  order: given,
  form: givenForm,
  quoteSnapshot: givenSnapshot,
  allowShippingChargeChange = false,
  quote,
  maxAttempts = MOST_ATTEMPTS,
  now = () => new Date().toISOString(),
}: QuoteToStabilize): Promise<StabilizedQuote> {
  if (!quote) throw new Error("No hay cliente 99Envios disponible para recalcular el envio.");
  const order = allowShippingChargeChange ? forgetAgreedTotal(given) : given;
  const summarize = (form: Envios99QuoteForm, snapshot: Fields) =>
    getEnvios99CollectionSummary(form, snapshot, order, true);

  let [form, quoteSnapshot] = [givenForm, givenSnapshot];
  let result: Envios99QuoteResult | null = null;
  let summary = summarize(form, quoteSnapshot);
  const asked = new Set<number>();
  for (let attempt = 0; ; attempt++) {
    if (!summary.requiresIncludedShippingRequote) {
      const settled = finalizeIncludedShippingSnapshot(quoteSnapshot, order);
      return {
        form: settleForm(form, settled, summary),
        result,
        quoteSnapshot: settled,
        summary: summarize(form, settled),
        attempts: attempt,
        stabilized: true,
      };
    }
    const { baseDeclaredValue, declaredValue, shippingChargeAmount, targetDeclaredValue } = summary;
    const wanted = Math.round(
      attempt === 0
        ? estimateIncludedShippingDeclaredValue(
            baseDeclaredValue,
            declaredValue,
            shippingChargeAmount,
            quoteSnapshot.priceBreakdown,
          )
        : targetDeclaredValue + MARGIN,
    );
    if (attempt === maxAttempts || asked.has(wanted)) {
      return { form, result, quoteSnapshot, summary, attempts: maxAttempts, stabilized: false };
    }
    asked.add(wanted);
    form = {
      ...form,
      baseDeclaredValue: String(baseDeclaredValue),
      valorDeclarado: String(wanted),
      shippingChargeMode: includedInCodChargeMode,
    };
    const quoteInput = buildEnvios99QuoteRequest(order, form);
    result = await quote({ quoteInput, attempt: attempt + 1, previousQuoteSnapshot: quoteSnapshot, form });
    const selectedQuoteId = findMatchingQuoteId(result, quoteSnapshot);
    if (!selectedQuoteId) {
      throw new Error(
        "99Envios no devolvio una tarifa para la transportadora seleccionada. Vuelve a cotizar antes de continuar.",
      );
    }
    quoteSnapshot = buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult: result, selectedQuoteId, now: now() });
    summary = summarize(form, quoteSnapshot);
  }
}

/** Another carrier's price is no answer for the one that was chosen. */
export function refuseOtherCarrier(chosen: Fields, { quoteSnapshot }: Pick<StabilizedQuote, "quoteSnapshot">): void {
  const carrierKey = getQuoteCarrierKey(chosen);
  if (!carrierKey || getQuoteCarrierKey(quoteSnapshot) === carrierKey) return;
  throw new Error("La recotizacion cambio de transportadora. Vuelve a cotizar antes de sumar el envio.");
}

/** What is said once the buyer pays the shipping too. */
export function describeCoveredCollection({ attempts }: Pick<StabilizedQuote, "attempts">): string {
  return attempts > 1
    ? "Cotizacion final ajustada automaticamente."
    : "Cotizacion ajustada con envio incluido en el recaudo.";
}

/** What is collected is worked out afresh then. */
function forgetAgreedTotal(order: ShippingOrder): ShippingOrder {
  const { amount: _agreed, ...shipping } = toFields(order.shipping);
  return { ...order, total: 0, shipping };
}

function settleForm(
  form: Envios99QuoteForm,
  { baseDeclaredValue, declaredValue, shippingChargeMode }: Fields,
  summary: Envios99CollectionSummary,
): Envios99QuoteForm {
  return {
    ...form,
    baseDeclaredValue: String(baseDeclaredValue || summary.baseDeclaredValue),
    valorDeclarado: String(declaredValue || summary.declaredValue),
    shippingChargeMode: shippingChargeMode === includedInCodChargeMode ? shippingChargeMode : form.shippingChargeMode,
  };
}

interface OptionsToRequote {
  order: ShippingOrder;
  form: Envios99QuoteForm;
  quoteInput: Envios99QuoteRequest;
  quoteResult: Envios99QuoteResult;
  /** Without it, each offer waits until a person chooses it. */
  quote?: QuoteOperation;
  now?: () => string;
}

interface RequotedOptions {
  result: Envios99QuoteResult;
  /** Of the cheapest offer that covers the goods. */
  quoteSnapshot: Fields | null;
  form: Envios99QuoteForm;
  stabilized: boolean;
  requiresSelectedStabilization: boolean;
  attempts: number;
}

const ASKED_AT_ONCE = 4;
const MOST_ATTEMPTS_PER_OPTION = 3;

/** The offers as they are with the shipping in the collection, where that is wanted. */
export async function requoteOptionsWithIncludedShipping({
  order,
  form,
  quoteInput,
  quoteResult,
  quote,
  now = () => new Date().toISOString(),
}: OptionsToRequote): Promise<RequotedOptions> {
  const options = normalizeEnvios99QuoteOptions(quoteResult.quotes);
  const [first] = options;
  if (!first) throw new Error(noQuoteMessage);
  const describe = ({ id }: Envios99QuoteOption, quotes = options, input = quoteInput): Fields =>
    buildEnvios99QuoteSnapshot({
      order,
      quoteInput: input,
      quoteResult: { ...quoteResult, quotes },
      selectedQuoteId: id,
      now: now(),
    });

  const mode = form.shippingChargeMode || quoteInput.shippingChargeMode;
  const isCollected = parseFlag(quoteInput.AplicaContrapago ?? form.aplicaContrapago);
  if (mode !== includedInCodChargeMode || !isCollected) {
    return {
      result: { ...quoteResult, quotes: options },
      quoteSnapshot: describe(first),
      form,
      stabilized: true,
      requiresSelectedStabilization: false,
      attempts: 0,
    };
  }

  const request = {
    ...toFields(quoteResult.request ?? quoteInput),
    shippingChargeMode: includedInCodChargeMode,
    shippingIncludedInDeclared: true,
  };
  const pending = options.map((option) => ({ ...toEnvios99QuoteOption(describe(option)), stabilizationPending: true }));
  if (!quote) {
    return {
      result: {
        ...quoteResult,
        request,
        quotes: normalizeEnvios99QuoteOptions(pending),
        message: "Selecciona una transportadora para que Quorvi garantice el recaudo minimo antes de agregar el envio.",
      },
      quoteSnapshot: null,
      form,
      stabilized: false,
      requiresSelectedStabilization: true,
      attempts: 0,
    };
  }

  let attempts = 0;
  const countedQuote: QuoteOperation = (asked) => {
    attempts++;
    return quote(asked);
  };
  const includedForm: Envios99QuoteForm = { ...form, shippingChargeMode: includedInCodChargeMode };
  const requoted = await mapWithConcurrency(
    options,
    async (option, position) => {
      try {
        const { quoteSnapshot, stabilized } = await stabilizeIncludedShippingQuote({
          order,
          form: includedForm,
          quoteSnapshot: describe(option),
          quote: countedQuote,
          maxAttempts: MOST_ATTEMPTS_PER_OPTION,
          now,
        });
        const marks = stabilized
          ? { stabilizationPending: false, includedShippingExact: true }
          : { stabilizationPending: true, stabilizationFailed: true };
        return { ...toEnvios99QuoteOption(quoteSnapshot), ...marks };
      } catch {
        // The other carriers may still answer.
        return { ...pending[position], stabilizationPending: true, stabilizationFailed: true };
      }
    },
    ASKED_AT_ONCE,
  );

  const quotes = normalizeEnvios99QuoteOptions(requoted);
  const isStable = (option: Fields) => !option.stabilizationPending && !option.stabilizationFailed;
  const stabilized = requoted.every(isStable);
  const chosen = quotes.find(isStable);
  const input = { ...quoteInput, shippingChargeMode: includedInCodChargeMode } as const;
  return {
    result: {
      ...quoteResult,
      request,
      quotes,
      message: stabilized
        ? "Cotizaciones recalculadas con el envio incluido en el recaudo final."
        : "Algunas transportadoras no garantizaron recaudo suficiente. Selecciona una opcion estable o vuelve a cotizar.",
    },
    quoteSnapshot: chosen ? finalizeIncludedShippingSnapshot(describe(chosen, quotes, input), order) : null,
    form: {
      ...includedForm,
      baseDeclaredValue: firstText(
        chosen?.baseDeclaredValue,
        quoteInput.baseDeclaredValue || quoteInput.valorDeclarado || 0,
      ),
      valorDeclarado: firstText(chosen?.declaredValue, quoteInput.valorDeclarado || 0),
    },
    stabilized,
    requiresSelectedStabilization: !stabilized,
    attempts,
  };
}
