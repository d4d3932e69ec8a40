import { toFields } from "../../core/rules/cloudValues";
import { cutText, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../model/productRecord";
import { getSelectableVariants } from "../model/selectableVariants";
import { findProductById } from "../stock/findProduct";
import { cookByMenu, isCalledSoldOut, type Kitchen, listDishIngredients, listServedIds } from "./dishRecipe";
import { findGastronomyProfile, type GastronomyProfile } from "./gastronomyProfile";
import type { RestaurantMenuData } from "./menuData";
import { countPortions, describeAvailability, type RecipeAvailability } from "./recipeAvailability";

interface MenuProductInput<Product> extends Kitchen {
  product: Product;
}

/** As the menu offers it: cooked when it's ordered, as long as there are ingredients and nobody calls it sold out. */
export function applyGastronomyProfileToProduct<Product extends InventoryProduct>({
  product,
  ...kitchen
}: MenuProductInput<Product>): Product {
  const ingredients = listDishIngredients(product, kitchen);
  const { portions, available, reason } = getDishAvailability(product, kitchen, ingredients);
  const profile = findGastronomyProfile(kitchen.restaurant, product.id);
  const cooked = cookByMenu(product, kitchen, ingredients);
  if (!profile) return { ...cooked, ...offer(available) };

  const isOffered = profile.enabled && available;
  return {
    ...cooked,
    ...offer(isOffered),
    stock: isOffered ? (portions ?? product.stock) : 0,
    restaurantMenu: {
      ...pickMenuData(profile, kitchen),
      availabilityReason: isOffered ? "" : reason || profile.soldOutReason,
      timeZone: cutText(toText(toFields(kitchen.restaurant).timeZone), 80) || "America/Bogota",
    },
  };
}

/** How many of a dish can be served; of a combo, by what its dishes allow. */
export function getDishAvailability(
  dish: InventoryProduct,
  kitchen: Kitchen,
  ingredients = listDishIngredients(dish, kitchen),
): RecipeAvailability {
  const portions = countPortions(ingredients, kitchen.inventory) ?? countOfSizes(dish, kitchen);
  return describeAvailability(portions, isCalledSoldOut(dish, kitchen));
}

/** Of a dish whose sizes have a recipe each, as many as of the size that there are most of. */
function countOfSizes(dish: InventoryProduct, kitchen: Kitchen): number | null {
  const portions = getSelectableVariants(dish).map(
    ({ componentStockEnabled = dish.componentStockEnabled, componentRequirements }) => {
      const size = { ...dish, componentStockEnabled, componentRequirements };
      return countPortions(listDishIngredients(size, kitchen), kitchen.inventory);
    },
  );
  const counted = portions.filter((count) => count !== null);
  return counted.length > 0 && counted.length === portions.length ? Math.max(...counted) : null;
}

function offer(isOffered: boolean) {
  return { madeToOrder: isOffered, allowSaleWithoutStock: isOffered, restaurantSoldOut: !isOffered };
}

/** What the menu shows of a dish. Its recipe stays with the restaurant. A combo has the allergens of all that it serves. */
function pickMenuData(
  profile: GastronomyProfile,
  { restaurant, inventory }: Kitchen,
): Omit<RestaurantMenuData, "availabilityReason" | "timeZone"> {
  const { modifierMinimum, modifierMaximum, dietaryTags } = profile;
  const served = listServedIds(restaurant, [profile.productId]);
  const allergens = served.flatMap((id) => findGastronomyProfile(restaurant, id)?.allergens ?? []);
  const comboItems = profile.comboItems.map((item) => ({
    ...item,
    label: findProductById(inventory, item.productId)?.name || item.label,
  }));
  const { prepMinutes, channelPrices, schedulePrices } = profile;
  return {
    modifierMinimum,
    modifierMaximum,
    dietaryTags,
    allergens: [...new Set(allergens)],
    comboItems,
    prepMinutes,
    channelPrices,
    schedulePrices,
  };
}
