import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { InventoryProduct } from "../model/productRecord";
import { readLabel, readMenuData } from "./menuData";
import { toMenuId } from "./menuId";
import { countRecipePortions } from "./recipePortions";

interface MenuProductInput<Product> {
  product: Product;
  /** The store's `restaurant`, as it is stored. */
  restaurant: unknown;
  /** Whole: ingredients are kept in its component groups. */
  inventory: readonly InventoryProduct[];
}

/** By the product's id. Each restaurant's are read once for all of its products. */
const indexProfiles = rememberPerRecord((restaurant: Fields): ReadonlyMap<string, Fields> => {
  const profiles = new Map<string, Fields>();
  for (const stored of asArray(restaurant.productGastronomyProfiles)) {
    const profile = toFields(stored);
    const productId = toMenuId(profile.productId);
    if (productId && !profiles.has(productId)) profiles.set(productId, profile);
  }
  return profiles;
});

/** What the restaurant says of a dish; undefined for one that nobody described. */
export const findGastronomyProfile = (restaurant: unknown, productId: string): Fields | undefined =>
  indexProfiles(toFields(restaurant)).get(toMenuId(productId));

/** As the menu offers it: cooked when it's ordered, as long as there are ingredients and nobody calls it sold out. */
export function applyGastronomyProfileToProduct<Product extends InventoryProduct>({
  product,
  restaurant,
  inventory,
}: MenuProductInput<Product>): Product {
  const profile = findGastronomyProfile(restaurant, product.id);
  const isFlagged = product.restaurantSoldOut === true;
  if (!profile) return { ...product, ...offer(!isFlagged) };

  const portions = countRecipePortions(profile, inventory);
  const shortage = findShortage(profile, portions);
  const isOffered = !isFlagged && profile.enabled !== false && !shortage;
  return {
    ...product,
    ...offer(isOffered),
    stock: isOffered ? (portions ?? product.stock) : 0,
    restaurantMenu: {
      ...readMenuData(profile),
      availabilityReason: isOffered ? "" : shortage || readLabel(profile.soldOutReason, 120),
      timeZone: readLabel(toFields(restaurant).timeZone, 80) || "America/Bogota",
    },
  };
}

function offer(isOffered: boolean) {
  return { madeToOrder: isOffered, allowSaleWithoutStock: isOffered, restaurantSoldOut: !isOffered };
}

/** Empty while the dish can be made. */
function findShortage(profile: Fields, portions: number | null): string {
  if (profile.manualSoldOut === true) return "Agotado temporalmente";
  return portions === 0 ? "Ingrediente agotado" : "";
}
