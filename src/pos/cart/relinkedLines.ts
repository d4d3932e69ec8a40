import { firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import { relinkProductComponentGroups } from "../../goods/stock/componentGroupLinks";
import { isComponentStockEnabled } from "../../goods/stock/componentRecipes";
import { isComponentGroupRecord, resolveInventoryReference } from "../../goods/stock/inventoryReferences";
import { getLineAvailableStock } from "../../goods/stock/lineAvailability";
import { findLineVariant } from "../../goods/stock/lineMatching";
import { isManualCartItem } from "../../goods/stock/manualLines";
import { isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import type { CartLine } from "../../sales/records/cartLine";

/**
 * Stored lines as rows of the cart again: what was agreed stays as it was, and what can be chosen is what the product
 * offers now. Lines without a product stay as they are.
 */
export function relinkLinesToInventory(lines: readonly CartLine[], inventory: readonly InventoryProduct[]): CartLine[] {
  return lines.map((line) => {
    if (isManualCartItem(line)) return line;
    const { product } = resolveInventoryReference({
      activeInventory: inventory,
      reference: line,
      preferredType: "product",
    });
    return product && !isComponentGroupRecord(product) ? relinkLine(line, product, inventory) : line;
  });
}

function relinkLine(line: CartLine, stored: InventoryProduct, inventory: readonly InventoryProduct[]): CartLine {
  const { product } = relinkProductComponentGroups(stored, inventory);
  const variant = findLineVariant(getSelectableVariants(product), line, "");
  const takesComponents =
    line.componentStockEnabled ?? isComponentStockEnabled(variant ?? {}, product.componentStockEnabled);
  const recipe = line.componentRequirements ?? variant?.componentRequirements ?? product.componentRequirements;
  const groupIds = line.componentGroupIds?.length ? line.componentGroupIds : product.componentGroupIds;
  const relinked = {
    ...product,
    ...line,
    id: product.id,
    productId: product.id,
    inventoryId: product.id,
    name: line.name || product.name,
    // Sold by the piece, it took pieces, whatever its product has been weighed in since.
    weightPricingEnabled: isWeightPricedProduct(line),
    image: firstText(line.image, product.image, product.images?.[0]),
    componentStockEnabled: takesComponents,
    componentGroupId: takesComponents ? firstText(line.componentGroupId, product.componentGroupId) : "",
    componentGroupIds: takesComponents ? (groupIds ?? []) : [],
    componentGroupNameSnapshot: takesComponents
      ? firstText(line.componentGroupNameSnapshot, product.componentGroupNameSnapshot)
      : "",
    componentRequirements: takesComponents ? (recipe ?? []) : [],
    variants: product.variants,
    addons: product.addons,
  };
  const cartLine = relinkProductComponentGroups(relinked, inventory).product;
  // The line's plus asks for it. What is made of components has none of its own.
  return { ...cartLine, stock: getLineAvailableStock(product, cartLine, inventory) };
}
