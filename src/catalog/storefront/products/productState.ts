import { canSellWithoutStock } from "../../../core/rules/productCodes";
import type { StorefrontProduct } from "../storefrontProps";

export function isCatalogItemSoldOut(product: StorefrontProduct): boolean {
  return (product.stock ?? 0) <= 0 && !canSellWithoutStock(product);
}
