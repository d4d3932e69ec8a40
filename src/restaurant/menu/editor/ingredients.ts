import { isVoid } from "../../../core/rules/orderState";
import { firstText } from "../../../core/rules/text";
import {
  type GastronomyProfile,
  listGastronomyProfiles,
  type RecipeIngredient,
} from "../../../goods/menu/gastronomyProfile";
import { toMenuId } from "../../../goods/menu/menuId";
import type { ComponentRequirement, InventoryProduct } from "../../../goods/model/productRecord";
import { getComponentItemKey, readComponentStock } from "../../../goods/stock/componentStock";
import type { SupplierPurchaseRecord } from "../../../suppliers/purchases";
import { formatQuorviNumberInputValue } from "../../../ui/controls/numberInputFormatting";

/** The place of an ingredient in the inventory, as recipes name it. */
export type IngredientPlace = Pick<ComponentRequirement, "groupId" | "componentId">;

export interface Ingredient extends IngredientPlace {
  key: string;
  name: string;
  groupName: string;
  stock: number;
}

export const getIngredientKey = ({ groupId, componentId }: IngredientPlace): string =>
  `${toMenuId(groupId)}/${toMenuId(componentId)}`;

/** What the store cooks with, by name. */
export function listIngredientChoices(groups: readonly InventoryProduct[]): Ingredient[] {
  const ingredients = groups.flatMap((group) =>
    (group.componentItems ?? []).map((item): Ingredient => {
      const place = { groupId: toMenuId(group.id), componentId: toMenuId(getComponentItemKey(item)) };
      const name = firstText(item.name, place.componentId);
      return { ...place, key: getIngredientKey(place), name, groupName: group.name, stock: readComponentStock(item) };
    }),
  );
  return ingredients
    .filter(({ componentId }) => componentId)
    .sort((one, other) => one.name.localeCompare(other.name, "es"));
}

/** Two groups can keep an ingredient of the same name. */
export const describeIngredient = ({ key, name, groupName, stock }: Ingredient) => ({
  value: key,
  label: name,
  description: `${groupName} · quedan ${formatQuorviNumberInputValue(stock, { allowDecimal: true })}`,
});

/** What an ingredient cost when it was bought last, by its key. */
export function indexPurchaseCosts(purchases: readonly SupplierPurchaseRecord[]): ReadonlyMap<string, number> {
  const getDay = ({ purchaseDate, createdAt }: SupplierPurchaseRecord) => firstText(purchaseDate, createdAt);
  const inOrder = purchases
    .filter((purchase) => !isVoid(purchase))
    .sort((one, other) => getDay(one).localeCompare(getDay(other)));
  const costs = new Map<string, number>();
  for (const { productId, componentId, unitCost } of inOrder.flatMap(({ items }) => items)) {
    if (componentId && unitCost > 0) costs.set(getIngredientKey({ groupId: productId, componentId }), unitCost);
  }
  return costs;
}

/** A new line of a recipe. What the kitchen measured and paid last is right more often than not. */
export function createRecipeLine(
  id: string,
  place: IngredientPlace,
  { restaurant, costs }: { restaurant: unknown; costs: ReadonlyMap<string, number> },
): RecipeIngredient {
  const key = getIngredientKey(place);
  const known = listGastronomyProfiles(restaurant)
    .flatMap(({ recipe }) => recipe.ingredients)
    .findLast((line) => getIngredientKey(line) === key);
  const { unit = "unidad", conversionFactor = 1, unitCost = 0 } = known ?? {};
  const { groupId = "", componentId } = place;
  return { id, groupId, componentId, quantity: 1, conversionFactor, unit, unitCost: costs.get(key) ?? unitCost };
}

/**
 * Adds an ingredient. The first one switches the recipe on, since whoever lists ingredients wants them taken from the
 * stock.
 */
export function addRecipeLine({ recipe }: GastronomyProfile, line: RecipeIngredient): GastronomyProfile["recipe"] {
  const { ingredients } = recipe;
  return { ...recipe, enabled: recipe.enabled || ingredients.length === 0, ingredients: [...ingredients, line] };
}
