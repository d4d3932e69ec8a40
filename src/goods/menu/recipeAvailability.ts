import { sum } from "../../core/rules/rounding";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { ComponentItem, ComponentRequirement, InventoryProduct } from "../model/productRecord";
import {
  countServings,
  findComponentItem,
  findLineComponentGroup,
  getComponentItemKey,
  readComponentStock,
} from "../stock/componentStock";
import { indexByKeys } from "../stock/findProduct";
import type { GastronomyProfile, GastronomyRecipe, RecipeIngredient } from "./gastronomyProfile";
import { toMenuId } from "./menuId";

export interface RecipeServingLine extends RecipeIngredient {
  /** The amount in the unit of the stock. */
  quantityPerServing: number;
}

export interface RecipeAvailability {
  /** How many portions the ingredients in stock are enough for; null for a dish whose ingredients nobody counts. */
  portions: number | null;
  available: boolean;
  /** Why none can be served; empty while some can. */
  reason: string;
}

/** What guests read of a dish that somebody has marked. */
export const SOLD_OUT_REASON = "Agotado temporalmente";

type DishRecipe = Pick<GastronomyProfile, "recipe">;

/** Each recipe is worked out once, since a till asks with each order what all dishes take. */
const listServingLines = rememberPerRecord(({ ingredients, yieldQuantity }: GastronomyRecipe): RecipeServingLine[] =>
  ingredients
    .filter(({ groupId, componentId, quantity }) => groupId && componentId && quantity > 0)
    .map((line) => ({ ...line, quantityPerServing: (line.quantity * line.conversionFactor) / yieldQuantity })),
);

/** What a portion takes, line by line as the recipe has them. */
export const getRecipeLinesPerServing = ({ recipe }: DishRecipe): readonly RecipeServingLine[] =>
  recipe.enabled ? listServingLines(recipe) : [];

export const getRecipeCostPerServing = (dish: DishRecipe): number =>
  sum(getRecipeLinesPerServing(dish).map(({ quantityPerServing, unitCost }) => quantityPerServing * unitCost));

/** What a portion takes from the inventory's component groups. */
export function listIngredients(dish: DishRecipe, inventory: readonly InventoryProduct[]): ComponentRequirement[] {
  const lines = getRecipeLinesPerServing(dish);
  return addUpRequirements(
    lines.map((line) => ({ ...findIngredient(line, inventory), quantity: line.quantityPerServing })),
  );
}

/** Each component once: a dish may need it in two steps. */
export function addUpRequirements(requirements: readonly ComponentRequirement[]): ComponentRequirement[] {
  const needs = new Map<string, ComponentRequirement>();
  for (const requirement of requirements) {
    const key = `${requirement.groupId}/${requirement.componentId}`;
    const quantity = (needs.get(key)?.quantity ?? 0) + requirement.quantity;
    needs.set(key, { ...requirement, quantity });
  }
  return [...needs.values()];
}

const indexComponentGroups = indexByKeys(({ id, componentItems }) => (componentItems?.length ? [toMenuId(id)] : []));

const indexComponents = rememberPerRecord(({ componentItems = [] }: InventoryProduct) => {
  const known = new Map<string, ComponentItem>();
  for (const item of componentItems) {
    const id = toMenuId(getComponentItemKey(item));
    if (id && !known.has(id)) known.set(id, item);
  }
  return known;
});

/** Finds the ingredient by the inventory's name for it: a recipe keeps only letters without accents, and digits. */
function findIngredient({ groupId, componentId }: RecipeIngredient, inventory: readonly InventoryProduct[]) {
  const group = indexComponentGroups(inventory).get(groupId)?.[0];
  const item = group && indexComponents(group).get(componentId);
  if (!group || !item) return { groupId, componentId };
  return { groupId: group.id, componentId: getComponentItemKey(item), componentName: item.name ?? "" };
}

export function describeAvailability(portions: number | null, isCalledSoldOut: boolean): RecipeAvailability {
  const shortage = portions === 0 ? "Ingrediente agotado" : "";
  const reason = isCalledSoldOut ? SOLD_OUT_REASON : shortage;
  return { portions, available: !reason, reason };
}

export function countPortions(
  ingredients: readonly ComponentRequirement[],
  inventory: readonly InventoryProduct[],
): number | null {
  if (ingredients.length === 0) return null;
  const portions = ingredients.map(({ groupId, componentId, quantity }) => {
    const group = findLineComponentGroup(inventory, groupId);
    const component = group && findComponentItem(group, componentId);
    return component ? countServings(readComponentStock(component), quantity) : 0;
  });
  return Math.min(...portions);
}
