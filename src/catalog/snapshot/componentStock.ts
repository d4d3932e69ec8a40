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

/** What is made of components is there as long as they are. Any other product comes back as it is. */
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
  return { ...product, variants, stock: Math.max(...variants.map(({ stock }) => stock)) };
}

/** How many units the components allow: as many as the till sells. */
function computeComponentStock(
  product: InventoryProduct,
  componentGroups: readonly InventoryProduct[],
  variant?: ProductVariant,
): number {
  if (variant && !isComponentStockEnabled(variant, true)) return toAmount(variant.stock);
  const ownRecipe = normalizeComponentRequirements(variant?.componentRequirements);
  const recipe = ownRecipe.length ? ownRecipe : normalizeComponentRequirements(product.componentRequirements);
  const mainGroupId = getPrimaryComponentGroupId(product) || recipe[0]?.groupId;
  if (!mainGroupId) return toAmount((variant ?? product).stock);
  const limits = recipe.map(({ groupId = mainGroupId, componentId, quantity }) => {
    const group = findComponentGroupById(componentGroups, groupId);
    return group ? countServings(getComponentStockInGroup(group, componentId), quantity) : 0;
  });
  return limits.length ? Math.min(...limits) : 0;
}
