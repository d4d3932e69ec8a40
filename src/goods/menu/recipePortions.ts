/*
 * Reads a dish's stored recipe to tell how many portions the stock is enough for and what one
 * portion takes. Both answers come from the same cleaned lines, so an ingredient that is skipped
 * in one is skipped in the other. For the count, each line is looked up in the inventory by its
 * cleaned ids, and the scarcest ingredient decides.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { clampNumberOr, roundTo } from "../../core/rules/rounding";
import { asArray } from "../../core/rules/text";
import type { ComponentItem, ComponentRequirement, InventoryProduct } from "../model/productRecord";
import { indexByKeys } from "../stock/findProduct";
import { toMenuId } from "./menuId";

interface RecipeLine {
  /** The inventory's component group that keeps the ingredient. */
  groupId: string;
  componentId: string;
  /**
   * In the unit of the stock, and above 0 in the lines that are handed out, so the stock can be
   * divided by it.
   */
  quantityPerServing: number;
}

const MOST_INGREDIENTS = 80;

/**
 * Products without component items get no key. Ids are cleaned as the recipe's are, or the two
 * would not match.
 */
const indexComponentGroups = indexByKeys(({ id, componentItems }) => (componentItems?.length ? [toMenuId(id)] : []));

/** How many portions the ingredients in stock are enough for; null for a dish whose ingredients nobody counts. */
export function countRecipePortions(profile: Fields, inventory: readonly InventoryProduct[]): number | null {
  const lines = getRecipeLinesPerServing(profile);
  // Must come before the minimum below, which would be Infinity for an empty list.
  if (lines.length === 0) return null;
  const groups = indexComponentGroups(inventory);
  const portions = lines.map(({ groupId, componentId, quantityPerServing }) => {
    // An ingredient that the inventory doesn't have counts as a stock of 0, so no portion can be
    // served.
    const stock = readComponentStock(groups.get(groupId)?.[0]?.componentItems, componentId);
    // 0.3 kg are three portions of 0.1 kg, though not quite so for a computer.
    return Math.floor(roundTo(stock / quantityPerServing, 6));
  });
  return Math.min(...portions);
}

/** What a portion takes from the inventory's component groups. */
export function listIngredients(profile: Fields): ComponentRequirement[] {
  return getRecipeLinesPerServing(profile).map(({ groupId, componentId, quantityPerServing }) => ({
    groupId,
    componentId,
    quantity: quantityPerServing,
  }));
}

function getRecipeLinesPerServing(profile: Fields): RecipeLine[] {
  const recipe = toFields(profile.recipe);
  if (recipe.enabled !== true) return [];
  // The lower bound keeps the division below away from zero.
  const servings = clampNumberOr(1, recipe.yieldQuantity, 0.001, 100_000);
  const lines = asArray(recipe.ingredients)
    .slice(0, MOST_INGREDIENTS)
    .map((stored): RecipeLine => {
      const ingredient = toFields(stored);
      const quantity = clampNumberOr(0, ingredient.quantity, 0, 1e8);
      // 200 g with a factor of 0.001 and a yield of 4 make 0.05 kg per serving.
      const conversionFactor = clampNumberOr(1, ingredient.conversionFactor, 0.000001, 1_000_000);
      return {
        groupId: toMenuId(ingredient.groupId || ingredient.componentGroupId),
        componentId: toMenuId(ingredient.componentId),
        quantityPerServing: (quantity * conversionFactor) / servings,
      };
    });
  return lines.filter((line) => line.groupId && line.componentId && line.quantityPerServing > 0);
}

function readComponentStock(items: readonly ComponentItem[] = [], componentId: string): number {
  // Only the first filled one of id, componentId and name is compared.
  const item = items.find(({ id, componentId: otherId, name }) => toMenuId(id || otherId || name) === componentId);
  // A stock of 0 is an answer and stays 0; the other fields count only where it is null or
  // undefined.
  return clampNumberOr(0, item?.stock ?? item?.quantity ?? item?.remaining, 0, Number.MAX_SAFE_INTEGER);
}
