import { toFields } from "../core/rules/cloudValues";
import { asArray, toLowerText } from "../core/rules/text";

const restaurantPaymentMethods = [
  { id: "cash", label: "Efectivo" },
  { id: "card", label: "Tarjeta" },
  { id: "transfer", label: "Transferencia" },
];

/** What the restaurant takes, as the counter names it. One that accepts nothing has never chosen, and takes all. */
export function getRestaurantPosPaymentLabels(restaurant: unknown): string[] {
  const { acceptedMethods, methods } = toFields(toFields(restaurant).paymentSettings);
  const chosen = Array.isArray(acceptedMethods) ? acceptedMethods : asArray(methods);
  const accepted = chosen.map((id) => toLowerText(id).trim());
  const taken = restaurantPaymentMethods.filter(({ id }) => accepted.includes(id));
  return (taken.length > 0 ? taken : restaurantPaymentMethods).map(({ label }) => label);
}
