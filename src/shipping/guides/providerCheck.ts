import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText } from "../../core/rules/text";
import { getEnvios99Shipment, type ShippedOrder } from "../../sales/parcel/envios99Shipment";

/** What is known of a guide that was asked for and never confirmed. */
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

/** Another quote doesn't undo an earlier request: until somebody has looked, the store may already have paid a guide. */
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

/** Who was asked for the guide: the quote may be another carrier's by now, with whom nobody would find it. */
function getAskedCarrier({ askedCarrier, generationAttempt = 0, carrierName, transportadora }: Fields): string {
  const { name, attempt } = toFields(askedCarrier);
  return attempt === generationAttempt ? firstText(name) : firstText(carrierName, toFields(transportadora).nombre);
}

/** What somebody has to look for at 99Envios before the guide may be asked for again. */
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
