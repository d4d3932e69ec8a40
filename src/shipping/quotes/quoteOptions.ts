import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import {
  getQuoteCarrierKey,
  getQuoteCarrierName,
  getQuoteServiceKey,
  getQuoteServiceName,
  normalizeCarrierKey,
} from "../../sales/parcel/carrierNames";
import { includedInCodChargeMode } from "./cashOnDelivery";

/** The price of one carrier for the parcel. All other fields of the carrier's answer are kept. */
export interface Envios99QuoteOption extends Fields {
  id: string;
  carrierName: string;
  serviceName: string;
  estimatedPrice: number;
}

/** The unchanged answer to a quote. */
export interface Envios99QuoteResult extends Fields {
  quotes?: readonly unknown[];
}

export const noQuoteMessage = "99Envios no devolvió tarifas disponibles. Revisa el destino y vuelve a cotizar.";

export function getQuoteOptionPrice(option: unknown): number {
  const { estimatedPrice, price, total, valor } = toFields(option);
  return Number(estimatedPrice ?? price ?? total ?? valor) || 0;
}

/** Returns true when the amount that the carrier collects includes the shipping. */
export function isIncludedShippingQuote(quote: unknown): boolean {
  const { shippingChargeMode, shippingIncludedInDeclared, quoteRequest } = toFields(quote);
  return (
    [shippingChargeMode, toFields(quoteRequest).shippingChargeMode].includes(includedInCodChargeMode) ||
    Boolean(shippingIncludedInDeclared)
  );
}

/** Lists one offer for each service of a carrier, the cheapest first. */
export function normalizeEnvios99QuoteOptions(quotes: unknown): Envios99QuoteOption[] {
  const offers = new Map<string, Envios99QuoteOption>();
  asArray(quotes).forEach((quote, position) => {
    if (!isRecord(quote)) return;
    const key = getQuoteDedupeKey(quote, position);
    const option = normalizeOption(quote, position);
    const held = offers.get(key);
    if (!held || isBetterOffer(option, held)) offers.set(key, option);
  });
  return [...offers.values()].sort(
    (a, b) =>
      a.estimatedPrice - b.estimatedPrice ||
      a.carrierName.localeCompare(b.carrierName) ||
      a.serviceName.localeCompare(b.serviceName),
  );
}

function normalizeOption(quote: Fields, position: number): Envios99QuoteOption {
  return {
    ...quote,
    id: deriveQuoteOptionId(quote, position),
    carrierName: getQuoteCarrierName(quote),
    serviceName: getQuoteServiceName(quote),
    estimatedPrice: getQuoteOptionPrice(quote),
  };
}

function isBetterOffer(option: Envios99QuoteOption, held: Envios99QuoteOption): boolean {
  const isIncluded = isIncludedShippingQuote(option);
  return isIncluded === isIncludedShippingQuote(held) ? option.estimatedPrice < held.estimatedPrice : isIncluded;
}

function getQuoteDedupeKey(quote: Fields, position: number): string {
  const carrierKey = getQuoteCarrierKey(quote);
  if (carrierKey) return `${carrierKey}|${getQuoteServiceKey(quote) || "default"}`;
  return normalizeCarrierKey(quote.id || quote.providerQuoteId) || `quote-${position}`;
}

/** Builds an id for offers that come without one. */
function deriveQuoteOptionId(quote: Fields, position: number): string {
  const price = Math.round(getQuoteOptionPrice(quote));
  return (
    firstText(quote.id, quote.providerQuoteId) ||
    [getQuoteCarrierKey(quote) || "carrier", getQuoteServiceKey(quote) || "service", price, position].join("-")
  );
}

/**
 * Removes an offer with the price 0, since that is a carrier's mistake. When several offers are free, it is a benefit
 * of 99Envios, so they are kept.
 */
export function listCredibleOffers(offers: readonly Envios99QuoteOption[]): readonly Envios99QuoteOption[] {
  const priced = offers.filter(({ estimatedPrice }) => estimatedPrice > 0);
  return offers.length - priced.length > 1 ? offers : priced;
}

/** Returns the chosen option, or else the first one. Throws when there is none. */
export function selectEnvios99QuoteOption(quoteResult: Envios99QuoteResult, selectedId = ""): Envios99QuoteOption {
  const options = normalizeEnvios99QuoteOptions(quoteResult.quotes);
  const option = findOptionById(options, selectedId) ?? options[0];
  if (!option) throw new Error(noQuoteMessage);
  return option;
}

export function findOptionById(options: readonly Envios99QuoteOption[], id: string): Envios99QuoteOption | undefined {
  return id ? options.find((option) => option.id === id || toText(option.providerQuoteId) === id) : undefined;
}
