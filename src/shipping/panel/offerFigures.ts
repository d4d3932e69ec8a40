import { type Fields, toFields } from "../../core/rules/cloudValues";
import { type Envios99QuoteOption, isIncludedShippingQuote } from "../quotes/quoteOptions";
import { firstPositive, toPositiveNumber } from "../quotes/values";

/** What an offer means for the store's money. */
export interface OfferFigures {
  declaredValue: number;
  /** The declared value of the goods alone. */
  baseDeclaredValue: number;
  price: number;
  /** The part of the collected money that remains after the carrier has deducted its price. */
  gain: number;
}

export function getOfferFigures(offer: Envios99QuoteOption, request: Fields): OfferFigures {
  const ownRequest = toFields(offer.quoteRequest);
  const declaredValue = firstPositive(offer.declaredValue, ownRequest.valorDeclarado, request.valorDeclarado);
  const price = offer.estimatedPrice;
  return {
    declaredValue,
    baseDeclaredValue: firstPositive(
      offer.baseDeclaredValue,
      ownRequest.baseDeclaredValue,
      request.baseDeclaredValue,
      request.valorDeclarado,
    ),
    price,
    gain: Math.max(0, declaredValue - price),
  };
}

/** Returns true when the buyer pays the shipping on delivery, and the carrier's price is the one for that amount. */
export function isShippingIncludedInOption(offer: Envios99QuoteOption): boolean {
  const request = toFields(offer.quoteRequest);
  const declaredValue = firstPositive(offer.declaredValue, request.valorDeclarado);
  const baseDeclaredValue = firstPositive(offer.baseDeclaredValue, request.baseDeclaredValue);
  return (
    !offer.stabilizationPending &&
    !offer.stabilizationFailed &&
    declaredValue >= baseDeclaredValue + offer.estimatedPrice &&
    isIncludedShippingQuote(offer)
  );
}

const PARTS_OF_PRICE = [
  ["Flete", "freight"],
  ["Contra entrega", "cashOnDelivery"],
  ["Seguro", "returnInsurance"],
  ["Sobre flete", "declaredSurcharge"],
  ["Comision", "internalCommission"],
] as const;

export function listPriceParts(offer: Envios99QuoteOption): { label: string; amount: number }[] {
  const breakdown = toFields(offer.priceBreakdown);
  return PARTS_OF_PRICE.map(([label, part]) => ({ label, amount: Number(breakdown[part]) || 0 })).filter(
    ({ amount }) => amount !== 0,
  );
}

const weightStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 2 });
const lengthStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 1 });

/**
 * Describes a parcel by its weight, height, length and width: "1,5 kg - 10 x 20 x 15 cm". Returns an empty text when
 * the request has none of them.
 */
export function describePackage({ peso, alto, largo, ancho }: Fields): string {
  const sides = [alto, largo, ancho];
  const weight = peso ? `${weightStyle.format(toPositiveNumber(peso))} kg` : "";
  const size = sides.every(Boolean)
    ? sides.map((side) => `${lengthStyle.format(toPositiveNumber(side))} cm`).join(" x ")
    : "";
  return [weight, size].filter(Boolean).join(" - ");
}
