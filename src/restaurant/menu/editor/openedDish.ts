import { asArray } from "../../../core/rules/text";
import type { Kitchen } from "../../../goods/menu/dishRecipe";
import { type GastronomyProfile, getProductGastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import type { RestaurantHub } from "../../settings/hub/restaurantHub";

type OpenHub = Pick<RestaurantHub, "restaurant" | "products">;

/** The dish's profile in its present state. Whether it is sold out is stored with the product. */
export function openDish(productId: string, { restaurant, products }: OpenHub): GastronomyProfile {
  const profile = getProductGastronomyProfile(restaurant, productId);
  const isMarked = products.some(({ id, restaurantSoldOut }) => id === profile.productId && restaurantSoldOut === true);
  return { ...profile, manualSoldOut: profile.manualSoldOut || isMarked };
}

/** The kitchen as it would be with what is typed here. */
export function tryProfile(profile: GastronomyProfile, { restaurant, products }: OpenHub): Kitchen {
  const productGastronomyProfiles = [profile, ...asArray(restaurant.productGastronomyProfiles)];
  return { restaurant: { ...restaurant, productGastronomyProfiles }, inventory: products };
}
