import { type Fields, toFields } from "../core/rules/cloudValues";
import { asArray, toLowerText } from "../core/rules/text";

export type RestaurantPaymentMethod = "cash" | "card" | "transfer";

export const restaurantPaymentMethods: readonly { id: RestaurantPaymentMethod; label: string }[] = [
  { id: "cash", label: "Efectivo" },
  { id: "card", label: "Tarjeta" },
  { id: "transfer", label: "Transferencia" },
];

interface RestaurantPaymentSettings {
  /** In the order in which they were switched on. */
  acceptedMethods: RestaurantPaymentMethod[];
  discountsEnabled: boolean;
}

/** A restaurant that accepts nothing has never chosen, and takes all. */
export function normalizeRestaurantPaymentSettings(restaurant: unknown): RestaurantPaymentSettings {
  const { acceptedMethods, methods, discountsEnabled } = toFields(toFields(restaurant).paymentSettings);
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

/** What the restaurant takes, as the counter names it. */
export function getRestaurantPosPaymentLabels(restaurant: unknown): string[] {
  const { acceptedMethods } = normalizeRestaurantPaymentSettings(restaurant);
  return restaurantPaymentMethods.filter(({ id }) => acceptedMethods.includes(id)).map(({ label }) => label);
}
