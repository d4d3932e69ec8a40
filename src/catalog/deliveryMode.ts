import { removeAccents, toLowerText, toText } from "../core/rules/text";

interface DeliveryPlaces {
  /** Where the buyer wants it, if they have said so. */
  customerAddress?: unknown;
  customerCity?: unknown;
  storeCity?: unknown;
  pickupEnabled?: boolean;
}

/** Whoever has written an address, or lives in another city, gets it sent; a neighbour may fetch it. */
export function suggestDeliveryMode(places: DeliveryPlaces): "pickup" | "shipping" {
  const { customerAddress, customerCity, storeCity, pickupEnabled = true } = places;
  if (toText(customerAddress).trim()) return "shipping";
  const [customer, store] = [customerCity, storeCity].map(normalizeCityForComparison);
  return !pickupEnabled || (customer && store && customer !== store) ? "shipping" : "pickup";
}

function normalizeCityForComparison(city: unknown): string {
  return removeAccents(toLowerText(city))
    .replace(/[^a-z0-9]+/g, " ")
    .trim();
}
