/*
 * Derives stock from a recipe: each required component allows a number of servings, and the
 * smallest of these numbers is the stock. The calculation runs once for each selectable variant,
 * or once for the product if it has none. The product and the groups that are passed in stay
 * unchanged, because results go into copies.
 */
import { toAmount } from "../../core/rules/recordAmounts";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import {
  collectComponentGroupIds,
  getPrimaryComponentGroupId,
  isComponentStockEnabled,
  normalizeComponentRequirements,
} from "../../goods/stock/componentRecipes";
import { countServings, findComponentGroupById, getComponentStockInGroup } from "../../goods/stock/componentStock";

/**
 * Sets the stock of a product that is made of components to what these allow. Any other product is returned unchanged.
 */
export function applyComponentStock(
  product: InventoryProduct,
  componentGroups: readonly InventoryProduct[],
): InventoryProduct {
  if (product.componentStockEnabled !== true || collectComponentGroupIds(product, product).length === 0) return product;
  const variants = getSelectableVariants(product).map((variant) => ({
    ...variant,
    stock: computeComponentStock(product, componentGroups, variant),
  }));
  if (variants.length === 0) return { ...product, stock: computeComponentStock(product, componentGroups) };
  // Variants can draw on the same components, so their stocks aren't added up: variants with 3 and
  // 5 give the product 5, not 8.
  return { ...product, variants, stock: Math.max(...variants.map(({ stock }) => stock)) };
}

/** Returns how many units the components allow, by the same rule as at the till. */
function computeComponentStock(
  product: InventoryProduct,
  componentGroups: readonly InventoryProduct[],
  variant?: ProductVariant,
): number {
  if (variant && !isComponentStockEnabled(variant, true)) return toAmount(variant.stock);
  const ownRecipe = normalizeComponentRequirements(variant?.componentRequirements);
  // A variant's own recipe replaces the product's as a whole. The two are never merged.
  const recipe = ownRecipe.length ? ownRecipe : normalizeComponentRequirements(product.componentRequirements);
  const mainGroupId = getPrimaryComponentGroupId(product) || recipe[0]?.groupId;
  if (!mainGroupId) return toAmount((variant ?? product).stock);
  const limits = recipe.map(({ groupId = mainGroupId, componentId, quantity }) => {
    const group = findComponentGroupById(componentGroups, groupId);
    return group ? countServings(getComponentStockInGroup(group, componentId), quantity) : 0;
  });
  // Math.min without arguments is Infinity, so an empty recipe needs its own 0.
  return limits.length ? Math.min(...limits) : 0;
}
