/*
 * Keeps a shipping choice alive when carriers answer again. A saved quote of unknown shape is read
 * field by field; its carrier, service and ids find the counterpart in the new answer, and the
 * merge puts the saved terms into that option. Matching yields an id rather than an option, and an
 * empty text means that nothing corresponds.
 */
import { isRecord, toFields } from "../../core/rules/cloudValues";
import { toNumber } from "../../core/rules/recordAmounts";
import { firstText, toText } from "../../core/rules/text";
import {
  getQuoteCarrierKey,
  getQuoteCarrierName,
  getQuoteServiceKey,
  getQuoteServiceName,
} from "../../sales/parcel/carrierNames";
import { includedInCodChargeMode, normalizeShippingChargeMode } from "./cashOnDelivery";
import {
  type Envios99QuoteOption,
  type Envios99QuoteResult,
  findOptionById,
  getQuoteOptionPrice,
  normalizeEnvios99QuoteOptions,
} from "./quoteOptions";

/**
 * Finds the option in a new answer that corresponds to the saved choice, and returns its id or an empty text. It also
 * searches by carrier, because prices and ids change while the person chose a carrier.
 */
export function findMatchingQuoteId(quoteResult: Envios99QuoteResult, savedQuote: unknown): string {
  const saved = toFields(savedQuote);
  const options = normalizeEnvios99QuoteOptions(quoteResult.quotes);
  const quoteId = firstText(saved.quoteId, saved.providerQuoteId);
  const providerQuoteId = firstText(saved.providerQuoteId);
  // Both checks skip empty ids. Otherwise a saved quote without a provider id could match an
  // option that has none either.
  const hasSavedId = (option: Envios99QuoteOption) =>
    (quoteId !== "" && option.id === quoteId) ||
    (providerQuoteId !== "" && toText(option.providerQuoteId) === providerQuoteId);

  const carrierKey = getQuoteCarrierKey(saved);
  // Without a known carrier only the ids count, and there is no fallback to another option.
  if (!carrierKey) return options.find(hasSavedId)?.id ?? "";
  const ofCarrier = options.filter((option) => getQuoteCarrierKey(option) === carrierKey);
  const serviceKey = getQuoteServiceKey(saved);
  const sameService = serviceKey && ofCarrier.find((option) => getQuoteServiceKey(option) === serviceKey);
  // The service goes before the id. If carrier A's express was saved with id 7, and the answer now
  // has A's express as 9 and A's standard as 7, this returns 9. The last resort is the carrier's
  // first option; another carrier's option is never taken, which requireSameCarrier in
  // stabilizeQuote.ts relies on.
  return (sameService || ofCarrier.find(hasSavedId) || ofCarrier[0])?.id ?? "";
}

/** Returns a saved quote as an option, so that it can be shown among others. */
export function toEnvios99QuoteOption(savedQuote: unknown): Envios99QuoteOption {
  const saved = toFields(savedQuote);
  const carrierName = getQuoteCarrierName(saved);
  const serviceName = getQuoteServiceName(saved);
  const estimatedPrice = getQuoteOptionPrice(saved);
  const shippingChargeMode = normalizeShippingChargeMode(saved.shippingChargeMode);
  // Fallbacks with ?? apply only to missing or null fields, so a saved charge of 0 stays 0 instead
  // of becoming the estimated price.
  return {
    id: firstText(saved.quoteId, saved.providerQuoteId) || `${carrierName}-${serviceName}`,
    providerQuoteId: firstText(saved.providerQuoteId, saved.quoteId),
    carrierName,
    serviceName,
    estimatedPrice,
    estimatedDelivery: toText(saved.estimatedDelivery),
    transportadora: toFields(saved.transportadora),
    priceBreakdown: toFields(saved.priceBreakdown),
    effectiveness: saved.effectiveness ?? null,
    declaredValue: toNumber(saved.declaredValue),
    baseDeclaredValue: toNumber(saved.baseDeclaredValue),
    collectionValue: toNumber(saved.collectionValue ?? saved.declaredValue),
    shippingChargeAmount: toNumber(saved.shippingChargeAmount ?? estimatedPrice),
    shippingChargeMode,
    shippingIncludedInDeclared: shippingChargeMode === includedInCodChargeMode,
    minimumProductCollectionGuaranteed: Boolean(saved.minimumProductCollectionGuaranteed),
    stabilizationPending: saved.stabilizationPending === true,
    stabilizationFailed: saved.stabilizationFailed === true,
    includedShippingOverCollectionAmount: toNumber(saved.includedShippingOverCollectionAmount),
    quoteRequest: toFields(saved.quoteRequest),
  };
}

/** Replaces the chosen option in the answer by the saved one, since the price that was agreed still counts. */
export function mergeSelectedQuoteIntoResult<Result extends Envios99QuoteResult | null>(
  quoteResult: Result,
  savedQuote: unknown,
): Result {
  if (!isRecord(quoteResult)) return quoteResult;
  const quotes = normalizeEnvios99QuoteOptions(quoteResult.quotes);
  const chosen = isRecord(savedQuote)
    ? findOptionById(quotes, findMatchingQuoteId(quoteResult, savedQuote))
    : undefined;
  if (!chosen) return { ...quoteResult, quotes };
  const saved = toEnvios99QuoteOption(savedQuote);
  // The order of the spreads matters: saved values win, then the ids of the new answer are put
  // back. An option now at 14,000 that was saved at 12,000 shows 12,000 under its new id.
  const merged = {
    ...chosen,
    ...saved,
    id: chosen.id,
    providerQuoteId: firstText(chosen.providerQuoteId, saved.providerQuoteId),
  };
  // Compares by reference, so chosen has to be an element of this same quotes array. The option
  // keeps its position in the list.
  return { ...quoteResult, quotes: quotes.map((option) => (option === chosen ? merged : option)) };
}
