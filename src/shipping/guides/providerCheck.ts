import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment, type ShippedOrder } from "./envios99Shipment";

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
  return { ...quoteSnapshot, ...Object.fromEntries(known.map((field) => [field, shipment[field]])) };
}
