import { clampNumberOr, roundTo, sum } from "../../core/rules/rounding";
import type { ComponentItem, ComponentRequirement, InventoryProduct } from "../model/productRecord";
import { indexByKeys } from "../stock/findProduct";
import type { GastronomyProfile, RecipeIngredient } from "./gastronomyProfile";
import { toMenuId } from "./menuId";

export interface RecipeServingLine extends RecipeIngredient {
  /** In the unit of the stock. */
  quantityPerServing: number;
}

export interface RecipeAvailability {
  /** How many the ingredients in stock are enough for; null for a dish whose ingredients nobody counts. */
  portions: number | null;
  available: boolean;
  /** Why not; empty while there is some. */
  reason: string;
}

type DishRecipe = Pick<GastronomyProfile, "recipe">;

/** What a portion takes, line by line as the recipe has them. */
export function getRecipeLinesPerServing({ recipe }: DishRecipe): RecipeServingLine[] {
  if (!recipe.enabled) return [];
  return recipe.ingredients
    .filter(({ groupId, componentId, quantity }) => groupId && componentId && quantity > 0)
    .map((line) => ({
      ...line,
      quantityPerServing: (line.quantity * line.conversionFactor) / recipe.yieldQuantity,
    }));
}

export const getRecipeCostPerServing = (dish: DishRecipe): number =>
  sum(getRecipeLinesPerServing(dish).map(({ quantityPerServing, unitCost }) => quantityPerServing * unitCost));

/** What a portion takes from the inventory's component groups, each component once: a dish may need it in two steps. */
export function listIngredients(dish: DishRecipe): ComponentRequirement[] {
  const needs = new Map<string, ComponentRequirement & { groupId: string }>();
  for (const { groupId, componentId, quantityPerServing } of getRecipeLinesPerServing(dish)) {
    const key = `${groupId}/${componentId}`;
    const quantity = (needs.get(key)?.quantity ?? 0) + quantityPerServing;
    needs.set(key, { groupId, componentId, quantity });
  }
  return [...needs.values()];
}

const indexComponentGroups = indexByKeys(({ id, componentItems }) => (componentItems?.length ? [toMenuId(id)] : []));

export function computeRecipeAvailability(
  profile: Pick<GastronomyProfile, "recipe" | "manualSoldOut">,
  inventory: readonly InventoryProduct[],
): RecipeAvailability {
  const portions = countRecipePortions(profile, inventory);
  const shortage = portions === 0 ? "Ingrediente agotado" : "";
  const reason = profile.manualSoldOut ? "Agotado temporalmente" : shortage;
  return { portions, available: !reason, reason };
}

function countRecipePortions(dish: DishRecipe, inventory: readonly InventoryProduct[]): number | null {
  const ingredients = listIngredients(dish);
  if (ingredients.length === 0) return null;
  const groups = indexComponentGroups(inventory);
  const portions = ingredients.map(({ groupId = "", componentId, quantity }) => {
    const stock = readComponentStock(groups.get(groupId)?.[0]?.componentItems, componentId);
    // 0.3 kg are three portions of 0.1 kg, though not quite so for a computer.
    return Math.floor(roundTo(stock / quantity, 6));
  });
  return Math.min(...portions);
}

function readComponentStock(items: readonly ComponentItem[] = [], componentId: string): number {
  const item = items.find(({ id, componentId: otherId, name }) => toMenuId(id || otherId || name) === componentId);
  return clampNumberOr(0, item?.stock ?? item?.quantity ?? item?.remaining, 0, Number.MAX_SAFE_INTEGER);
}
