import type { ComponentRequirement, InventoryProduct } from "../model/productRecord";
import { getPrimaryComponentGroupId, normalizeComponentRequirements } from "../stock/componentRecipes";
import { findProductById } from "../stock/findProduct";
import { findGastronomyProfile } from "./gastronomyProfile";
import { addUpRequirements, listIngredients } from "./recipeAvailability";

export interface Kitchen {
  /** The store's `restaurant`, as it is stored. */
  restaurant: unknown;
  /** Whole, or with the component groups and all that the dish is served with. */
  inventory: readonly InventoryProduct[];
}

interface ServedDish {
  dish: InventoryProduct;
  quantity: number;
}

/** What a combo consists of. One that holds itself, in whatever way, would never end: `outer` are those around it. */
export function listComboDishes(
  combo: InventoryProduct,
  kitchen: Kitchen,
  outer: readonly string[] = [],
): ServedDish[] {
  const { comboItems = [] } = findGastronomyProfile(kitchen.restaurant, combo.id) ?? {};
  return comboItems.flatMap(({ productId, quantity }) => {
    const dish = findProductById(kitchen.inventory, productId);
    return dish && dish.id !== combo.id && !outer.includes(dish.id) ? [{ dish, quantity }] : [];
  });
}

/** With all that these are served with, and that with them. */
export function listServedIds(restaurant: unknown, ids: readonly string[]): string[] {
  const served = new Set(ids);
  // A set goes on to what is added to it meanwhile.
  for (const id of served) {
    for (const { productId } of findGastronomyProfile(restaurant, id)?.comboItems ?? []) served.add(productId);
  }
  return [...served];
}

/**
 * What a portion takes from the stock. The menu's recipe comes first, then the one that the inventory keeps with the product: a dish
 * with both is cooked once. A combo without any takes what its dishes take. Empty for what is counted by itself, or not at all.
 */
export function listDishIngredients(
  dish: InventoryProduct,
  kitchen: Kitchen,
  outer: readonly string[] = [],
): ComponentRequirement[] {
  const profile = findGastronomyProfile(kitchen.restaurant, dish.id);
  const described = profile ? listIngredients(profile, kitchen.inventory) : [];
  if (described.length > 0) return described;
  if (dish.componentStockEnabled) {
    const groupId = getPrimaryComponentGroupId(dish);
    return normalizeComponentRequirements(dish.componentRequirements).map((line) => ({ groupId, ...line }));
  }
  const parts = listComboDishes(dish, kitchen, outer).flatMap(({ dish: part, quantity }) =>
    listDishIngredients(part, kitchen, [...outer, dish.id]).map((line) => ({
      ...line,
      quantity: line.quantity * quantity,
    })),
  );
  return addUpRequirements(parts);
}

/** The dish as the stock has to know it: with the menu's recipe in place of its own. */
export function cookByMenu<Dish extends InventoryProduct>(dish: Dish, kitchen: Kitchen): Dish {
  const profile = findGastronomyProfile(kitchen.restaurant, dish.id);
  const isOwnRecipe = dish.componentStockEnabled === true && !profile?.recipe.enabled;
  if (!profile || isOwnRecipe) return dish;
  const componentRequirements = listDishIngredients(dish, kitchen);
  if (componentRequirements.length === 0) return dish;
  return {
    ...dish,
    componentStockEnabled: true,
    componentRequirements,
    // All sizes are cooked by the same one.
    variants: dish.variants?.map(({ componentStockEnabled, componentRequirements: _own, ...variant }) => variant),
  };
}

/** Somebody marked it, or something that it is served with. */
export function isCalledSoldOut(dish: InventoryProduct, kitchen: Kitchen, outer: readonly string[] = []): boolean {
  const isMarked = dish.restaurantSoldOut === true;
  if (isMarked || findGastronomyProfile(kitchen.restaurant, dish.id)?.manualSoldOut) return true;
  return listComboDishes(dish, kitchen, outer).some(({ dish: part }) =>
    isCalledSoldOut(part, kitchen, [...outer, dish.id]),
  );
}
