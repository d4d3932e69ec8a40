import { removeAccents, toLowerText } from "../core/rules/text";

interface DeliveryPlaces {
  customerCity?: unknown;
  storeCity?: unknown;
  pickupEnabled?: boolean;
}

/** Whoever lives in another city gets it sent; a neighbour may fetch it. */
export function suggestDeliveryMode({ customerCity, storeCity, pickupEnabled = true }: DeliveryPlaces) {
  const [customer, store] = [customerCity, storeCity].map(normalizeCityForComparison);
  return !pickupEnabled || (customer && store && customer !== store) ? "shipping" : "pickup";
}

function normalizeCityForComparison(city: unknown): string {
  return removeAccents(toLowerText(city))
    .replace(/[^a-z0-9]+/g, " ")
    .trim();
}
