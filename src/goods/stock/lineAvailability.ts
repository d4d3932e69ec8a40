/*
 * Works out how much stock a line can draw on and whether it may be sold with none. The line is
 * first narrowed to a variant or a code; the count then comes from the recipe's components, the
 * code, the variant or the whole product, in that order.
 */
import { parseNonNegative } from "../../core/rules/cloudValues";
import { canSellWithoutStock } from "../../core/rules/productCodes";
import type { InventoryProduct } from "../model/productRecord";
import { getSelectableVariants } from "../model/selectableVariants";
import { getVariantAvailableStock } from "./availableStock";
import { usesComponentStock } from "./componentRecipes";
import { getRecipeLimitedStock } from "./componentStock";
import { findLineSource, type StockLine } from "./lineMatching";

/** How many units one line may draw on, whatever else is in the cart. */
export function getLineAvailableStock(
  product: InventoryProduct | undefined,
  line: StockLine,
  activeInventory: readonly InventoryProduct[],
): number {
  if (!product) return 0;
  const { variant, variantCode, productCode } = findLineSource(product, line);
  // Has to come before the codes and variants: a line made of components is limited by them,
  // whatever count its own code carries.
  if (usesComponentStock(product, line, variant)) {
    return getRecipeLimitedStock({ product, item: line, activeInventory, variant });
  }
  // A code's own count replaces the variant's or product's: a code with quantity 2 gives 2.
  const code = variantCode ?? productCode;
  if (code) return code.quantity;
  if (variant) return getVariantAvailableStock(variant);
  // With no variant named, the variants are summed, so 3 and 4 give 7; product.stock counts only
  // where there are none to select.
  const variants = getSelectableVariants(product);
  return variants.length > 0
    ? variants.reduce((sum, each) => sum + getVariantAvailableStock(each), 0)
    : parseNonNegative(product.stock);
}

/** Made to order, as the line remembers it: the product may have changed since. */
export function sellsWithoutStock(product: InventoryProduct, line: StockLine): boolean {
  // A false on the line still overrides the product's true, because ?? falls back only on null or
  // undefined.
  return canSellWithoutStock({
    restaurantSoldOut: line.restaurantSoldOut ?? product.restaurantSoldOut,
    madeToOrder: line.madeToOrder ?? product.madeToOrder,
    allowSaleWithoutStock: line.allowSaleWithoutStock ?? product.allowSaleWithoutStock,
  });
}
