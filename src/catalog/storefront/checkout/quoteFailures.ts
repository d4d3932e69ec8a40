import { isUnanswered, readRefusalCode } from "../../../core/backend/refusals";
import { toFields } from "../../../core/rules/cloudValues";
import { removeAccents, toLowerText, toText } from "../../../core/rules/text";
import { reportClientError } from "../../../core/startup/clientErrors";
import { QUOTE_TIMEOUT } from "./quoteDeadline";

/** Recognizes why a cart has no price, and writes the text that the buyer reads. */
const readMessage = (error: unknown) => (error instanceof Error ? error.message.trim() : "");

const CARRIER_UNAVAILABLE = [
  "catalog_shipping_preferred_carrier_unavailable",
  "catalog_shipping_cod_carrier_unavailable",
];

export const isCarrierUnavailableError = (error: unknown) => CARRIER_UNAVAILABLE.includes(readRefusalCode(error));

/** Returns true when no carrier delivers there. */
export const hasNoShippingOptions = (error: unknown) => readRefusalCode(error) === "catalog_shipping_options_empty";

const BASE_QUOTE_INVALID = [
  "catalog_shipping_base_quote_expired",
  "catalog_shipping_base_selection_invalid",
  "catalog_shipping_cart_changed",
];

/** Returns true when the prepaid price, on which the one with collection is based, is no longer valid. */
export const isBaseQuoteInvalidError = (error: unknown) => BASE_QUOTE_INVALID.includes(readRefusalCode(error));

/** Returns true when the store's price is now higher than the one that the buyer has seen. */
export const isPriceChangedError = (error: unknown) => readRefusalCode(error) === "catalog_price_changed";

const EXPIRED_PHRASES = [
  "cotizacion de envio vencio",
  "vuelve a cotizar",
  "transportadora seleccionada ya no esta disponible",
  "carrito cambio",
];

export function isShippingQuoteExpiredError(error: unknown): boolean {
  const message = removeAccents(toLowerText(readMessage(error)));
  return isBaseQuoteInvalidError(error) || EXPIRED_PHRASES.some((phrase) => message.includes(phrase));
}

export const QUOTE_WITHOUT_VALUE = "catalog_shipping_quote_without_value";

/** Words from the carriers' own system, which mean nothing to a buyer. */
const TECHNICAL = /99\s*env[ií]os|cotizaci[oó]n.*respond|http[\s_-]?\d{3}|provider/i;

export function describeCatalogShippingError(error: unknown, isCashOnDelivery = false): string {
  if (isUnanswered(error)) return NO_ANSWER;
  const message = readMessage(error);
  const isCarriers = readRefusalCode(error) === "catalog_shipping_quote_failed" || hasNoShippingOptions(error);
  if (!isCarriers && message === QUOTE_TIMEOUT) return TOO_SLOW;
  if (!isCarriers && message === QUOTE_WITHOUT_VALUE) return INCOMPLETE;
  const texts = isCashOnDelivery ? CASH_ON_DELIVERY_TEXTS : PREPAID_TEXTS;
  return isCarriers || TECHNICAL.test(message) ? texts.failed : message || texts.unknown;
}

const NO_ANSWER = "No pudimos comunicarnos con la tienda. Revisa tu conexión e intenta nuevamente.";
const TOO_SLOW = "La respuesta está tardando demasiado. Revisa tu conexión e intenta nuevamente.";
const INCOMPLETE = "La transportadora no devolvio una tarifa completa. Intenta cotizar nuevamente.";

const PREPAID_TEXTS = {
  failed: "No pudimos calcular el envio en este momento. Intenta nuevamente.",
  unknown: "No se pudo validar el envio.",
};

const CASH_ON_DELIVERY_TEXTS = {
  failed: "No pudimos calcular la tarifa final contra entrega. Intenta nuevamente.",
  unknown: "No se pudo calcular la tarifa final contra entrega.",
};

export function reportCheckoutShippingWarning(error: unknown, phase: "prepaid" | "cash-on-delivery"): void {
  const diagnosticId = toText(toFields(toFields(error).details).diagnosticId).slice(0, 120);
  const source = { source: "catalog-checkout-shipping", module: "public-catalog", severity: "warn" } as const;
  reportClientError(error, { ...source, phase, diagnosticId });
}
