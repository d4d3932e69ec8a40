import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment, type ShippedOrder } from "../../core/rules/envios99Shipment";
import { firstText, toLowerText } from "../../core/rules/text";

/** The fields about a guide that was requested but never confirmed. */
const PROVIDER_CHECK_FIELDS = [
  "requiresProviderCheck",
  "canRetryGeneration",
  "generationAttempt",
  "generationStatus",
  "providerStatus",
  "lastErrorSanitized",
  "error",
  "errorHint",
];

/**
 * Keeps these fields when there is a new quote. The store may already have paid for a guide, and that is unknown until
 * somebody has checked.
 */
export function keepProviderCheck(quoteSnapshot: Fields, order: ShippedOrder): Fields {
  const shipment = toFields(getEnvios99Shipment(order));
  if (!shipment.requiresProviderCheck) return quoteSnapshot;
  const known = PROVIDER_CHECK_FIELDS.filter((field) => shipment[field] !== undefined);
  return {
    ...quoteSnapshot,
    ...Object.fromEntries(known.map((field) => [field, shipment[field]])),
    askedCarrier: { name: getAskedCarrier(shipment), attempt: shipment.generationAttempt ?? 0 },
  };
}

/**
 * Returns the carrier that was asked for the guide. The current quote may be from another carrier, where nobody would
 * find the guide.
 */
function getAskedCarrier({ askedCarrier, generationAttempt = 0, carrierName, transportadora }: Fields): string {
  const { name, attempt } = toFields(askedCarrier);
  return attempt === generationAttempt ? firstText(name) : firstText(carrierName, toFields(transportadora).nombre);
}

/** Tells what somebody has to check at 99Envios before requesting the guide again. */
export function describeProviderCheck(shipment: Fields): string {
  const { providerStatus, errorHint, error } = shipment;
  const last = toFields(shipment.lastErrorSanitized);
  const status = Number(firstText(providerStatus, last.providerStatus, last.status)) || 0;
  const hint = firstText(errorHint, last.hint, error, last.message);
  if (status < 500 && !/server error|error interno/.test(toLowerText(hint))) {
    return (
      hint || "99Envíos no confirmó el resultado. Verifica en el portal que la guía no exista antes de reintentar."
    );
  }
  const carrier = getAskedCarrier(shipment);
  return `99Envíos recibió la solicitud${carrier && ` para ${carrier}`}, pero su API devolvió un error interno y Quorvi no confirmó ninguna guía. Verifica el portal antes de reintentar. Si ya la generaste allí, vincúlala con “Guía generada fuera de Quorvi”.`;
}
