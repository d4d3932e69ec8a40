import { toAmount } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import type { ComponentRequirement, InventoryProduct, ServedUnits } from "../model/productRecord";
import { getSelectableVariants } from "../model/selectableVariants";
import { getProductAvailableStock } from "../stock/availableStock";
import { getPrimaryComponentGroupId, normalizeComponentRequirements } from "../stock/componentRecipes";
import { findProductById } from "../stock/findProduct";
import { findGastronomyProfile, type GastronomyProfile, getProductGastronomyProfile } from "./gastronomyProfile";
import {
  addUpRequirements,
  getRecipeCostPerServing,
  getRecipeLinesPerServing,
  listIngredients,
} from "./recipeAvailability";

/** What a store tells about its dishes to whoever lists or counts its goods. */
export interface DishNotes {
  /** What a restaurant has noted about its dishes, as the store's record holds it. Missing for a shop. */
  restaurant?: unknown;
}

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

type Combo = Pick<GastronomyProfile, "productId" | "comboItems">;

/**
 * The dishes of a combo. `outer` names the combos around it: one that contained itself, even through others, would
 * never end.
 */
function listComboDishes(
  { productId: comboId, comboItems }: Combo,
  { inventory }: Kitchen,
  outer: readonly string[] = [],
): ServedDish[] {
  return comboItems.flatMap(({ productId, quantity }) => {
    const dish = findProductById(inventory, productId);
    return dish && ![...outer, comboId].includes(dish.id) ? [{ dish, quantity }] : [];
  });
}

/** These dishes, all that they are served with, and what goes with that in turn. */
export function listServedIds(restaurant: unknown, ids: readonly string[]): string[] {
  const served = new Set(ids);
  // The loop also reaches what is added to the set meanwhile.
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
  const parts = listComboDishes(profile ?? { productId: dish.id, comboItems: [] }, kitchen, outer).flatMap(
    ({ dish: part, quantity }) =>
      listDishIngredients(part, kitchen, [...outer, dish.id]).map((line) => ({
        ...line,
        quantity: line.quantity * quantity,
      })),
  );
  return addUpRequirements(parts);
}

/**
 * What a combo takes besides ingredients: its drinks, and whatever else is counted by itself. Of a drink with sizes it takes none,
 * since nobody knows which one is served.
 */
function listServedUnits(combo: Combo, kitchen: Kitchen, outer: readonly string[] = []): ServedUnits[] {
  return listComboDishes(combo, kitchen, outer).flatMap(({ dish, quantity }) => {
    const isCounted = getProductAvailableStock(dish) > 0 && getSelectableVariants(dish).length === 0;
    const isOwnUnit = isCounted && listDishIngredients(dish, kitchen).length === 0;
    const profile = findGastronomyProfile(kitchen.restaurant, dish.id);
    const units = [
      ...(isOwnUnit ? [{ productId: dish.id, name: dish.name, quantity: 1 }] : []),
      ...(profile ? listServedUnits(profile, kitchen, [...outer, combo.productId]) : []),
    ];
    return units.map((served) => ({ ...served, quantity: served.quantity * quantity }));
  });
}

/** The dish with what the menu says of its stock and its cost, in place of what the inventory does. */
export function cookByMenu<Dish extends InventoryProduct>(
  dish: Dish,
  kitchen: Kitchen,
  componentRequirements = listDishIngredients(dish, kitchen),
): Dish {
  const profile = findGastronomyProfile(kitchen.restaurant, dish.id);
  if (!profile) return setCost(dish, toAmount(dish.cost));
  const servedUnits = listServedUnits(profile, kitchen);
  const cost = getDishCost(profile, kitchen) || toAmount(dish.cost);
  const served = { ...setCost(dish, cost), ...(servedUnits.length > 0 && { servedUnits }) };
  const isOwnRecipe = dish.componentStockEnabled === true && !profile.recipe.enabled;
  if (isOwnRecipe || componentRequirements.length === 0) return served;
  return {
    ...served,
    componentStockEnabled: true,
    componentRequirements,
    // One recipe serves all sizes.
    variants: served.variants?.map(({ componentStockEnabled, componentRequirements: _own, ...variant }) => variant),
  };
}

/** The dish as the inventory's pages read it. A shop has no menu, and its products stay as they are. */
export const readByMenu = (dish: InventoryProduct, kitchen: Kitchen): InventoryProduct =>
  kitchen.restaurant ? cookByMenu(dish, kitchen) : dish;

/** Where to change what a dish takes from the stock, if `isCookedByMenu`. */
export const COOKED_BY_MENU = "Descuenta su receta de Administración: Menú, recetas e insumos.";

/** Whether recipes of the menu decide how many portions there are: the dish's own, or those of what a combo serves. */
export function isCookedByMenu(dish: InventoryProduct, kitchen: Kitchen): boolean {
  const profile = findGastronomyProfile(kitchen.restaurant, dish.id);
  if (!profile) return false;
  if (getRecipeLinesPerServing(profile).length > 0) return true;
  return !dish.componentStockEnabled && listDishIngredients(dish, kitchen).length > 0;
}

/**
 * A recipe serves all sizes alike, so a cost that somebody typed for one of them is closer. A size with a price of its own has a
 * cost of 0 as long as nobody has typed any.
 */
function setCost<Dish extends InventoryProduct>(dish: Dish, cost: number): Dish {
  if (cost === 0) return dish;
  const variants = dish.variants?.map((variant) =>
    toAmount(variant.cost) > 0 ? variant : { ...variant, cost: "" as const },
  );
  return { ...dish, cost, ...(variants && { variants }) };
}

/** Whether somebody marked the dish as sold out, or something that it is served with. */
export function isCalledSoldOut(dish: InventoryProduct, kitchen: Kitchen, outer: readonly string[] = []): boolean {
  const profile = findGastronomyProfile(kitchen.restaurant, dish.id);
  if (dish.restaurantSoldOut === true || !profile) return dish.restaurantSoldOut === true;
  const parts = listComboDishes(profile, kitchen, outer);
  return profile.manualSoldOut || parts.some((part) => isCalledSoldOut(part.dish, kitchen, [...outer, dish.id]));
}

/**
 * The cost of one portion. A combo without a recipe of its own costs what its dishes do, by their recipes or by the
 * inventory. One with its own recipe takes its drinks besides that.
 */
export function getDishCost(profile: GastronomyProfile, kitchen: Kitchen, outer: readonly string[] = []): number {
  if (getRecipeLinesPerServing(profile).length > 0) {
    const drinks = listServedUnits(profile, kitchen, outer).map(
      ({ productId, quantity }) => quantity * toAmount(findProductById(kitchen.inventory, productId)?.cost),
    );
    return getRecipeCostPerServing(profile) + sum(drinks);
  }
  const costs = listComboDishes(profile, kitchen, outer).map(({ dish, quantity }) => {
    const described = getProductGastronomyProfile(kitchen.restaurant, dish.id);
    return quantity * (getDishCost(described, kitchen, [...outer, profile.productId]) || toAmount(dish.cost));
  });
  return sum(costs);
}
