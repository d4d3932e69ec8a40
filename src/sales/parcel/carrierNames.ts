import { toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText } from "../../core/rules/text";

/** "Inter Rapidisimo" and "interrapidisimo" are one carrier. */
export function normalizeCarrierKey(name: unknown): string {
  return toLowerText(name).replace(/\s/g, "");
}

/** Who takes the parcel, as an option of a quote, a saved quote or an older record says it. */
export function getQuoteCarrierName(quote: unknown): string {
  const { carrierName, transportadora, quoteRequest, transportadoraNombre, carrier } = toFields(quote);
  return firstText(
    carrierName,
    toFields(transportadora).nombre,
    toFields(toFields(quoteRequest).transportadora).nombre,
    transportadoraNombre,
    typeof carrier === "string" ? carrier : "",
    typeof transportadora === "string" ? transportadora : "",
  );
}

/** Whether a carrier has quoted a parcel or takes it, and not the store's own courier. */
export function isForCarrier(shipping: unknown): boolean {
  const { envios99, quoteSnapshot, guideId, guideNumber, carrierName } = toFields(shipping);
  return Boolean(envios99 || quoteSnapshot || guideId || guideNumber || carrierName);
}

export function getQuoteServiceName(quote: unknown): string {
  const { serviceName, service, nombreServicio, serviceId, IdServicio } = toFields(quote);
  return firstText(serviceName, service, nombreServicio, serviceId, IdServicio);
}

export function getQuoteCarrierKey(quote: unknown): string {
  return normalizeCarrierKey(getQuoteCarrierName(quote));
}

export function getQuoteServiceKey(quote: unknown): string {
  return normalizeCarrierKey(getQuoteServiceName(quote));
}
