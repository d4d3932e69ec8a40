import { toFields } from "../../core/rules/cloudValues";
import { cutText, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../model/productRecord";
import { findGastronomyProfile, type GastronomyProfile } from "./gastronomyProfile";
import type { RestaurantMenuData } from "./menuData";
import { computeRecipeAvailability } from "./recipeAvailability";

interface MenuProductInput<Product> {
  product: Product;
  /** The store's `restaurant`, as it is stored. */
  restaurant: unknown;
  /** Whole: ingredients are kept in its component groups. */
  inventory: readonly InventoryProduct[];
}

/** As the menu offers it: cooked when it's ordered, as long as there are ingredients and nobody calls it sold out. */
export function applyGastronomyProfileToProduct<Product extends InventoryProduct>({
  product,
  restaurant,
  inventory,
}: MenuProductInput<Product>): Product {
  const profile = findGastronomyProfile(restaurant, product.id);
  const isFlagged = product.restaurantSoldOut === true;
  if (!profile) return { ...product, ...offer(!isFlagged) };

  const { portions, available, reason } = computeRecipeAvailability(profile, inventory);
  const isOffered = !isFlagged && profile.enabled && available;
  return {
    ...product,
    ...offer(isOffered),
    stock: isOffered ? (portions ?? product.stock) : 0,
    restaurantMenu: {
      ...pickMenuData(profile),
      availabilityReason: isOffered ? "" : reason || profile.soldOutReason,
      timeZone: cutText(toText(toFields(restaurant).timeZone), 80) || "America/Bogota",
    },
  };
}

function offer(isOffered: boolean) {
  return { madeToOrder: isOffered, allowSaleWithoutStock: isOffered, restaurantSoldOut: !isOffered };
}

/** Without the recipe, which is nobody's business. */
function pickMenuData(profile: GastronomyProfile): Omit<RestaurantMenuData, "availabilityReason" | "timeZone"> {
  const { modifierMinimum, modifierMaximum, dietaryTags, allergens, comboItems } = profile;
  const { prepMinutes, channelPrices, schedulePrices } = profile;
  return {
    modifierMinimum,
    modifierMaximum,
    dietaryTags,
    allergens,
    comboItems,
    prepMinutes,
    channelPrices,
    schedulePrices,
  };
}
