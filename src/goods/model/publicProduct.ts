import { isRegularProductItem } from "./itemKinds";
import { isProductHiddenInChannel } from "./productChannelVisibility";
import type { InventoryProduct } from "./productRecord";

/** Whether buyers may see it in the store's own catalog. */
export function isPublicProduct(product: InventoryProduct): boolean {
  return (
    isRegularProductItem(product) &&
    !isProductHiddenInChannel(product, "quorvi") &&
    product.hidden !== true &&
    product.active !== false &&
    product.published !== false
  );
}
