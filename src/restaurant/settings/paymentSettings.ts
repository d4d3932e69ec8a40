import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, toLowerText } from "../../core/rules/text";

export type RestaurantPaymentMethod = "cash" | "card" | "transfer";

export const restaurantPaymentMethods: readonly { id: RestaurantPaymentMethod; label: string }[] = [
  { id: "cash", label: "Efectivo" },
  { id: "card", label: "Tarjeta" },
  { id: "transfer", label: "Transferencia" },
];

export interface RestaurantPaymentSettings {
  /** The methods in the order in which they were switched on. */
  acceptedMethods: RestaurantPaymentMethod[];
  discountsEnabled: boolean;
}

/**
 * Reads the methods from a store's settings, its restaurant's, or these alone. If none is accepted, the restaurant has
 * never chosen, and accepts all.
 */
export function normalizeRestaurantPaymentSettings(stored: unknown): RestaurantPaymentSettings {
  const given = toFields(stored);
  const restaurant = toFields(given.restaurant ?? given);
  const { acceptedMethods, methods, discountsEnabled } = toFields(restaurant.paymentSettings ?? restaurant);
  const chosen = Array.isArray(acceptedMethods) ? acceptedMethods : asArray(methods);
  const names = new Set(chosen.map((id) => toLowerText(id).trim()));
  const all = restaurantPaymentMethods.map(({ id }) => id);
  const accepted = [...names].flatMap((name) => all.find((id) => id === name) ?? []);
  return { acceptedMethods: accepted.length > 0 ? accepted : all, discountsEnabled: discountsEnabled !== false };
}

/** The restaurant with a change in how it is paid. Whatever else it has stored stays. */
export function changeRestaurantPayments(restaurant: Fields, patch: Partial<RestaurantPaymentSettings>): Fields {
  return { ...restaurant, paymentSettings: { ...toFields(restaurant.paymentSettings), ...patch } };
}

/** What the restaurant takes, in the order in which people read it. */
export function getRestaurantAcceptedPaymentMethods(stored: unknown): typeof restaurantPaymentMethods {
  const { acceptedMethods } = normalizeRestaurantPaymentSettings(stored);
  return restaurantPaymentMethods.filter(({ id }) => acceptedMethods.includes(id));
}

export const getRestaurantPosPaymentLabels = (stored: unknown): string[] =>
  getRestaurantAcceptedPaymentMethods(stored).map(({ label }) => label);
