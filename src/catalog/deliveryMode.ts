import { removeAccents, toLowerText, toText } from "../core/rules/text";

interface DeliveryPlaces {
  /** The address for the order, if the buyer has given one. */
  customerAddress?: unknown;
  customerCity?: unknown;
  storeCity?: unknown;
  pickupEnabled?: boolean;
}

/** Suggests shipping to buyers who have given an address or live in another city. Others can pick the order up. */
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
