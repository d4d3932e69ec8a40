import { type Fields, toCompactKey, toFields } from "../../core/rules/cloudValues";

export interface CarriedGuide {
  /** "tcc" or empty where somebody has found that out already. */
  carrierName?: string;
  order?: Fields;
}

/** TCC's guides take up one or two whole pages. The orders keep their carrier in many places. */
export function isTccCarrierGuide({ carrierName, order = {} }: CarriedGuide): boolean {
  const shipping = toFields(order.shipping);
  const places = [
    ...[{ carrierName }, shipping.envios99, shipping.quoteSnapshot, shipping],
    ...[order.shippingEnvios99, order.shippingQuoteSnapshot, order.envios99],
  ].map(toFields);
  const names = places.flatMap((place) => [place.carrierName, toFields(place.transportadora).nombre]);
  return names.some((name) => toCompactKey(name).startsWith("tcc"));
}
