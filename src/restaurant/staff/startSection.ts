import { toLowerText } from "../../core/rules/text";
import { resolveRestaurantOperatingModel } from "../settings/operatingModel";

interface StaffPlace {
  role: unknown;
  /** The restaurant's settings as they are stored. */
  restaurant: unknown;
}

/** The page on which somebody's day begins. A kitchen that only delivers has no tables to look over. */
export function getRestaurantStartSection({ role, restaurant }: StaffPlace): "pos" | "orders" | "restaurantHome" {
  if (toLowerText(role).trim() === "seller") return "pos";
  return isDeliveryFirst(restaurant) ? "orders" : "restaurantHome";
}

export const isDeliveryFirst = (restaurant: unknown): boolean =>
  resolveRestaurantOperatingModel(restaurant).model === "delivery_first";
