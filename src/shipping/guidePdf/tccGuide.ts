import { type Fields, toCompactKey, toFields } from "../../core/rules/cloudValues";

export interface CarriedGuide {
  /** The carrier, if it was determined before: "tcc", or an empty text for any other. */
  carrierName?: string;
  order?: Fields;
}

/**
 * Returns true for guides of TCC, which take up one or two whole pages. Orders can name their carrier in many places.
 */
export function isTccCarrierGuide({ carrierName, order = {} }: CarriedGuide): boolean {
  const shipping = toFields(order.shipping);
  const places = [
    ...[{ carrierName }, shipping.envios99, shipping.quoteSnapshot, shipping],
    ...[order.shippingEnvios99, order.shippingQuoteSnapshot, order.envios99],
  ].map(toFields);
  const names = places.flatMap((place) => [place.carrierName, toFields(place.transportadora).nombre]);
  return names.some((name) => toCompactKey(name).startsWith("tcc"));
}
