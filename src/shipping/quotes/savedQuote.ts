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
 * The id of the option in a fresh answer that stands for the choice made before; empty without one. A carrier's price
 * changes, and its ids with it, but the person chose the carrier.
 */
export function findMatchingQuoteId(quoteResult: Envios99QuoteResult, savedQuote: unknown): string {
  const saved = toFields(savedQuote);
  const options = normalizeEnvios99QuoteOptions(quoteResult.quotes);
  const quoteId = firstText(saved.quoteId, saved.providerQuoteId);
  const providerQuoteId = firstText(saved.providerQuoteId);
  const hasSavedId = (option: Envios99QuoteOption) =>
    (quoteId !== "" && option.id === quoteId) ||
    (providerQuoteId !== "" && toText(option.providerQuoteId) === providerQuoteId);

  const carrierKey = getQuoteCarrierKey(saved);
  if (!carrierKey) return options.find(hasSavedId)?.id ?? "";
  const ofCarrier = options.filter((option) => getQuoteCarrierKey(option) === carrierKey);
  const serviceKey = getQuoteServiceKey(saved);
  const sameService = serviceKey && ofCarrier.find((option) => getQuoteServiceKey(option) === serviceKey);
  return (sameService || ofCarrier.find(hasSavedId) || ofCarrier[0])?.id ?? "";
}

/** A saved quote in the form of an option, to be shown among others. */
export function toEnvios99QuoteOption(savedQuote: unknown): Envios99QuoteOption {
  const saved = toFields(savedQuote);
  const carrierName = getQuoteCarrierName(saved);
  const serviceName = getQuoteServiceName(saved);
  const estimatedPrice = getQuoteOptionPrice(saved);
  const shippingChargeMode = normalizeShippingChargeMode(saved.shippingChargeMode);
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

/** The answer with the saved choice in it as it was saved: what was agreed on, not what it would cost now. */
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
  const merged = {
    ...chosen,
    ...saved,
    id: chosen.id,
    providerQuoteId: firstText(chosen.providerQuoteId, saved.providerQuoteId),
  };
  return { ...quoteResult, quotes: quotes.map((option) => (option === chosen ? merged : option)) };
}
